// Letters and digits of ASCII, among bytes or character codes. Unlike those of the C library
// these functions take any value, and the locale of the host changes nothing.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace qlv::util {

constexpr bool IsAsciiDigit(std::uint32_t c) { return c >= '0' && c <= '9'; }
constexpr bool IsAsciiCapital(std::uint32_t c) { return c >= 'A' && c <= 'Z'; }
constexpr bool IsAsciiSmall(std::uint32_t c) { return c >= 'a' && c <= 'z'; }
constexpr bool IsAsciiLetter(std::uint32_t c) { return IsAsciiSmall(c) || IsAsciiCapital(c); }

// The letter in the other case; anything else as it is.
template<class Char>
constexpr Char AsciiSmall(Char c) { return IsAsciiCapital(c) ? static_cast<Char>(c + ('a' - 'A')) : c; }
template<class Char>
constexpr Char AsciiCapital(Char c) { return IsAsciiSmall(c) ? static_cast<Char>(c - ('a' - 'A')) : c; }

// "CD" of "CDs"; empty for other words.
constexpr std::string_view CapitalsOfPlural(std::string_view text)
{
    constexpr std::size_t kShortest = 3;
    const std::string_view capitals = text.substr(0, text.size() - !text.empty());
    return text.size() >= kShortest && text.ends_with('s') && std::ranges::all_of(capitals, IsAsciiCapital) ? capitals : std::string_view();
}

inline std::string WithSmallAscii(std::string_view text)
{
    std::string small(text);
    for (char& c : small)
        c = AsciiSmall(c);
    return small;
}

}
