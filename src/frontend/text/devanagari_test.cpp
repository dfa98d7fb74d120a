#include "frontend/text/devanagari.h"

#include <gtest/gtest.h>

namespace qlv::frontend {
namespace {

TEST(Devanagari, IsWrittenInLatinLetters)
{
    constexpr struct { const char* why; const char* text; const char* written; } kCases[] = {
        {"consonants bring an a", "कमल", "kamala"},
        {"... but not before a vowel sign", "समझना", "samajhanaa"},
        {"... or a virama, which itself is silent", "क्या", "kyaa"},
        {"a nukta takes the a over", "क़ड़ा", "k~ad~aa"},
        {"the same letter in one piece", "\u0958", "k~a"},
        {"signs for nasal sounds", "हंस हाँ", "han:sa haan~"},
        {"digits and marks", "१०।", "10|"},
        {"joiners vanish", "क्‍ष", "kshha"},
        {"other text stays", "AB-क é", "AB-ka é"},
        {"nothing", "", ""},
        {"cut off", "\xE0\xA4", "\xE0\xA4"},
    };
    for (const auto& c : kCases)
        EXPECT_EQ(WriteInIT3(c.text), c.written) << c.why;
}

}
}
