// Reads words by rules about whole syllables: for writings whose vowels stand around the
// consonants and whose tones follow from all letters, as in Thai. Linguists write the rules,
// see "script.txt" in data/README.md.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace qlv::frontend {

class CSyllabicScript
{
public:
    // The text has sections and lines "left = right", nothing else. Answers 0, or the number
    // of the first line, from 1, that makes no sense; then the rules stay as they were.
    std::uint32_t Load(std::string_view text);
    bool IsLoaded() const { return !m_rules.syllables.empty(); }

    // The names of phonemes, with a "." between syllables. Letters that fit nowhere are
    // silent; a "-" in the word ends a syllable.
    std::string Read(std::string_view word) const;

    // What the lines say.
    struct Consonant
    {
        std::string word_class;  // which tones it asks for
        std::string begin, end;  // how it sounds before and behind the vowel; "-" if it doesn't stand there
    };
    struct Group  // letters that sound together
    {
        std::u32string letters;
        std::string sound;
        float price = 0;         // the higher, the more unusual
    };
    struct Syllable
    {
        std::u32string letters;  // with signs for the consonants, see syllabic_script.cpp
        std::string before, vowel, behind;
        float price = 0;
    };
    struct Rules
    {
        std::map<char32_t, Consonant> consonants;
        std::vector<Group> beginnings, ends, silent, parts;
        std::vector<Syllable> syllables;
        std::map<std::string, std::vector<std::string>, std::less<>> lists;
        std::map<std::pair<std::string, char32_t>, std::array<std::string, 3>> tones;  // by class and mark
        std::u32string marks;
    };

private:
    Rules m_rules;
};

}
