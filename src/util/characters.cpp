#include "util/characters.h"

#include "util/ascii.h"
#include "util/character_map.h"
#include "util/unicode.h"

namespace qlv::util {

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

void AppendCharacter(std::string& text, std::uint32_t code)
{
    char bytes[7];
    text.append(bytes, static_cast<std::size_t>(UNICODE_to_UTF8(bytes, code)));
}

}
