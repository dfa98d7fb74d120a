// Texts in KS code (see hangul_codes.h): words of the sources, whole characters, and
// searches that never hit between two characters.
#pragma once

#include "korean/text/codes/hangul_codes.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace qlv::korean {

template<std::size_t N>
struct SourceText
{
    char bytes[N]{};
    constexpr SourceText(const char (&text)[N]) { std::copy_n(text, N, bytes); }
};

// "다"_ks: the word in KS code, converted when it is first asked for.
template<SourceText Text>
std::string_view operator""_ks()
{
    static const std::string ks = Ks({Text.bytes, sizeof Text.bytes - 1});
    return ks;
}

// A character as one number: an ASCII byte, or the lead byte times 256 and the other one.
using KsChar = std::uint16_t;

constexpr bool IsTwoBytes(char lead) { return lead & 0x80; }

// How many bytes the character at `at` has; 1 for a lead byte that ends the text.
constexpr std::size_t CharSize(std::string_view text, std::size_t at)
{
    return IsTwoBytes(text[at]) && at + 1 < text.size() ? 2 : 1;
}

constexpr KsChar CharAt(std::string_view text, std::size_t at)
{
    const auto byte = [&](std::size_t i) { return static_cast<std::uint8_t>(text[i]); };
    return CharSize(text, at) == 2 ? static_cast<KsChar>(byte(at) << 8 | byte(at + 1)) : byte(at);
}

inline void AppendChar(std::string& text, KsChar character)
{
    if (character >= 0x100)
        text += static_cast<char>(character >> 8);
    text += static_cast<char>(character);
}

// The syllables of KS X 1001, and those that CP949 adds.
constexpr bool IsKsc(KsChar c)
{
    const int lead = c >> 8, trail = c & 0xFF;
    return lead >= 0xB0 && lead <= 0xC8 && trail >= 0xA1 && trail <= 0xFE;
}
constexpr bool IsExtKsc(KsChar c)
{
    const int lead = c >> 8, trail = c & 0xFF;
    const bool isLetter = (trail >= 0x41 && trail <= 0x5A) || (trail >= 0x61 && trail <= 0x7A);
    if (lead >= 0x81 && lead <= 0xA0)
        return isLetter || (trail >= 0x81 && trail <= 0xFE);
    if (lead >= 0xA1 && lead <= 0xC5)
        return isLetter || (trail >= 0x81 && trail <= 0xA0);
    return lead == 0xC6 && trail >= 0x41 && trail <= 0x52;
}
constexpr bool IsHangulSyllable(KsChar c) { return IsKsc(c) || IsExtKsc(c); }

// Where `word` begins in `text`, from `at` on; npos also for an empty word.
inline std::size_t FindKs(std::string_view text, std::string_view word, std::size_t at = 0)
{
    if (word.empty())
        return text.npos;
    for (; at + word.size() <= text.size(); at += CharSize(text, at))
        if (text.compare(at, word.size(), word) == 0)
            return at;
    return text.npos;
}

inline bool OccursIn(std::string_view word, std::string_view text) { return FindKs(text, word) != text.npos; }

// Whether `word` is one of the words that commas separate in `list`.
inline bool IsListed(std::string_view word, std::string_view list)
{
    for (std::size_t at = 0; at <= list.size();)
    {
        const std::size_t end = std::min(list.find(',', at), list.size());
        if (!word.empty() && list.substr(at, end - at) == word)
            return true;
        at = end + 1;
    }
    return false;
}

}
