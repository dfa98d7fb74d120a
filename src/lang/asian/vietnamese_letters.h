// What the letters of a Latin word tell in Vietnamese text, and how rules about letters know
// them.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace qlv::asian {

// The size of the small Vietnamese letter that a text begins with, 0 for anything else. "_"
// counts as one.
std::size_t letter_len(std::string_view text);

// Trees that read Vietnamese by its letters know none of three bytes: these have codes of two.
// Everything else stays.
std::string ShortLetters(std::string_view text);

// The same up to the first character that is no letter.
std::string charChange(std::string_view text);

// Whether letters without any mark make a Vietnamese syllable, or a word is an English one.
// Vietnamese words are asked with "_" between their syllables.
bool b_Vietnamese_Word(std::string_view word);
bool b_English_Word(std::string_view word);

}
