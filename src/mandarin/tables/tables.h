// The words and readings that the module knows, made by generate.py from data/zh_CN.
#pragma once

#include "mandarin/gbk.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

namespace qlv::mandarin {

// Words without anything between them: first those of one character, then those of two,
// and so on, each length sorted by bytes.
struct WordTable
{
    static constexpr std::size_t kLongestWord = 12;  // characters

    std::string_view words;
    std::uint32_t counts[kLongestWord];  // by length

    struct Place
    {
        std::size_t word;       // its number in the table
        std::size_t character;  // how many characters stand before it
    };
    std::optional<Place> Find(std::string_view word) const;
};

extern const WordTable kLexiconWords;
extern const char kLexiconTags[];  // by word
extern const char kLexiconUses[];  // by word: how often it is used, as a power of 2

// Words that the lexicon has no room for, but that sound otherwise than their parts.
extern const WordTable kFurtherWords;
extern const char kFurtherTags[], kFurtherUses[];

// How rare a character is in names, as a power of 2; 0 for never.
struct NameCharacter
{
    std::uint16_t code;
    std::uint8_t surname, given, foreign;
    bool is_seldom_last;
};
extern const std::span<const NameCharacter> kNameCharacters;  // by code

// Words that sound otherwise than their characters one by one.
extern const WordTable kExceptionWords;
extern const std::uint16_t kExceptionSyllables[];  // by character

// The numbers of syllables, sorted by what they belong to.
struct CharacterReading
{
    std::uint32_t key;  // a character's code; with a part of speech it is the higher half
    std::uint16_t syllable;
};
extern const std::span<const CharacterReading> kCharacterReadings;  // of characters with one reading
extern const std::span<const CharacterReading> kPolyphoneReadings;  // by part of speech
extern const std::span<const CharacterReading> kDefaultReadings;    // when the part of speech doesn't tell
extern const std::span<const CharacterReading> kRareReadings;       // of characters that no other table has
extern const std::span<const CharacterReading> kSurnameReadings, kLongSurnameReadings, kGivenReadings, kForeignReadings;  // in names

// How a word of one character, or a few others, sounds beside certain words. The first row that fits counts.
struct NeighbourRule
{
    enum Place { Next, Before, Tag, NextTag, BeforeTag, PauseBefore, PauseBehind, SecondNext, ThirdNext, SecondBefore, Places };

    // A piece of the rules' texts: the thousands of pointers that this spares would all be set whenever a
    // host loads the library.
    struct Text
    {
        std::uint16_t start, size;
        operator std::string_view() const;
    };

    Text word;
    Text choices[Places];              // with a marker around each; empty if any will do
    std::uint16_t syllables[2];
};
extern const std::span<const NeighbourRule> kNeighbourRules;
extern const char kNeighbourTexts[];
inline NeighbourRule::Text::operator std::string_view() const { return {kNeighbourTexts + start, size}; }

std::uint16_t FindReading(std::span<const CharacterReading> readings, std::uint32_t key);  // 0 for none

// English words with their sounds: sorted lines in lower case, as "hello haa1 lou5".
extern const std::string_view kEnglishSyllables;
extern const std::string_view kEnglishPhonemes;

// The texts of the syllables, from 1 on. Hosts know the first ones by their numbers.
constexpr std::size_t kNumberedSyllables = 1620;
extern const char kSyllableTexts[][5];

}
