#include "util/code_pages.h"

#include <gtest/gtest.h>

#include <string>

namespace {

using Converter = void (*)(const char*, char*);

std::string Convert(Converter convert, const std::string& text)
{
    std::string output(text.size() + 1, '\0');  // never longer than the input
    convert(text.c_str(), output.data());
    return output.c_str();
}

}

TEST(CodePages, ConvertCharacterByCharacter)
{
    struct Case { const char* why; Converter convert; const char* text; const char* expected; };
    const Case cases[] = {
        {"plain text", ConvertUtf8ToGb18030, "a, b", "a, b"},
        {"simplified and traditional", ConvertUtf8ToGb18030, "中国國", "\xD6\xD0\xB9\xFA\xB9\xFA"},
        {"the common one of two forms", ConvertUtf8ToGb18030, "鹼丟臺鬍", "\xBC\xEE\xB6\xAA\xCC\xA8\xBA\xFA"},
        {"currency signs", ConvertUtf8ToGb18030, "€£₩¥", "\xA2\xE3\xA1\xEA\xA3\xDC\xA3\xA4"},
        {"no code", ConvertUtf8ToGb18030, "a\u0080😀䷀b", "ab"},
        {"cut off", ConvertUtf8ToGb18030, "a\xE4\xB8", "a"},
        {"plain text", ConvertUtf8ToEuckr, "a, b", "a, b"},
        {"syllables, also one outside the set", ConvertUtf8ToEuckr, "가깄", "\xB0\xA1\x83\x85"},
        {"replaced by a near one", ConvertUtf8ToEuckr, "₩샾쵝쵣쵷−", "\xA3\xDC\xBC\xA5\xC3\xA5\xC3\xDB\xC3\xAC\xA3\xAD"},
        {"money", ConvertUtf8ToEuckr, "¢£¥", "\xA1\xCB\xA1\xCC\xA1\xCD"},
        {"dashes and the blank of web pages", ConvertUtf8ToEuckr, "5–6—7µ\u00A0g", "5\xA1\xAA" "6\xA1\xAA" "7\xA5\xEC\xA1\xA1g"},
        {"no code", ConvertUtf8ToEuckr, "a\uAC02\u3000😀b", "ab"},
        {"a stray byte takes three along", ConvertUtf8ToEuckr, "\x80" "ABCD", "D"},
        {"malformed and overlong characters", ConvertUtf8ToEuckr, "a\xEA\x30\x40\xE0\x82\xA1" "b", "ab"},
        {"cut off", ConvertUtf8ToEuckr, "a\xEA\xB0", "a"},
        {"cut off behind a stray byte", ConvertUtf8ToEuckr, "a\x80", "a"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(Convert(c.convert, c.text), c.expected) << c.why;
}

TEST(CodePages, PairChineseCharacters)
{
    struct Case { char32_t simplified, traditional; };
    for (const Case& c : {Case{U'万', U'萬'}, {U'与', U'與'}, {U'后', U'後'}, {U'制', U'製'}, {U'松', U'鬆'}, {U'㱮', U'殨'},
                          {U'面', U'麵'}, {U'为', U'為'}, {U'游', U'遊'}, {U'周', U'週'}, {U'欲', U'慾'}})
    {
        EXPECT_EQ(Simplified_to_Traditional(c.simplified), c.traditional);
        EXPECT_EQ(Traditional_to_Simplified(c.traditional), c.simplified);
    }
    for (const char32_t form : {U'發', U'髮'})
        EXPECT_EQ(Traditional_to_Simplified(form), U'发');
    for (const char32_t same : {U'发', U'台', U'a', U'あ', U'가', U'😀'})
        EXPECT_EQ(Simplified_to_Traditional(same), same);
}

TEST(CodePages, EveryPairLeadsThereAndBack)
{
    for (unsigned int c = 0; c <= 0x10FFFF; ++c)
    {
        const unsigned int simplified = Traditional_to_Simplified(c), traditional = Simplified_to_Traditional(c);
        ASSERT_TRUE(simplified == c || traditional == c) << std::hex << c;
        ASSERT_EQ(Traditional_to_Simplified(simplified), simplified) << std::hex << c;
        ASSERT_EQ(Simplified_to_Traditional(traditional), traditional) << std::hex << c;
        ASSERT_TRUE(traditional == c || Traditional_to_Simplified(traditional) == c) << std::hex << c;
    }
}
