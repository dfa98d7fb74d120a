#include "util/characters.h"

#include <gtest/gtest.h>

using namespace qlv::util;

TEST(Characters, AreReadNoFurtherThanTheText)
{
    const std::string_view long_texts[] = {"aé", "é!", "中文", "\U0001F600", "\xFD\xBF\xBF\xBF\xBF\xBF"};
    for (const std::string_view text : long_texts)
    {
        const Character whole = FirstCharacter(text);
        for (std::size_t size = 0; size <= text.size(); ++size)
        {
            const std::string copy(text.substr(0, size));  // a sanitizer sees what is read behind it
            const Character character = FirstCharacter({copy.data(), size});
            EXPECT_EQ(character.m_text.size(), size < whole.m_text.size() ? 0 : whole.m_text.size()) << text;
            EXPECT_EQ(FirstBytes({copy.data(), size}).size(), size == 0 ? 0 : std::max<std::size_t>(character.m_text.size(), 1)) << text;
        }
    }
}

TEST(Characters, AreReadFromTheEndToo)
{
    for (const auto& [text, last] : {std::pair<std::string_view, std::string_view>("aé", "é"), {"中😀", "😀"}, {"é!", "!"}, {"\x80\x80", "\x80\x80"}, {"", ""}})
        EXPECT_EQ(LastBytes(text), last);
}

TEST(Characters, LeaveDamagedBytesOut)
{
    struct Case { const char* why; std::string_view text; std::u32string_view characters; };
    constexpr Case kCases[] = {
        {"nothing", "", U""},
        {"sound ones", "aé中😀", U"aé中😀"},
        {"no lead byte", "a\x80 b", U"a b"},
        {"cut off", "a\xE4\xB8z\xE4", U"az"},
        {"bytes that never stand in a text", "\xFF\xFE!", U"!"},
    };
    for (const Case& c : kCases)
    {
        std::u32string characters;
        for (const Character& character : CharactersOf(c.text))
            characters += character.m_code;
        EXPECT_EQ(characters, c.characters) << c.why;
    }
}

TEST(Characters, BecomeSmall)
{
    EXPECT_EQ(SmallLetters("XIN Chào ĐỆ \x80中"), "xin chào đệ \x80中");
}

TEST(Characters, AreTidied)
{
    struct Case { const char* why; std::string text; std::string_view tidy; };
    const Case cases[] = {
        {"Latin, Greek, Cyrillic and kana", "cafe\u0301, \u03B1\u0301, \u0438\u0306, \u304B\u3099", "café, ά, й, が"},
        {"two accents", "Vie\u0323\u0302t", "Việt"},
        {"in another order", "Vi\u00EA\u0323t", "Việt"},
        {"what nobody sees", "\uFEFFDonau\u00ADdampf\u200B \u200E1.   Mai  2020 ", "Donaudampf 1. Mai 2020 "},
        {"joiners between letters, but not within emoji", "क्\u200Dया ऑन\u200Cलाइन Auf\u200C\u200Dlage \u2764\uFE0F\u200D\U0001F525", "क्\u200Dया ऑनलाइन Auflage \u2764\uFE0F\u200D\U0001F525"},
        {"ends of lines", "a\r\nb\r\n\r\nc\rd", "a\nb\n\nc\rd"},
        {"ligatures and hyphens", "of\uFB01ce, e\u2011mail, 1\u20132", "office, e-mail, 1\u20132"},
        {"blanks and apostrophes of many kinds", "G.\u00A0 a,\u202F\u2009b don\u02BCt", "G. a, b don't"},
        {"what joins with nothing stays", "\u0301 \u0430\u0301 1\u0301\x80\xCC", "\u0301 \u0430\u0301 1\u0301\x80\xCC"},
    };
    for (Case c : cases)
    {
        TidyText(c.text);
        EXPECT_EQ(c.text, c.tidy) << c.why;
    }
}

TEST(Characters, BecomeTraditional)
{
    EXPECT_EQ(TraditionalText("广州的几个abc é😀\x80㑇㑩!"), "廣州的幾個abc é😀\x80㑳儸!");
    EXPECT_EQ(SimplifiedText("廣州的幾個abc é😀\x80，广州"), "广州的几个abc é😀\x80，广州");
    EXPECT_EQ(TraditionalText("\uE863"), "龑") << "as old files write 䶮";
    EXPECT_EQ(TraditionalText("皇后在廣州，公里"), "皇后在廣州，公里") << "traditional text stays";
    int pairs = 0;
    for (std::uint32_t code = 0; code < 0x10000; ++code)
        pairs += CnvSmp2Trd(static_cast<std::uint16_t>(code)) != code;
    EXPECT_GT(pairs, 2600);
}
