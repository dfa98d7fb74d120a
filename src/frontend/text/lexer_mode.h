// How a language wants its letters in tokens.
#pragma once

#include <cstdint>

namespace qlv::frontend {

enum _eTypeLexerMode : std::uint32_t
{
    // Which Latin letters stay as they are beside A to Z; others get plain ones.
    LEXER_all = 0,
    LEXER_plain = 1,
    LEXER_italian = 2,
    LEXER_portuguese = 3,
    LEXER_spanish = 4,
    LEXER_german = 5,
    LEXER_french = 6,
    LEXER_polish = 7,
    LEXER_romanian = 8,
    LEXER_dutch = 9,
    LEXER_hungarian = 10,
    LEXER_czech = 11,
    LEXER_danish = 12,
    LEXER_finnish = 13,
    LEXER_swedish = 14,
    LEXER_norwegian = 15,
    LEXER_slovak = 16,
    LEXER_turkish = 17,
    LEXER_vietnamese = 18,
    LEXER_latin_letters = 0x00000FFF,

    LEXER_arabic_letters = 0x0000F000,  // an ArabicLetters, or 0 to keep all
    LEXER_ideograph_runs = 0x40000000,  // else each ideograph is a token
    LEXER_greek_runs = 0x80000000,      // else each Greek letter is a token, typed by the letter

    LEXER_korean = LEXER_plain | LEXER_ideograph_runs,
    LEXER_greek = LEXER_plain | LEXER_greek_runs,
};

}
