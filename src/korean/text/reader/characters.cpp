/*
 * Sorts characters of one or two bytes into classes and reads them from a text, passing over bytes
 * that form none. Two readers work on the engine's own text and loop until a plain character comes
 * up. GetCharParseCtrlTag takes marks and tags out, records them in the engine and moves the
 * caller's index; GetCharSkipCtrlTag looks ahead and changes nothing. Both go by areTagsEnabled in
 * the text data, which the opening mark sets.
 */
#include "korean/text/reader/characters.h"

#include "korean/text/reader/control_tag_reader.h"
#include "util/ascii.h"

#include <algorithm>
#include <charconv>
#include <optional>

namespace qlv::korean {

namespace {

struct SignRange
{
    KsChar first, last;
};
// Both ends of a range belong to it. The first starts at 0xA1A2 because 0xA1A1 is the wide blank,
// which GetCharFromTextBuf turns into a space.
constexpr SignRange kSigns[] = {
    {0xA1A2, 0xA1FE}, {0xA2A1, 0xA2E6}, {0xA3A1, 0xA3FE}, {0xA4A1, 0xA4D3}, {0xA4FD, 0xA4FD}, {0xA5A1, 0xA5AA},
    {0xA5B0, 0xA5B9}, {0xA5C1, 0xA5D8}, {0xA5E1, 0xA5F8}, {0xA7A1, 0xA7EF}, {0xA8B1, 0xA8FE}, {0xA9B1, 0xA9FE}, {0xAAA1, 0xAAF3}, {0xABA1, 0xABF6},
};

constexpr bool IsHanja(KsChar c)
{
    const int lead = c >> 8, trail = c & 0xFF;
    return lead >= 0xCA && lead <= 0xFD && trail >= 0xA1 && trail <= 0xFE;
}

// #BEGINTEXT(number, tags, x)# opens the text and #ENDTEXT(number)# closes it. The same
// words anywhere else are the caller's own.
struct TextMark
{
    bool isStart = false;
    bool areTagsEnabled = false;
    int number = 0;
    std::size_t end = 0;
};

// "#BEGINTEXT(7, 1, 0)#" at index 0 gives number 7, tags enabled and end 20. The opening mark
// counts at index 0 alone, the closing one only if nothing follows it.
std::optional<TextMark> TextMarkAt(std::string_view text, std::size_t at)
{
    if (at >= text.size() || text[at] != '#')
        return {};
    constexpr std::string_view kStart = "#BEGINTEXT(", kEnd = "#ENDTEXT(";
    TextMark mark;
    mark.isStart = at == 0 && text.starts_with(kStart);
    if (!mark.isStart && text.compare(at, kEnd.size(), kEnd) != 0)
        return {};

    const char* const end = text.data() + text.size();
    const char* next = text.data() + at + (mark.isStart ? kStart : kEnd).size();
    // Reads one number and the exact text behind it, then moves next past both. No extra blanks
    // are accepted, since from_chars doesn't skip any.
    const auto read = [&](int& value, std::string_view behind) {
        const auto [stop, error] = std::from_chars(next, end, value);
        next = stop;
        if (error != std::errc() || !std::string_view(next, end).starts_with(behind))
            return false;
        next += behind.size();
        return true;
    };
    int tags = 0, other = 0;
    // The && chain keeps the reads in order and stops at the first that fails. The third number
    // must be there but isn't used.
    const bool isRead = mark.isStart ? read(mark.number, ", ") && read(tags, ", ") && read(other, ")#")
                                     : read(mark.number, ")#") && next == end;
    if (!isRead)
        return {};
    mark.areTagsEnabled = tags != 0;
    mark.end = static_cast<std::size_t>(next - text.data());
    return mark;
}

constexpr bool IsCharacter(KsChar c)
{
    const int lead = c >> 8, trail = c & 0xFF;
    // A single byte from 0x80 up has no lead and is refused. For two bytes the lowest trail
    // depends on the lead: 0x41 up to lead 0xC6, 0xA0 above it.
    return c < 0x80 || (lead != 0 && (lead <= 0xC6 ? trail > 0x40 : trail >= 0xA0));
}

// Leaves index at a valid character or at the end of the text.
void SkipInvalid(std::string_view text, std::size_t& index)
{
    while (index < text.size() && !IsCharacter(CharAt(text, index)))
        index += CharSize(text, index);
}

}

char AsiaCharClass(KsChar c)
{
    if (c < 0x80)
        return c == 0 || c == '\t' || c == '\r' || c == ' ' ? kBlank
             : util::IsAsciiDigit(c) ? kDigit
             : util::IsAsciiLetter(c) ? kLatin
             : c > 0x20 && c < 0x7F ? kSymbol : kUnreadable;
    if (IsHangulSyllable(c))
        return kKorean;
    if (IsHanja(c))
        return kChinese;
    // Two-byte signs need an entry in the table; a code in a gap between the ranges is unreadable.
    return std::ranges::any_of(kSigns, [c](SignRange range) { return c >= range.first && c <= range.last; })
        ? kSymbol : kUnreadable;
}

char CharClass(std::uint8_t byte)
{
    // The second byte isn't known here, so 0xA1 stands in for it: 0xB0 is judged as 0xB0A1, which
    // is 가.
    if (byte >= 0x80)
        return CharClass2Byte(byte, 0xA1);
    return util::IsAsciiDigit(byte) ? kDigit
         : util::IsAsciiLetter(byte) ? kLatin
         : (byte > 0x20 && byte < 0x7F) || byte == '\n' ? kSymbol : kInvalid;
}

char CharClass2Byte(std::uint8_t lead, std::uint8_t trail)
{
    const KsChar c = static_cast<KsChar>(lead << 8 | trail);
    // Signs are told by the lead byte alone, without the table that AsiaCharClass uses.
    return IsHangulSyllable(c) ? kKorean : IsHanja(c) ? kChinese : lead >= 0xA1 && lead <= 0xAC ? kSymbol : kInvalid;
}

KsChar GetCharFromTextBuf(std::string_view text, std::size_t& index)
{
    constexpr KsChar kWideBlank = 0xA1A1, kHeavyCross = 0xA6AC;
    SkipInvalid(text, index);
    if (index >= text.size())
        return 0;
    const KsChar c = CharAt(text, index);
    index += CharSize(text, index);
    return c == kWideBlank || c == kHeavyCross ? ' ' : c;
}

KsChar GetCharParseCtrlTag(TTSThread& engine, std::size_t& index, std::size_t& start)
{
    TextData& data = *engine.textData;
    for (;;)
    {
        SkipInvalid(data.text, index);
        // Set anew in each round, so in the end it marks the character and not the tags before it.
        start = index;
        if (const std::optional<TextMark> mark = TextMarkAt(data.text, index))
        {
            index = mark->end;
            AddCtrlTag(engine, {mark->isStart ? ctrl::TextStart : ctrl::TextEnd, mark->number, {}}, /*direct=*/false);
            if (mark->isStart)
            {
                // Takes effect in the next round, so a tag right behind the opening mark is
                // already read by this setting.
                data.areTagsEnabled = mark->areTagsEnabled;
                data.textStart = index;
            }
        }
        else if (data.areTagsEnabled && data.text[index] == '<')
            ParseCtrlTag(engine, data.text, ++index, /*direct=*/false);
        // An index that has moved means a mark or tag was taken, and another may follow.
        if (index == start)
            return GetCharFromTextBuf(data.text, index);
    }
}

// The index is a copy and the engine is const, so a look ahead can be repeated freely.
KsChar GetCharSkipCtrlTag(const TTSThread& engine, std::size_t index)
{
    const TextData& data = *engine.textData;
    for (;;)
    {
        SkipInvalid(data.text, index);
        if (const std::optional<TextMark> mark = TextMarkAt(data.text, index))
            index = mark->end;
        else if (const std::size_t size = data.areTagsEnabled ? CtrlTagSize(data.text, index) : 0)
            index += size;
        else
            return GetCharFromTextBuf(data.text, index);
    }
}

}
