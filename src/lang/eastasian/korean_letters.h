// A Korean sentence as letters, on its way to sounds. The codes are those of util/hangul.h:
// three for each syllable, and one between words.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace qlv::eastasian {

constexpr char16_t kNoFinal = u'_';         // of a syllable that ends with its vowel
constexpr char16_t kSilentInitial = u'N';
constexpr char16_t kWordBorder = 32;
constexpr char16_t kPhraseBorder = 4;       // the voice pauses there

constexpr bool IsConsonant(char16_t code) { return (code >= u'1' && code <= u'9') || (code >= u'A' && code <= u'U'); }
constexpr bool IsVowel(char16_t code) { return code >= u'a' && code <= u'u'; }
constexpr bool IsBorder(char16_t code) { return code == kWordBorder || code == kPhraseBorder; }

// Parts of speech that decide how letters sound.
constexpr std::uint8_t kAnyTag = 1;
constexpr std::uint8_t kNounTag = 17;
constexpr std::uint8_t kOtherNounTag = 31;  // only whole analyses have it
constexpr std::uint8_t kCompoundTag = 49;    // nouns, of which neighbours are one compound
constexpr std::uint8_t kAdverbTag = 50;      // also of unknown words that end like adverbs
constexpr std::uint8_t kNameTag = 2;         // of persons and the like, for which only general rules hold
constexpr std::uint8_t kBorderTag = 'p';

constexpr char kBeginsWord = 2;

struct KoreanLetters
{
    // Rules may look so far behind the last letter.
    static constexpr std::size_t kPadding = 8;

    std::u16string codes;   // with some zeros behind them, as in the others
    std::string tags;       // of each letter's morpheme
    std::string begins;     // 1 where a morpheme does, kBeginsWord where the second word of a compound does
    std::size_t count = 0;

    void Clear() { *this = {}; }

    // Three codes for each syllable of the text; others are passed over. Answers how many.
    std::size_t AppendMorpheme(std::string_view text, std::uint8_t tag);
    // No particle 의 stands within a word, whatever the tree of characters makes of 상원의장. `begin` is the word's first letter.
    void TakeInnerParticles(std::size_t begin);
    void AppendBorder(bool isPause);
    void Finish();          // when all is there
};

}
