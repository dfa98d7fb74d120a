// The letters of a syllable, numbered as the TG code numbers them (see hangul_codes.h).
// Sources name them in Hangul: InitialCode(U'ㄱ'), LettersOf(U'가').
#pragma once

#include "util/hangul.h"

#include <array>
#include <cstddef>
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

// The numbers of all letters, without the blanks.
template<std::size_t N>
consteval std::array<std::uint8_t, N> NumbersOf(std::u32string_view all, std::uint8_t first)
{
    std::array<std::uint8_t, N> numbers;
    std::size_t count = 0;
    for (std::size_t place = 0; place < all.size(); ++place)
        if (all[place] != U' ')
            numbers.at(count++) = static_cast<std::uint8_t>(place + first);
    return numbers;
}

inline constexpr auto kInitialNumbers = NumbersOf<19>(kInitials, 2);
inline constexpr auto kMedialNumbers = NumbersOf<21>(kMedials, 3);
inline constexpr auto kFinalNumbers = NumbersOf<27>(kFinals, 2);

}

// 0 for what is no such letter.
constexpr std::uint8_t InitialCode(char32_t letter) { return letters::NumberOf(letter, letters::kInitials, 2); }
constexpr std::uint8_t MedialCode(char32_t letter) { return letters::NumberOf(letter, letters::kMedials, 3); }
constexpr std::uint8_t FinalCode(char32_t letter) { return letters::NumberOf(letter, letters::kFinals, 2); }

// Of a syllable from 가 to 힣.
constexpr JamoTriple LettersOf(char32_t syllable)
{
    const util::SyllableLetters places = util::LettersOfSyllable(syllable);
    return {letters::kInitialNumbers[places.initial], letters::kMedialNumbers[places.vowel],
            places.final == 0 ? kNoFinal : letters::kFinalNumbers[places.final - 1]};
}

constexpr std::uint16_t TgCode(const JamoTriple& j)
{
    return static_cast<std::uint16_t>(0x8000 | j.initial << 10 | j.medial << 5 | j.final);
}

}
