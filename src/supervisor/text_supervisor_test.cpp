#include "supervisor/text_supervisor.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <iterator>
#include <string>

namespace qlv::supervisor {
namespace {

// What a host gets for the text; "-" for nothing.
std::string Supervise(const char* text, const char* language = "en", const char* country = "US")
{
    SUPERVISER_InputText(text, language, country);
    char* result = nullptr;
    std::uint32_t length = 0;
    if (!SUPERVISER_GetUtterance(&result, &length, &language, &country))
        return "-";
    std::string copy(result, length);
    SUPERVISER_ReleaseUtterance(result);
    return copy;
}

std::string SpellEmoji(std::string text, const char* language, const char* country)
{
    char* const spelled = SUPERVISER_GetText(text.data(), language, country);
    const std::string copy = spelled ? spelled : "null, " + std::string(text.c_str());
    std::free(spelled);
    return copy;
}

TEST(TextSupervisor, SpellsEmojiInTheLanguageOfTheVoice)
{
    const struct { const char *text, *language, *country, *spelled; } cases[] = {
        {"I \u2764 you", "en", "US", "I  Red heart  you"},
        {"\u2764", "de", "DE", " Rotes Herz "},
        {"\u2764", "id", "ID", " Hati merah "},
        {"\u2764", "xx", nullptr, " Red heart "},
        {"\u2605", "en", "US", " Black star "},
        {"\u2605\u2665", "ko", "KR", " \uBCC4  \uD558\uD2B8 "},
        {"\u2605\u00A9", "de", "DE", "\u2605 Copyright "},                    // without a German name
        {"\U0001F44D\U0001F3FB", "en", "US", " Thumbs-up sign  light skin tone "},
        {"\U0001F3C3\U0001F3FB\u200D\u2640\uFE0F", "en", "US", " Woman running ,light skin tone "},
        {"\U0001F469\u200D\u2764\uFE0F\u200D\U0001F468!", "en", "US", " Couple with heart: woman, man !"},
        {"\U0001F3C3\u200DA", "en", "US", " Person running \u200DA"},         // joined to no emoji
        {"\u2764\uFE0FA", "en", "US", " Red heart \uFE0FA"},                   // nothing is swallowed
        {"\U0001F1F0\U0001F1F7", "en", "US", " Flag of South Korea "},
        {"\U0001F1F0\U0001F1F7", "de", "DE", " Flagge S\u00FCdkorea "},
        {"\U0001F1FD\U0001F1FD\U0001F1F0\U0001F1F7", "en", "US", " Flag of South Korea "},  // after no flag
        {"\U0001F3F4\U000E0067\U000E0062\U000E0065\U000E006E\U000E0067\U000E007F", "en", "US", " Flag of England "},
        {"\U0001F3F4\U000E0067\U000E0062\U000E0065\U000E006E\U000E0067\U000E007F", "de", "DE", " Flagge England "},
        {"\U00021484\U00020000.", "zh", "CN", "\u58C8."},                      // a known ideograph, one without partner
    };
    for (const auto& c : cases)
        EXPECT_EQ(Supervise(c.text, c.language, c.country), c.spelled) << c.text << ' ' << c.language;
}

TEST(TextSupervisor, ReadsSignsAndReplacesLetters)
{
    EXPECT_EQ(Supervise("\u221A2", "tr", "TR"), " Karek\u00F6k 2");
    EXPECT_EQ(Supervise("\u221A2", "fr", "FR"), " Racine carr\u00E9e 2");
    EXPECT_EQ(Supervise("\u015F\u0161\u0104\u012E", "tr", "TR"), "\u015FsAI");
    EXPECT_EQ(Supervise("\u0161", "cs", "CZ"), "\u0161");
}

TEST(TextSupervisor, JoinsSurrogatePairs)
{
    EXPECT_EQ(Supervise("\xED\xA0\xBD\xED\xB8\x80"), " Grinning face ");
    EXPECT_EQ(Supervise("a\xED\xA0\xBDz\xED\xA0\xBD"), "az");  // halves without another
    std::string text = "\xED\xA0\xBD\xED\xB8\x80z\xED\xA0\xBD\xED\xB8\x80";
    EXPECT_EQ(SUPERVISER_GetText_surrogate_pair(text.data(), 7), 5u);  // no further than asked
    EXPECT_STREQ(text.c_str(), "\U0001F600z");
}

TEST(TextSupervisor, LeavesTextsWithoutEmojiToTheCaller)
{
    EXPECT_EQ(SpellEmoji("\xF0\xA1\x92\x84 \u221A", "zh", "CN"), "null, \U00021484 \u221A");
    EXPECT_EQ(SpellEmoji("\U00021484\u2764", "pt", "br"), "\U00021484 Cora\u00E7\u00E3o vermelho ");
    EXPECT_EQ(SpellEmoji("\U0001F1FD\U0001F1FD\u2764", "en", "US"), "\U0001F1FD\U0001F1FD Red heart ");
    EXPECT_EQ(SpellEmoji("", "en", "US"), "null, ");
}

TEST(TextSupervisor, GivesATextOnce)
{
    EXPECT_EQ(Supervise("one"), "one");
    char* text = nullptr;
    std::uint32_t length = 0;
    const char *language = nullptr, *country = nullptr;
    EXPECT_EQ(SUPERVISER_GetUtterance(&text, &length, &language, &country), 0u);
    SUPERVISER_InputText("two", "english", "usa");
    EXPECT_EQ(SUPERVISER_GetUtterance(&text, &length, &language, &country), 1u);
    EXPECT_STREQ(language, "en");
    EXPECT_STREQ(country, "US");
    SUPERVISER_ReleaseUtterance(text);
    SUPERVISER_InputText("three", "en", "US");
    SUPERVISER_Clean();
    EXPECT_EQ(SUPERVISER_GetUtterance(&text, &length, &language, &country), 0u);
}

TEST(TextSupervisor, SurvivesAnyBytes)
{
    EXPECT_EQ(Supervise("a\xFF\x80 \u2764\xE2\x9D"), "a\xFF\x80  Red heart \xE2\x9D");
    const char* const pieces[] = {"\xF0\x9F", "\U0001F468", "\u200D", "\uFE0F", "\U0001F3FB", "\u2764", "\U0001F1FD",
                                  "\xED\xA0\xBD", "\U0001F3F4", "\U000E0067", "\xFE", "x"};
    std::uint32_t random = 1;
    for (int i = 0; i < 5000; ++i)
    {
        std::string text;
        for (int n = 0; n < 20; ++n)
            {
                random = random * 1664525 + 1013904223;
                text += pieces[(random >> 16) % std::size(pieces)];
            }
        Supervise(text.c_str());
        SpellEmoji(text, "ko", "KR");
    }
    std::string hearts;
    for (int i = 0; i < 200000; ++i)
        hearts += "\u2764";
    EXPECT_LE(Supervise(hearts.c_str()).size(), 0xFFFFFu);
}

}
}
