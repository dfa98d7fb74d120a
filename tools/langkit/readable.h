// Tells by its letters whether an unknown word is read or spelled (letters.txt, see
// data/README.md): the automaton that frontend::PronounceWords asks.
#pragma once

#include "datakit/automaton.h"

#include <cstdint>
#include <string>
#include <vector>

namespace qlv::langkit {

struct ReadableWords
{
    std::vector<std::string> vowels = {};
    std::vector<std::string> beginnings = {};  // consonants before the first vowel; none: any
    std::vector<std::string> ends = {};        // and behind the last
    bool only_capitals = false;                // other words may begin and end as they like
    bool only_capitals_need_vowels = false;    // and have no vowel, as "prst" in Czech
    bool spells_letters = false;               // a letter by itself is one, but for words of the lexicons
    std::uint16_t spelled_capitals = 0;        // words in capitals are spelled up to so many, as "USB"
    std::vector<std::string> read_capitals = {};  // but not these
};

std::vector<datakit::AutomatonState> CompileReadableWords(const ReadableWords& words);

}
