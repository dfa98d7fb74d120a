// Chinese characters in UTF-8 text, of three bytes each.
#pragma once

#include "util/ascii.h"
#include "util/characters.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <string_view>

namespace qlv::eastasian {

constexpr std::size_t kCharacter = 3;  // bytes

// Empty if the text is too short.
constexpr std::string_view CharacterAt(std::string_view text, std::size_t at) { return at + kCharacter <= text.size() ? text.substr(at, kCharacter) : std::string_view(); }
constexpr std::string_view LastCharacter(std::string_view text) { return text.size() >= kCharacter ? text.substr(text.size() - kCharacter) : std::string_view(); }

// One of these characters; nothing is none.
constexpr bool IsAmong(std::string_view character, std::string_view characters)
{
    return !character.empty() && characters.find(character) != characters.npos;
}

constexpr bool IsChinese(std::uint32_t code) { return code >= 0x4E00 && code < 0xA000; }
inline bool BeginsWithChinese(std::string_view text) { return IsChinese(util::FirstCharacter(text).m_code); }
inline bool EndsWithChinese(std::string_view text) { return BeginsWithChinese(LastCharacter(text)); }
inline bool BeginsWithDigit(std::string_view text) { return !text.empty() && util::IsAsciiDigit(text.front()); }
inline bool EndsWithDigit(std::string_view text) { return !text.empty() && util::IsAsciiDigit(text.back()); }

// The Latin letters at an edge of a text.
inline std::string_view FirstLetters(std::string_view text) { return text.substr(0, static_cast<std::size_t>(std::ranges::find_if_not(text, util::IsAsciiLetter) - text.begin())); }
inline std::string_view LastLetters(std::string_view text)
{
    return text.substr(text.size() - static_cast<std::size_t>(std::find_if_not(text.rbegin(), text.rend(), util::IsAsciiLetter) - text.rbegin()));
}

// How many characters stand at an edge of a text before anything else.
inline std::size_t CharactersAtEnd(std::string_view text)
{
    std::size_t count = 0;
    for (; EndsWithChinese(text); text.remove_suffix(kCharacter))
        ++count;
    return count;
}
inline std::size_t CharactersAtBeginning(std::string_view text)
{
    std::size_t count = 0;
    for (; BeginsWithChinese(text); text.remove_prefix(kCharacter))
        ++count;
    return count;
}

}
