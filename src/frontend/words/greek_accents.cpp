#include "frontend/words/greek_accents.h"

#include "util/characters.h"
#include "util/unicode.h"

#include <algorithm>

namespace qlv::frontend {

namespace {

constexpr std::u32string_view kVowels = U"αεηιουω", kAccented = U"άέήίόύώΐΰ";  // each at the same place, then those with dots

}

bool IsGreekVowel(std::uint16_t letter) { return kVowels.find(letter) != kVowels.npos; }

bool LacksAccent(std::span<const std::uint16_t> letters)
{
    constexpr std::size_t kShortest = 5;
    // One vowel, or several together as in "ποιους", has the stress anyway.
    const auto beginsSyllable = [](std::uint16_t letter, std::uint16_t next) { return !IsGreekVowel(letter) && IsGreekVowel(next); };
    const bool hasOneVowel = std::adjacent_find(std::ranges::find_if(letters, IsGreekVowel), letters.end(), beginsSyllable) == letters.end();
    return !hasOneVowel && letters.size() >= kShortest && std::ranges::none_of(letters, [](char32_t letter) { return kAccented.find(letter) != kAccented.npos; });
}

std::string WithAccent(std::string_view word, std::size_t place)
{
    std::string result(word);
    const util::Character letter = util::FirstCharacter(word.substr(place));
    const std::size_t vowel = kVowels.find(UNICODE_GetLowerCase(letter.m_code));
    if (vowel == kVowels.npos)
        return result;
    std::string accented;
    util::AppendCharacter(accented, kAccented[vowel]);
    return result.replace(place, letter.m_text.size(), accented);
}

}
