// English words that everybody who speaks Chinese knows, in Chinese syllables.
#pragma once

#include <string_view>

namespace qlv::mandarin {

// The syllables of a word in any case, with a blank between; empty for an unknown one.
std::string_view FindEnglishWord(std::string_view word);

// Whether the word is always spelled; it must be written as it usually is.
bool IsSpelledWord(std::string_view word);

}
