#include "lang/asian/vietnamese_letters.h"

#include "util/ascii.h"
#include "util/characters.h"

#include <algorithm>
#include <array>
#include <cstdint>

namespace qlv::asian {

namespace {

// From U+1EA1 on, each second one; capitals stand between them.
constexpr char32_t kFirstLong = 0x1EA1;
constexpr auto kCodes = std::to_array<char16_t>({
    0x183, 0x185,                                                                // ạ ả
    0x188, 0x18C, 0x18D, 0x192, 0x195,                                           // ấ ầ ẩ ẫ ậ
    0x199, 0x19A, 0x19B, 0x19E, 0x1A3,                                           // ắ ằ ẳ ẵ ặ
    0x1A5, 0x1A8, 0x1AA,                                                         // ẹ ẻ ẽ
    0x1AB, 0x1AD, 0x1B4, 0x1B6, 0x1B9,                                           // ế ề ể ễ ệ
    0x1BA, 0x1BB,                                                                // ỉ ị
    0x1BD, 0x1BE,                                                                // ọ ỏ
    0x1BF, 0x1CE, 0x1D0, 0x1D2, 0x1D4,                                           // ố ồ ổ ỗ ộ
    0x1D6, 0x1D8, 0x1DA, 0x1DC, 0x1DD,                                           // ớ ờ ở ỡ ợ
    0x1DF, 0x1E1,                                                                // ụ ủ
    0x1E3, 0x1E5, 0x1E7, 0x1E9, 0x1EB,                                           // ứ ừ ử ữ ự
    0x1ED, 0x1EF, 0x1F0, 0x1F2,                                                  // ỳ ỵ ỷ ỹ
});

constexpr std::string_view kSpecialSyllables[] = {"gi", "gin", "qua", "quai", "quan", "quang", "quanh", "quay", "que", "quen", "queo", "qui"};
constexpr std::string_view kInitials[] = {"x", "v", "tr", "th", "t", "s", "r", "ph", "p", "nh", "ngh", "ng", "n", "m", "l", "kh", "k", "h", "gi", "gh", "g", "d", "ch", "c", "b"};
constexpr std::string_view kRhymes[] = {
    "a", "ai", "am", "an", "ang", "anh", "ao", "au", "ay", "e", "em", "en", "eng", "eo", "i", "ia", "im", "in", "inh", "iu", "o", "oa", "oai", "oam", "oan",
    "oang", "oanh", "oay", "oe", "oem", "oen", "oeo", "oi", "om", "on", "ong", "oong", "u", "ua", "ui", "um", "un", "ung", "uy", "uya", "uyn", "uynh", "uyu", "y"};
constexpr std::string_view kContractions[] = {
    "he'd", "he'll", "he's", "here's", "i'd", "i'll", "i'm", "i've", "it'd", "it'll", "it's", "let's", "she'd", "she'll", "she's", "some's", "that's", "there's", "they'd",
    "they'll", "they're", "they've", "we'd", "we'll", "we're", "we've", "who'd", "who's", "you'd", "you'll", "you're", "you've", "wi-fi"};

template<class List>
bool Contains(const List& list, std::string_view word) { return std::ranges::find(list, word) != std::end(list); }

}

std::size_t letter_len(std::string_view text)
{
    if (text.empty())
        return 0;
    if (util::IsAsciiLetter(text[0]) || text[0] == '_')
        return 1;
    const util::Character letter = util::FirstCharacter(text);
    const std::uint32_t code = letter.m_code;
    const bool isLetter = (code >= 0xE0 && code <= 0xFD) || (code >= 0x103 && code <= 0x129) || code == 0x169 || code == 0x1A1 || code == 0x1B0 || (code >= 0x1EA1 && code <= 0x1EF9 && code != 0x1EC0);
    return isLetter ? letter.m_text.size() : 0;
}

std::string ShortLetters(std::string_view text)
{
    std::string changed;
    for (; !text.empty(); text.remove_prefix(util::FirstBytes(text).size()))
    {
        const std::uint32_t code = util::FirstCharacter(text).m_code;
        const std::size_t place = (code - kFirstLong) / 2;
        if (code >= kFirstLong && (code - kFirstLong) % 2 == 0 && place < kCodes.size())
            util::AppendCharacter(changed, kCodes[place]);
        else
            changed += util::FirstBytes(text);
    }
    return changed;
}

std::string charChange(std::string_view text)
{
    std::size_t length = 0;
    while (const std::size_t letter = text.substr(length, 1) == "_" ? 0 : letter_len(text.substr(length)))
        length += letter;
    return ShortLetters(text.substr(0, length));
}

bool b_Vietnamese_Word(std::string_view word)
{
    if (word.empty() || word[0] < 'a' || word[0] > 'y')
        return false;
    return Contains(kSpecialSyllables, word) || std::ranges::any_of(kInitials, [&](std::string_view initial) {
        return word.starts_with(initial) && Contains(kRhymes, word.substr(initial.size()));
    });
}

bool b_English_Word(std::string_view text)
{
    if (text.empty() || !std::ranges::all_of(text, [](char c) { return util::IsAsciiLetter(c) || c == '_' || c == '-' || c == '\''; }))
        return false;
    const std::string small = util::SmallLetters(text);
    if (Contains(kContractions, small))
        return true;

    // Runs of letters, with one sign between them.
    for (std::string_view rest = small;;)
    {
        const auto end = static_cast<std::size_t>(std::ranges::find_if_not(rest, util::IsAsciiSmall) - rest.begin());
        if (!b_Vietnamese_Word(rest.substr(0, end)) || rest.substr(end) == "'s")
            return true;
        if (end == rest.size())
            return false;
        rest.remove_prefix(end + 1);
    }
}

}
