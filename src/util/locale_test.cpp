#include "util/locale.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

TEST(Locales, NormaliseWords)
{
    struct Case { const char* language; const char* country; const char* locale; };
    constexpr Case kCases[] = {
        {"ENGLISH", "united states", "en_US"}, {"eng", "usa", "en_US"}, {"heb", "IL", "iw_IL"},
        {"in", "id", "id_ID"},                 {"fr", "cote d'ivoire", "fr_CI"},
        {"xx", "us", ""},                      {"en", "", ""},
    };
    for (const Case& c : kCases)
    {
        char locale[12];
        EXPECT_EQ(LOCALE_SetLocale(locale, c.language, c.country), std::string(c.locale).size());
        EXPECT_STREQ(locale, c.locale);
    }
    EXPECT_EQ(LOCALE_GetTTSLanguage("ko_KR"), 0u);
    EXPECT_EQ(LOCALE_GetTTSLanguage("en_US_dict"), 0x10000100u);
    EXPECT_EQ(LOCALE_GetTTSLanguage("en_us"), 0x10000101u);
}

TEST(Locales, ListFallbacksAndTags)
{
    const auto list = [](const char* locale) {
        std::vector<std::string> names;
        for (const char* const* name = LOCALE_GetDefaultLocales(locale); *name; ++name)
            names.emplace_back(*name);
        return names;
    };
    EXPECT_EQ(list("en_AU"), (std::vector<std::string>{"en_GB", "en_US"}));
    EXPECT_TRUE(list("ko_KR").empty());
    EXPECT_EQ(LOCALE_GetDefaultLocales("xx_XX"), nullptr);

    const std::string tags = LOCALE_GetSupported();
    EXPECT_TRUE(tags.starts_with("ces-CZE;dan-DNK;"));
    EXPECT_TRUE(tags.ends_with(";zho-TWN;"));
    EXPECT_EQ(std::ranges::count(tags, ';'), LOCALE_GetNumberOfTTSLangauges());
    EXPECT_EQ(LOCALE_GetSupported(), tags);
}
