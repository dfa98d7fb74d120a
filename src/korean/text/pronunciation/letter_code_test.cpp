/*
 * Checks the letter code against known spellings in both directions, then the reading of Hanja
 * with the change of the first sound.
 */
#include "korean/text/pronunciation/letter_code.h"

#include <gtest/gtest.h>

namespace qlv::korean {

TEST(LetterCode, SpellsSyllablesAndPutsThemTogether)
{
    struct Case { const char* text; const char* letters; };
    // In 앉으시지 the cluster E stays a final, because the W behind it is no vowel.
    constexpr Case kCases[] = {
        {"도와", "GlWm"},
        {"읽고", "W|JAl"},
        {"ㄴ다", "DGb"},
        {"똠방각하", "HlQRbWAbA^b"},
        {"뭣", "QtU"},
        {"앉으시지", "WbEWzU|X|"},
        {"꽃", "BlZ"},
    };
    for (const Case& c : kCases)
    {
        EXPECT_EQ(C2ToN(Ks(c.text)), c.letters) << c.text;
        EXPECT_EQ(NToC2(c.letters), Ks(c.text)) << c.text;
    }
    EXPECT_EQ(NToC2(""), Ks("□"));

    std::string letters;
    EXPECT_TRUE(C2ToN2("가ㄱ"_ks, letters));
    EXPECT_EQ(letters, "AbA");
    // The letters found before the foreign character are kept although the result is false.
    EXPECT_FALSE(C2ToN2("가A"_ks, letters));
    EXPECT_EQ(letters, "Ab");
    EXPECT_FALSE(C2ToN2("ㄳ"_ks, letters));
    EXPECT_FALSE(C2ToN2("\xB0", letters)) << "half a character";
}

TEST(LetterCode, ReadsHanja)
{
    struct Case { const char* hanja; const char* read; };
    constexpr Case kCases[] = {
        {"伽", "가"}, {"學校", "학교"},
        {"李", "이"}, {"女子", "여자"}, {"勞動", "노동"}, {"大韓民國", "대한민국"},
    };
    for (const Case& c : kCases)
    {
        std::string text = Ks(c.hanja);
        UpdateChineseTokenNode(text);
        EXPECT_EQ(text, Ks(c.read)) << c.hanja;
    }
    EXPECT_EQ(ChnToKor(0xFDFE), CharAt("힐"_ks, 0)) << "the last one";
    // A Hangul code lies below the table and comes back as it is.
    EXPECT_EQ(ChnToKor(0xB0A1), 0xB0A1);
}

}
