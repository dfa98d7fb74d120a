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

TEST(Hangul, SettlesOpenParticles)
{
    struct Case { const char* text; const char* settled; };
    constexpr Case kCases[] = {
        {"김민수이(가) 홍길동을(를) 불렀다", "김민수가 홍길동을 불렀다"},
        {"사과은(는) 책와(과) 다르다", "사과는 책과 다르다"},
        {"서울(으)로, 부산(으)로, 제주(으)로", "서울로, 부산으로, 제주로"},
        {"PC을(를) 3을(를) TV(이)라고", "PC를 3을 TV라고"},
        {"‘책’을(를)", "‘책’을(를)"},
        {"을(를)", "을(를)"},
        {"한국(韓國)이 나(이)", "한국(韓國)이 나(이)"},
    };
    for (const Case& c : kCases)
    {
        std::string text = c.text;
        EXPECT_EQ(qlv::util::SettleParticles(text), std::string(c.text) != c.settled) << c.text;
        EXPECT_EQ(text, c.settled);
    }
}
