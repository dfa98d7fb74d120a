// Writes a sentence in pinyin.
#pragma once

#include "mandarin/lexicon/segmenter.h"

#include <string>
#include <string_view>

namespace qlv::mandarin {

// In UTF-8, with marks for the tones and a comma for each pause. `lastCharacter` is that of
// the sentence: one that ends sentences is kept, any other becomes a line end.
std::string GetPhoneticString(const MyVector<CHINESE_WordRecord>& words, std::string_view lastCharacter);

}
