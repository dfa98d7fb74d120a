// Writes a sentence as it is read: numbers, signs and units in Chinese words.
#pragma once

#include <string>
#include <string_view>

namespace qlv::mandarin {

// The sentence is in GBK. `marked` gets it in full-width characters, with markers around
// each run of symbols, `normalised` the same with those runs read. Both have their markers
// at the same places, so that they can be cut together.
void ChinesePreprocess_Do(std::string& normalised, std::string& marked, std::string_view sentence);

}
