#include "util/characters.h"

#include "util/ascii.h"
#include "util/character_map.h"
#include "util/unicode.h"

namespace qlv::util {

Character FirstLongCharacter(std::string_view text)
{
    const std::size_t size = SizeOfCharacter(text[0]);
    if (size == 0 || size > text.size())
        return {};
    std::uint32_t code = static_cast<std::uint8_t>(text[0]) & (0x7Fu >> size);
    for (std::size_t i = 1; i < size; ++i)
    {
        if (!IsInsideCharacter(text[i]))
            return {};
        code = code << 6 | (static_cast<std::uint8_t>(text[i]) & 0x3Fu);
    }
    return {text.substr(0, size), code};
}

const char* Ending(const std::string& text, std::size_t characters)
{
    std::size_t at = text.size();
    for (; characters > 0 && at > 0; --characters)
        while (--at > 0 && IsInsideCharacter(text[at])) {}
    return at > 0 ? &text[at] : "";
}

std::vector<Character> CharactersOf(std::string_view text)
{
    std::vector<Character> characters;
    characters.reserve(text.size());
    while (!text.empty())
    {
        const Character character = FirstCharacter(text);
        if (!character.m_text.empty())
            characters.push_back(character);
        text.remove_prefix(std::max<std::size_t>(character.m_text.size(), 1));
    }
    return characters;
}

std::string SmallLetters(std::string_view text)
{
    std::string small;
    small.reserve(text.size());
    for (; !text.empty(); text.remove_prefix(FirstBytes(text).size()))
    {
        const Character character = FirstCharacter(text);
        if (const std::uint32_t code = character.m_code; code >= 0x80)
            AppendCharacter(small, UNICODE_GetLowerCase(code));
        else
            small += AsciiSmall(text[0]);
    }
    return small;
}

std::uint32_t HashInAnyCase(std::string_view text, std::uint32_t before)
{
    constexpr std::uint32_t kPrime = 16777619;

    std::uint32_t hash = before;
    for (std::size_t i = 0; i < text.size();)
    {
        std::uint32_t code = static_cast<std::uint8_t>(AsciiSmall(text[i]));
        std::size_t size = 1;
        if (code >= 0x80)
            if (const Character character = FirstCharacter(text.substr(i)); !character.m_text.empty())
            {
                const std::uint16_t small = kFoldMap[character.m_code];
                code = small ? small : character.m_code;
                size = character.m_text.size();
            }
        hash = (hash ^ code) * kPrime;
        i += size;
    }
    return hash;
}

std::uint16_t CnvSmp2Trd(std::uint16_t code)
{
    const std::uint16_t traditional = kUsualTraditionalMap[code];
    return traditional ? traditional : code;
}

std::string TraditionalText(std::string_view text)
{
    std::string traditional;
    traditional.reserve(text.size());
    for (; !text.empty(); text.remove_prefix(FirstBytes(text).size()))
    {
        const Character character = FirstCharacter(text);
        if (character.m_text.size() == 3)
            AppendCharacter(traditional, CnvSmp2Trd(static_cast<std::uint16_t>(character.m_code)));
        else
            traditional += FirstBytes(text);
    }
    return traditional;
}

std::string SimplifiedText(std::string_view text)
{
    std::string simplified;
    simplified.reserve(text.size());
    for (; !text.empty(); text.remove_prefix(FirstBytes(text).size()))
        if (const std::uint16_t code = kSimplifiedMap[FirstCharacter(text).m_code])
            AppendCharacter(simplified, code);
        else
            simplified += FirstBytes(text);
    return simplified;
}

namespace {

// None is longer than the character.
struct PlainForm
{
    std::uint32_t code = 0;
    std::string_view text;
};
constexpr PlainForm kPlainForms[] = {
    {0x00AD, ""}, {0x200B, ""}, {0x2060, ""}, {0xFEFF, ""},                               // where lines may break, or not
    {kNonJoiner, ""},
    {0x200E, ""}, {0x200F, ""}, {0x202A, ""}, {0x202B, ""}, {0x202C, ""}, {0x202D, ""},   // which way a text runs
    {0x202E, ""}, {0x2066, ""}, {0x2067, ""}, {0x2068, ""}, {0x2069, ""},
    {0x00A0, " "}, {0x2007, " "}, {0x2009, " "}, {0x202F, " "}, {0x2010, "-"}, {0x2011, "-"}, {0x02BC, "'"},
    {0xFB00, "ff"}, {0xFB01, "fi"}, {0xFB02, "fl"}, {0xFB03, "ffi"}, {0xFB04, "ffl"}, {0xFB05, "st"}, {0xFB06, "st"},
};

// Most letters beyond the Latin ones neither have such a form nor are accents.
constexpr bool IsPlainLetter(std::uint32_t code) { return (code >= 0x0370 && code < 0x2000) || (code >= 0x3100 && code < 0xFB00); }

// Joiners behind symbols make one emoji of two, and Devanagari keeps its own. Behind other letters they tell nothing.
constexpr bool IsJoined(std::uint32_t before) { return before >= 0x2000 || (before >= 0x0900 && before < 0x0980); }

// 0 if they don't join.
std::uint16_t WithAccent(std::uint32_t letter, std::uint32_t accent)
{
    if (letter > 0xFFFF || accent > 0xFFFF || IsPlainLetter(accent))
        return 0;
    const AccentedLetter wanted = {static_cast<std::uint16_t>(letter), static_cast<std::uint16_t>(accent)};
    const auto found = std::ranges::lower_bound(kAccentedLetters, wanted);
    return found != kAccentedLetters.end() && found->letter == wanted.letter && found->accent == wanted.accent ? found->joined : std::uint16_t{0};
}

}

// Needs no memory, as the text never grows.
void TidyText(std::string& text)
{
    std::size_t size = 0, last = 0;  // what is done, and where its last character begins
    std::uint32_t before = 0;
    for (std::string_view rest = text; !rest.empty();)
    {
        if (const char plain = rest[0]; static_cast<std::uint8_t>(plain) < 0x80 && (plain != ' ' || before != ' ') && plain != '\r')  // most are
        {
            last = size;
            text[size++] = plain;
            before = static_cast<std::uint8_t>(plain);
            rest.remove_prefix(1);
            continue;
        }
        auto [bytes, code] = FirstCharacter(rest);
        if (bytes.empty())
            bytes = rest.substr(0, 1);
        rest.remove_prefix(bytes.size());
        if (code >= 0x80 && !IsPlainLetter(code))
            if (const PlainForm* const form = std::ranges::find(kPlainForms, code, &PlainForm::code); form != std::end(kPlainForms))
            {
                bytes = form->text;
                code = FirstCharacter(bytes).m_code;
            }
        if ((code == ' ' && before == ' ') || (code == '\r' && rest.starts_with('\n')))
            continue;
        if (bytes.empty() || (code == kJoiner && !IsJoined(before)))
            continue;
        char joined[7];
        if (const std::uint16_t both = code >= 0x80 ? WithAccent(before, code) : std::uint16_t{0})
        {
            bytes = {joined, static_cast<std::size_t>(UNICODE_to_UTF8(joined, both))};
            code = both;
        }
        else
            last = size;
        std::char_traits<char>::move(text.data() + last, bytes.data(), bytes.size());
        size = last + bytes.size();
        before = code;
    }
    text.resize(size);
}

void AppendCharacter(std::string& text, std::uint32_t code)
{
    char bytes[7];
    text.append(bytes, static_cast<std::size_t>(UNICODE_to_UTF8(bytes, code)));
}

}
