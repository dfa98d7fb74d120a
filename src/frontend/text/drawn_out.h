// Words that people draw out when they write as they speak: "sooo", "heyyy", "vângggg", มากกกก.
#pragma once

#include "util/characters.h"

#include <cstddef>
#include <functional>
#include <span>
#include <string>
#include <string_view>

namespace qlv::frontend {

// Letters of a text that are alike. The first may have a capital or an accent: "Ooo", "áaa", while "ideeën" has two and one.
struct LetterRow
{
    std::span<const util::Character> before, letters, behind;  // together they are the text

    // Three or more draw a word out if the last one is small, and nothing else would be left: "sooo", but not "XXXL", "www".
    bool IsDrawnOut() const;

    // How many of them are said: one vowel, but two consonants within a word, as in "belllo", and all of "brrr".
    std::size_t LettersSaid() const;

    // The same where long vowels are written with two letters: "heeeel" is "heel", but "hoiii" "hoi".
    std::size_t LettersSaidOfLongVowel() const;

    std::string TextWith(std::size_t letters) const;  // in place of all of them
};

// The text with so many letters of each row as `said` tells. Roman numerals stay: "viii".
std::string WithoutDrawing(std::string_view text, const std::function<std::size_t(const LetterRow&)>& said);

}
