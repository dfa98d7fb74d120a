// English words that Mandarin text often has, for voices without English sounds. They are
// found in any case.
#pragma once

#include <string_view>

namespace qlv::mandarin {

// Toned syllables or English phonemes with a blank between; empty for an unknown word.
std::string_view FindWordInSyllables(std::string_view word);
std::string_view FindWordInPhonemes(std::string_view word);

// Names of firms, broadcasters and the like that are always spelled; these must be written
// as they usually are.
bool IsSpelledWord(std::string_view word);

}
