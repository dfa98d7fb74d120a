// The letters of a syllable, numbered as the TG code numbers them (see hangul_codes.h).
// Sources name them in Hangul: InitialCode(U'ㄱ'), LettersOf(U'가').
#pragma once

#include "util/hangul.h"

#include <cstdint>
#include <string_view>

namespace qlv::korean {

constexpr std::uint8_t kNoInitial = 1, kNoMedial = 2, kNoFinal = 1;

// All 0 where there is no syllable.
struct JamoTriple
{
    std::uint8_t initial = 0;
    std::uint8_t medial = 0;
    std::uint8_t final = 0;

    bool operator==(const JamoTriple&) const = default;
};

namespace letters {

// Numbered from 2, 3 and 2; a blank is a number without a letter.
inline constexpr std::u32string_view kInitials = U"ㄱㄲㄴㄷㄸㄹㅁㅂㅃㅅㅆㅇㅈㅉㅊㅋㅌㅍㅎ";
inline constexpr std::u32string_view kMedials = U"ㅏㅐㅑㅒㅓ  ㅔㅕㅖㅗㅘㅙ  ㅚㅛㅜㅝㅞㅟ  ㅠㅡㅢㅣ";
inline constexpr std::u32string_view kFinals = U"ㄱㄲㄳㄴㄵㄶㄷㄹㄺㄻㄼㄽㄾㄿㅀㅁ ㅂㅄㅅㅆㅇㅈㅊㅋㅌㅍㅎ";

constexpr std::uint8_t NumberOf(char32_t letter, std::u32string_view all, std::size_t first)
{
    const std::size_t place = all.find(letter);
    return place == all.npos ? 0 : static_cast<std::uint8_t>(place + first);
}

constexpr std::uint8_t NumberOfPlace(std::u32string_view all, std::size_t first, std::size_t place)
{
    std::size_t i = 0;
    for (;; ++i)
        if (all[i] != U' ' && place-- == 0)
            return static_cast<std::uint8_t>(i + first);
}

}

// 0 for what is no such letter.
constexpr std::uint8_t InitialCode(char32_t letter) { return letters::NumberOf(letter, letters::kInitials, 2); }
constexpr std::uint8_t MedialCode(char32_t letter) { return letters::NumberOf(letter, letters::kMedials, 3); }
constexpr std::uint8_t FinalCode(char32_t letter) { return letters::NumberOf(letter, letters::kFinals, 2); }

// Of a syllable from 가 to 힣.
constexpr JamoTriple LettersOf(char32_t syllable)
{
    const util::SyllableLetters places = util::LettersOfSyllable(syllable);
    return {letters::NumberOfPlace(letters::kInitials, 2, places.initial), letters::NumberOfPlace(letters::kMedials, 3, places.vowel),
            places.final == 0 ? kNoFinal : letters::NumberOfPlace(letters::kFinals, 2, places.final - 1)};
}

constexpr std::uint16_t TgCode(const JamoTriple& j)
{
    return static_cast<std::uint16_t>(0x8000 | j.initial << 10 | j.medial << 5 | j.final);
}

}
