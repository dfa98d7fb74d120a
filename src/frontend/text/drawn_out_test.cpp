#include "frontend/text/drawn_out.h"

#include <gtest/gtest.h>

namespace qlv::frontend {
namespace {

TEST(DrawnOut, RowsOfLettersAreSaidOnce)
{
    struct Case { const char* why; const char* text; const char* said; const char* saidWithLongVowels; };
    constexpr Case kCases[] = {
        {"vowels and consonants", "graziaaas belllo", "grazias bello", "grazias bello"},
        {"long vowels", "heeeel jooo", "hel jo", "heel joo"},
        {"vowels of two letters", "leuuuk hoiii", "leuk hoi", "leuk hoi"},
        {"a capital or an accent in front", "Ooof áaa, ДАаа", "Of á, ДА", "Oof áa, ДАа"},
        {"other accents", "ideeën créée", "ideeën créée", "ideeën créée"},
        {"capitals, two letters", "XXXL book", "XXXL book", "XXXL book"},
    };
    for (const Case& c : kCases)
    {
        EXPECT_EQ(WithoutDrawing(c.text, [](const LetterRow& row) { return row.LettersSaid(); }), c.said) << c.why;
        EXPECT_EQ(WithoutDrawing(c.text, [](const LetterRow& row) { return row.LettersSaidOfLongVowel(); }), c.saidWithLongVowels) << c.why;
    }
    for (const char* const text : {"www", "mmm", "brrr", "viii", ""})
        EXPECT_EQ(WithoutDrawing(text, [](const LetterRow& row) { return row.LettersSaid(); }), text);
}

}
}
