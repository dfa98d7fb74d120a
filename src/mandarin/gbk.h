// The texts of the Mandarin module are in GBK: two bytes for a character, also for a
// full-width letter, digit or sign. A marker stands before and behind each run of symbols.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace qlv::mandarin {

constexpr char kMarker = '\xFF';  // a byte that no character holds

// From UTF-8. Characters without a code are left out.
std::string CodesOf(std::string_view text);

// The same for texts in the source: there "|" stands for a marker.
std::string Gbk(std::string_view text);

// The way back, for people to read. Slow.
std::string Utf8(std::string_view text);

// Both bytes of a character, the first one high; 0 for what is none.
using Code = std::uint16_t;

inline Code CodeAt(std::string_view text, std::size_t at)
{
    if (at + 1 >= text.size())
        return 0;
    const auto lead = static_cast<std::uint8_t>(text[at]), trail = static_cast<std::uint8_t>(text[at + 1]);
    const bool isCharacter = lead > 0x80 && lead < 0xFF && trail >= 0x40 && trail != 0x7F && trail < 0xFF;
    return isCharacter ? static_cast<Code>(lead << 8 | trail) : Code{0};
}

inline Code CodeBefore(std::string_view text, std::size_t at)
{
    return at < 2 || text[at - 1] == kMarker ? Code{0} : CodeAt(text, at - 2);
}

inline bool IsAmong(Code code, std::string_view characters)
{
    for (std::size_t at = 0; at < characters.size(); at += 2)
        if (CodeAt(characters, at) == code)
            return true;
    return false;
}

inline void Append(std::string& text, Code code)
{
    text += static_cast<char>(code >> 8);
    text += static_cast<char>(code);
}

// The full-width form of a sign of ASCII; there is none for the blank and the dollar.
constexpr Code FullWidth(char c) { return static_cast<Code>(0xA380 + c); }
constexpr Code kFullWidthBlank = 0xA1A1;
constexpr Code kFullWidthDollar = 0xA1E7;

constexpr bool IsDigit(Code code) { return code >= FullWidth('0') && code <= FullWidth('9'); }
constexpr bool IsLetter(Code code)
{
    return (code >= FullWidth('A') && code <= FullWidth('Z')) || (code >= FullWidth('a') && code <= FullWidth('z'));
}
constexpr bool IsLetterOrDigit(Code code) { return IsLetter(code) || IsDigit(code); }

// Punctuation, signs, and letters of all scripts but Chinese.
constexpr bool IsSymbol(Code code) { return code >= 0xA100 && code < 0xAA00; }

}
