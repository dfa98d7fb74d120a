// The characters of UTF-8 texts that know their length: nothing behind them is read. What
// C callers ask of characters stands in unicode.h, their types in character_types.h.
#pragma once

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::util {

struct Character
{
    std::string_view m_text = {};  // its bytes
    std::uint32_t m_code = 0;
};

constexpr std::uint32_t kNonJoiner = 0x200C, kJoiner = 0x200D;  // between letters, or parts of an emoji

// A byte of a character that isn't its first.
constexpr bool IsInsideCharacter(char byte) { return (static_cast<std::uint8_t>(byte) & 0xC0) == 0x80; }

// By its first byte: 1 to 6, or 0 for a byte that can't lead.
constexpr std::size_t SizeOfCharacter(char lead)
{
    constexpr int kLongest = 6;
    const int ones = std::countl_one(static_cast<std::uint8_t>(lead));
    return ones == 0 ? 1 : ones >= 2 && ones <= kLongest ? static_cast<std::size_t>(ones) : 0;
}

Character FirstLongCharacter(std::string_view text);  // of any size

// The character that a text begins with. It has no bytes where none begins: at the end, at a
// damaged one.
inline Character FirstCharacter(std::string_view text)
{
    if (text.empty())
        return {};
    const auto lead = static_cast<std::uint8_t>(text[0]);
    if (lead < 0x80)
        return {text.substr(0, 1), lead};
    // Most letters have two or three bytes.
    const auto rest = [&](std::size_t i) { return static_cast<std::uint8_t>(text[i]) & 0x3Fu; };
    if ((lead & 0xE0) == 0xC0 && text.size() >= 2 && IsInsideCharacter(text[1]))
        return {text.substr(0, 2), (lead & 0x1Fu) << 6 | rest(1)};
    if ((lead & 0xF0) == 0xE0 && text.size() >= 3 && IsInsideCharacter(text[1]) && IsInsideCharacter(text[2]))
        return {text.substr(0, 3), (lead & 0x0Fu) << 12 | rest(1) << 6 | rest(2)};
    return FirstLongCharacter(text);
}

// The same for walks that must go on: a byte that begins no character stands for itself, so
// that only an empty text answers nothing.
inline std::string_view FirstBytes(std::string_view text)
{
    return text.substr(0, std::max<std::size_t>(FirstCharacter(text).m_text.size(), 1));
}

// The bytes of the last character, likewise.
inline std::string_view LastBytes(std::string_view text)
{
    std::size_t begin = text.size();
    while (begin > 0 && IsInsideCharacter(text[--begin])) {}
    return text.substr(begin);
}

// The last characters of a text that has more, else "".
const char* Ending(const std::string& text, std::size_t characters);

// The characters of a text; damaged bytes are left out.
std::vector<Character> CharactersOf(std::string_view text);

// The text in small letters.
std::string SmallLetters(std::string_view text);

// The same number for all texts that STRICMP takes for equal. It may go on from that of what stands before the text.
constexpr std::uint32_t kHashOfNothing = 2166136261;
std::uint32_t HashInAnyCase(std::string_view text, std::uint32_t before = kHashOfNothing);

// The usual traditional form of a simplified Chinese character; others stay. The text keeps its size.
std::uint16_t CnvSmp2Trd(std::uint16_t code);
std::string TraditionalText(std::string_view text);
std::string SimplifiedText(std::string_view text);

// Web pages, mails and copied documents hold what nobody sees: soft hyphens, several blanks in a row, two characters for
// the end of a line, ligatures, accents as characters of their own. This brings them to the usual form.
void TidyText(std::string& text);

// Nothing for a code that no text can hold.
void AppendCharacter(std::string& text, std::uint32_t code);

}
