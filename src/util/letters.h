// Words as rows of code points, for those who compare and change single letters.
#pragma once

#include "util/characters.h"

#include <string>
#include <string_view>

namespace qlv::util {

// Damaged bytes are left out.
inline std::u32string LettersOf(std::string_view text)
{
    std::u32string letters;
    for (const Character& character : CharactersOf(text))
        letters += static_cast<char32_t>(character.m_code);
    return letters;
}

inline std::string TextOf(std::u32string_view letters)
{
    std::string text;
    for (const char32_t letter : letters)
        AppendCharacter(text, letter);
    return text;
}

}
