#include "frontend/text/token_types.h"

#include <array>

namespace qlv::frontend {

const char* CStaticTokens::GetStaticTokenName(std::uint32_t type)
{
    static constexpr auto kNames = std::to_array<const char*>({
#define X(name) #name,
#include "util/character_types.inc"
#undef X
    });
    static_assert(kNames.size() == kTokenTypes);
    return type < kNames.size() ? kNames[type] : nullptr;
}

std::span<const TokenType> CStaticTokens::GetIndexableTokens()
{
    static constexpr auto kTypes = std::to_array<TokenType>({
        T_NUMBER, T_HANGUL, T_LATIN, T_GREEK, T_HANJA, T_CYRILLIC, T_ARABIC, T_THAI, T_HIRAGANA, T_KATAKANA,
        T_GANA, T_DEVANAGARI, T_JUNIT, T_IT3, T_HANGUL_CONSONANT, T_HANGUL_VOWEL, TOKEN_MEASURE, TOKEN_CURRENCY,
        T_CURRENCY, TOKEN_DIGIT_CIRCLED, TOKEN_DIGIT_PARENTHESIZED, TOKEN_HANGUL_CONSONANT_PARENTHESIZED,
        TOKEN_HANGUL_SYLLABLE_PARENTHESIZED, TOKEN_HANGUL_CONSONANT_CIRCLED, TOKEN_HANGUL_SYLLABLE_CIRCLED,
        T_SUPERSCRIPT, T_SUBSCRIPT, T_SSML_BREAK,
    });
    return kTypes;
}

}
