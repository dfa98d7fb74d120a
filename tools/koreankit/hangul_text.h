// Korean words as characters, to look at and change their letters.
#pragma once

#include "util/hangul.h"

#include <algorithm>
#include <string>
#include <string_view>

namespace qlv::koreankit {

std::u32string Characters(std::string_view utf8);
std::string Utf8(std::u32string_view characters);

using util::IsSyllable;

// In the order of Unicode's syllables.
constexpr std::u32string_view kFinalLetters = U" ㄱㄲㄳㄴㄵㄶㄷㄹㄺㄻㄼㄽㄾㄿㅀㅁㅂㅄㅅㅆㅇㅈㅊㅋㅌㅍㅎ";
constexpr std::u32string_view kVowels = U"ㅏㅐㅑㅒㅓㅔㅕㅖㅗㅘㅙㅚㅛㅜㅝㅞㅟㅠㅡㅢㅣ";
constexpr std::u32string_view kInitialLetters = U"ㄱㄲㄴㄷㄸㄹㅁㅂㅃㅅㅆㅇㅈㅉㅊㅋㅌㅍㅎ";

// The last consonant of a syllable; a blank for none.
constexpr char32_t FinalOf(char32_t syllable) { return kFinalLetters[util::LettersOfSyllable(syllable).final]; }
constexpr char32_t VowelOf(char32_t syllable) { return kVowels[util::LettersOfSyllable(syllable).vowel]; }
constexpr char32_t InitialOf(char32_t syllable) { return kInitialLetters[util::LettersOfSyllable(syllable).initial]; }

// ㄱ, ㄷ, ㅂ, ㅅ and ㅈ become ㄲ, ㄸ, ㅃ, ㅆ and ㅉ.
constexpr char32_t Tense(char32_t syllable) { return syllable + (U'까' - U'가'); }

constexpr char32_t WithFinal(char32_t syllable, char32_t letter)
{
    util::SyllableLetters letters = util::LettersOfSyllable(syllable);
    letters.final = static_cast<std::uint32_t>(kFinalLetters.find(letter));
    return util::SyllableOf(letters);
}

constexpr char32_t WithInitial(char32_t syllable, char32_t letter)
{
    util::SyllableLetters letters = util::LettersOfSyllable(syllable);
    letters.initial = static_cast<std::uint32_t>(kInitialLetters.find(letter));
    return util::SyllableOf(letters);
}

template<class Action>
void ForEachLine(std::string_view text, Action action)
{
    while (!text.empty())
    {
        const std::size_t end = std::min(text.find('\n'), text.size());
        action(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
}

// 으 and ㄴ데 become 은데, 아 and 서 아서.
inline std::u32string Join(char32_t syllable, std::u32string_view rest)
{
    if (!rest.empty() && !IsSyllable(rest[0]))
        return std::u32string(1, WithFinal(syllable, rest[0])).append(rest.substr(1));
    return std::u32string(1, syllable).append(rest);
}

}
