/*
 * Turns UTF-8 into one char32_t per character and back, so that callers can index and exchange
 * single syllables; where no character can be read, U+FFFD takes its place.
 */
#include "koreankit/hangul_text.h"

#include "util/characters.h"

namespace qlv::koreankit {

std::u32string Characters(std::string_view utf8)
{
    std::u32string characters;
    for (; !utf8.empty(); utf8.remove_prefix(util::FirstBytes(utf8).size()))
    {
        const util::Character character = util::FirstCharacter(utf8);
        characters += character.m_text.empty() ? U'\uFFFD' : character.m_code;
    }
    return characters;
}

std::string Utf8(std::u32string_view characters)
{
    std::string utf8;
    for (const char32_t c : characters)
        util::AppendCharacter(utf8, c);
    return utf8;
}

}
