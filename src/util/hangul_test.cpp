#include "util/hangul.h"

#include "util/unicode.h"

#include <gtest/gtest.h>

#include <string>

namespace {

std::string Compose(const std::string& letters)
{
    std::string syllables(letters.size() * 6 + 1, '\0');
    syllables.resize(HANGUL_JasoToSyllable(syllables.data(), letters.c_str()));
    return syllables;
}

std::string Decompose(const std::string& text)
{
    std::string letters(text.size() * 3 + 1, '\0');
    letters.resize(HANGUL_SyllableToJaso(letters.data(), text.c_str()));
    return letters;
}

}

TEST(Hangul, JoinsLettersIntoSyllables)
{
    struct Case { const char* letters; const char* syllables; };
    constexpr Case kCases[] = {
        {"ㅎㅏㄴㄱㅜㄱ", "한국"}, {"ㄱ", "그"},       {"ㅏ", "아"},        {"ㄳ", "윿"},      {"_", "으"},
        {".", ""},              {"ㄱㅏ ㄴㅏ", "가나"}, {"ㄱㅏㄴㄳ", "가늓"}, {"ㄷㅏㄺㅇㅣ", "닭이"}, {"ㄱㅏㄱㅏ", "가가"},
        {"ㄱㅏㄳㅏ", "갃아"},    {"ㄱㅏㄴ_", "가느"},   {"ㄱㅗㅏ", "고아"},   {"ㄱㅏㄴ.ㅏ", "간아"}, {"ㄱㄸㅏ", "그따"},
        {"ㄱㅏㄴ한", "간한"},    {"ㄱ\xFFㅏ", "가"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Compose(c.letters), c.syllables) << c.letters;
}

TEST(Hangul, EverySyllableSurvivesBothWays)
{
    for (std::uint32_t c = 0xAC00; c <= 0xD7A3; ++c)
    {
        char syllable[7];
        UNICODE_to_UTF8(syllable, c);
        const std::string pair = std::string(syllable) + "각" + syllable;
        ASSERT_EQ(Compose(Decompose(pair)), pair) << c;
    }
    EXPECT_EQ(Decompose("가x나\xFF"), "ㄱㅏ_ㄴㅏ_");
}

TEST(Hangul, CodesLetters)
{
    std::uint16_t codes[16];
    ASSERT_EQ(HANGUL_Utf8ToJaso(codes, "한x국", 7), 6u);
    EXPECT_EQ(std::string(codes, codes + 6), "Ua41n1");
    EXPECT_EQ(HANGUL_Utf8ToJaso(codes, "한국", 2), 3u);  // the length ends inside the first
    EXPECT_EQ(HANGUL_Utf8ToJaso(codes, "한\x80", 4), 0xFFFFFFFFu);
    EXPECT_EQ(codes[0], 0);

    std::uint32_t kind = 1;
    EXPECT_STREQ(UNICODE_GetUTF8_HANGUL_SimpleSyllable(13, &kind), "하");
    EXPECT_EQ(kind, 8u);
    EXPECT_EQ(UNICODE_GetUTF8_HANGUL_SimpleConsonant(14, &kind), nullptr);
    EXPECT_EQ(kind, 0u);
    EXPECT_STREQ(UNICODE_GetUTF8_HANGUL_FinalConsonsnt(0), "_");
}
