/*
 * Turns KS text into UTF-8 by inverting the opposite conversion: a table, built on the first call,
 * notes which character gave which KS code, and ASCII bypasses it.
 */
#include "datakit/korean/ks_to_utf8.h"

#include "korean/text/codes/ks_text.h"
#include "util/characters.h"
#include "util/unicode.h"

#include <vector>

namespace qlv::datakit {

namespace {

std::vector<std::string> MakeMap()
{
    std::vector<std::string> map(0x10000, "?");
    for (char32_t c = 0x80; c < 0xFFFE; ++c)
    {
        if (util::IsHighSurrogate(c) || util::IsLowSurrogate(c))
            continue;
        std::string utf8;
        util::AppendCharacter(utf8, c);
        const std::string ks = korean::Ks(utf8);
        if (std::string& entry = map[korean::CharAt(ks, 0)]; entry == "?")
            entry = utf8;
    }
    // The loop keeps the first character found for a code, and U+FF1F comes near its end, so a
    // lower character with the same code would hold this entry.
    map[korean::CharAt(korean::Ks("？"), 0)] = "？";
    return map;
}

}

std::string Utf8(std::string_view ks)
{
    static const std::vector<std::string> kMap = MakeMap();
    std::string utf8;
    for (std::size_t at = 0; at < ks.size(); at += korean::CharSize(ks, at))
    {
        const korean::KsChar c = korean::CharAt(ks, at);
        utf8 += c < 0x80 ? std::string(1, static_cast<char>(c)) : kMap[c];
    }
    return utf8;
}

}
