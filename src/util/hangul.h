// Hangul syllables and their letters. A letter is written either as compatibility
// jamo (U+3131 to U+3163) or as a one-byte jaso code; "_" and '_' stand for the
// missing final consonant.
#pragma once

#include <qlv/export.h>

#include <array>
#include <cstdint>
#include <string>

QLV_C_BEGIN

// Three codes for each syllable of the text (initial, vowel, final) and a 0;
// answers their number, or 0xFFFFFFFF for invalid UTF-8. Other characters are
// passed over. Needs 3 units per character and one more.
std::uint32_t HANGUL_Utf8ToJaso(std::uint16_t* codes, const char* text, std::uint32_t length);

// The letters of each syllable as text; answers the length. Needs 3 times the
// input.
std::uint32_t HANGUL_SyllableToJaso(char* letters, const char* text);

// Joins letters into syllables: "_" ends one without a final consonant, "." ends
// one as it stands. Answers the length. Needs 6 times the input.
std::uint32_t HANGUL_JasoToSyllable(char* syllables, const char* letters);

// The letters by their place in a syllable's code.
extern const char* const Hangul_pInitialConsonants[];
extern const char* const Hangul_pVowels[];
extern const char* const Hangul_pFinalConsonants[];
extern const std::uint32_t Hangul_nInitialConsonants;
extern const std::uint32_t Hangul_nVowels;
extern const std::uint32_t Hangul_nFinalConsonants;

const char* UNICODE_GetUTF8_HANGUL_InitialConsonant(std::uint32_t index);
const char* UNICODE_GetUTF8_HANGUL_Vowel(std::uint32_t index);
const char* UNICODE_GetUTF8_HANGUL_FinalConsonsnt(std::uint32_t index);

// The 14 letters and syllables that stand in brackets or circles; `kind` becomes
// 8, or 0 for a number beyond them, and may be null.
const char* UNICODE_GetUTF8_HANGUL_SimpleConsonant(std::uint32_t number, std::uint32_t* kind);
const char* UNICODE_GetUTF8_HANGUL_SimpleSyllable(std::uint32_t number, std::uint32_t* kind);

QLV_C_END

namespace qlv::util {

// A syllable, by the places of its letters in the lists above; 0 is no final consonant.
struct SyllableLetters
{
    std::uint32_t initial = 0, vowel = 0, final = 0;
};

constexpr std::uint32_t kFirstSyllable = 0xAC00, kLastSyllable = 0xD7A3;
constexpr std::uint32_t kHangulInitialCount = 19, kHangulVowelCount = 21, kHangulFinalCount = 28;

constexpr bool IsSyllable(std::uint32_t code) { return code >= kFirstSyllable && code <= kLastSyllable; }

constexpr SyllableLetters LettersOfSyllable(std::uint32_t syllable)
{
    const std::uint32_t index = syllable - kFirstSyllable;
    return {index / kHangulFinalCount / kHangulVowelCount, index / kHangulFinalCount % kHangulVowelCount, index % kHangulFinalCount};
}

constexpr std::uint32_t SyllableOf(const SyllableLetters& letters)
{
    return kFirstSyllable + (letters.initial * kHangulVowelCount + letters.vowel) * kHangulFinalCount + letters.final;
}

// The codes of its letters.
std::array<char, 3> CodesOfSyllable(std::uint32_t syllable);

// What texts of hosts need before anything reads them. Both answer whether there was anything to do.

// Some systems write a syllable as two or three letters of their own; this joins them.
bool JoinSyllables(std::string& text);
// Programs that fill in names leave the particle open: 김민수이(가), 서울(으)로. The name decides.
bool SettleParticles(std::string& text);

}
