// What the lexer writes into a token for a character that a language doesn't read as
// it stands.
#pragma once

#include "frontend/text/lexer_mode.h"
#include "frontend/text/token_types.h"

#include <cstdint>
#include <string>

namespace qlv::frontend {

// Latin letters, of which a set stays (see lexer_mode.h). Others are written with plain
// letters ("AE"), or as a blank.
void AppendLatin(std::string& text, char32_t letter, std::uint32_t set);

// Arabic letters: Standard turns their presentation forms into the ordinary ones. What
// the language doesn't know is written as a blank.
enum class ArabicLetters : std::uint32_t
{
    Standard = 0x1000,
    Persian = 0x2000,
};
void AppendArabic(std::string& text, char32_t letter, ArabicLetters letters);

// Signs that are read by name or value, as U+2200 "ForAll" and U+2462 "3".
struct SignText
{
    std::uint16_t type = T_NONE;
    const char* text = nullptr;  // null: the character is no such sign
};
SignText TextOfSign(char32_t c);

}
