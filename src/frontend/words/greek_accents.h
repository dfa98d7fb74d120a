// The accents that Greek writes on stressed vowels, and many people leave out.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace qlv::frontend {

bool IsGreekVowel(std::uint16_t letter);

// Whether a word should have an accent and has none. Words of one syllable need none, and short ones may be initials.
// Takes small letters.
bool LacksAccent(std::span<const std::uint16_t> letters);

// The word with an accent on the vowel at this byte. What is none stays.
std::string WithAccent(std::string_view word, std::size_t place);

}
