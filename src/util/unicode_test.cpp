#include "util/unicode.h"

#include "util/characters.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <string>

TEST(Utf8, DecodesAndEncodes)
{
    for (const std::uint32_t c : {0x7Fu, 0x80u, 0x7FFu, 0xFFFFu, 0x10FFFFu, 0x3FFFFFFu, 0x7FFFFFFFu})
    {
        char text[7];
        std::uint32_t back = 0;
        EXPECT_EQ(UTF8_to_UNICODE(&back, text), UNICODE_to_UTF8(text, c)) << c;
        UTF8_to_UNICODE(&back, text);
        EXPECT_EQ(back, c);
    }
    EXPECT_EQ(UNICODE_to_UTF8(nullptr, 0x80000000u), 0);
    std::uint32_t value = 7;
    EXPECT_EQ(UTF8_to_UNICODE(&value, "\xE4\xB8"), 0);
    EXPECT_EQ(value, 7u);
    EXPECT_EQ(UTF8_to_UNICODE(&value, ""), 1);
    EXPECT_EQ(value, 0u);
}

TEST(Utf8, MeasuresAndCopies)
{
    EXPECT_EQ(UTF8_GetNumberOfUnicodes("a中\x80" "b\xE4"), 4);
    const std::string text = "a中é";
    std::int32_t sizes[8];
    EXPECT_EQ(UTF8_GetSizesOfCharacters(sizes, text.c_str(), 6), 3);
    EXPECT_EQ(UTF8_GetSizesOfCharacters(sizes, text.c_str(), 3), 0);

    UTF8StringInfo info{};
    ASSERT_EQ(UTF8_GetStringInfo(&info, sizes, text.c_str(), 6), 0u);
    EXPECT_EQ(info.m_starts[2], text.c_str() + 4);
    EXPECT_EQ(info.m_sizes[1], 3);
    std::free(info.m_starts);
    std::free(info.m_sizes);
    EXPECT_EQ(UTF8_GetStringInfo(&info, sizes, "\x80", 1), 1000002u);

    char buffer[7];
    EXPECT_EQ(UTF8_CopyCharacter_Backward(buffer, text.c_str() + 4, 4), 3);
    EXPECT_STREQ(buffer, "中");
    EXPECT_EQ(UTF8_CopyCharacter_Backward(buffer, text.c_str() + 4, 2), 0);
    EXPECT_EQ(UTF8_CopyCharacter_Forward(buffer, "\xE4\xB8"), 2);  // cut off: what is there
    EXPECT_EQ(UTF8_CopyCharacter_Forward(buffer, ""), 1);
}

TEST(Unicode, ComparesWithoutCase)
{
    struct Case { const char* a; const char* b; int order; };
    constexpr Case kCases[] = {
        {"Ａ", "a", 0}, {"ＡBC", "abc", 0}, {"あ", "ア", 0}, {"ab", "abc", -1}, {"É", "é", 0},
        {"b", "A", 1},  {"\xFF", "\xFE", 1}, {nullptr, "", -1}, {"", nullptr, 1},
        {"", "\xC0\x80", -1}, {"a\xC0\x80", "a", 1},  // a long form of 0 is no end
    };
    for (const Case& c : kCases)
    {
        EXPECT_EQ(STRICMP(c.a, c.b), c.order) << (c.a ? c.a : "null");
        const bool isSame = c.a && c.b && qlv::util::HashInAnyCase(c.a) == qlv::util::HashInAnyCase(c.b);
        EXPECT_EQ(isSame, c.order == 0) << (c.a ? c.a : "null");
    }
    EXPECT_EQ(STRNICMP("ABx", "aby", 2), 0);
    EXPECT_EQ(STRNICMP("ABx", "aby", 3), -1);
    EXPECT_EQ(STRNICMP("a", "a\xC0\x80", 9), -1);
    EXPECT_TRUE(STRIRSTR("Running", 7, "ING", 3));
    EXPECT_FALSE(STRIRSTR("ing", 3, "ING", 3));
    EXPECT_TRUE(STRILSTR("Undo", 4, "un", 2));
}

TEST(Unicode, FoldsAndTypes)
{
    struct Fold { std::uint32_t from, to; };
    for (const Fold& f : {Fold{0x130, 0x69}, {0x3A3, 0x3C3}, {0x3D8, 0x3D8}, {0x531, 0x531}, {0x3042, 0x30A2},
                          {0xFF76, 0x30AB}, {0xFFA1, 0x3131}, {0x1D6B9, 0x3D1}, {0x1D7CA, 0x3DD}, {0x2126, 0x2126}})
        EXPECT_EQ(UNICODE_GetLowerCase(f.from), f.to) << std::hex << f.from;

    struct Type { std::uint32_t c; std::uint8_t flags; std::uint32_t becomes, type; };
    for (const Type& t : {Type{0x3002, 0, 0x3002, 10}, {0x2026, 0, 0x2026, 632}, {0x2E, 0, 0x2E, 246},
                          {0xAC00, 0, 0xAC00, 3}, {0x41, 0, 0x41, 514}, {0xFF0E, 0, 0xFF0E, 1420},
                          {0xFF0E, 1, 0x2E, 246}, {0x1D6DB, 1, 0x3B4, 33}, {0x378, 0, 0x378, 0},
                          {0xE0100, 0, 0xE0100, 1557}, {0x7FFFFFFF, 1, 0x7FFFFFFF, 0}})
    {
        std::uint32_t c = t.c;
        EXPECT_EQ(UNICODE_GetType(&c, t.flags), t.type) << std::hex << t.c;
        EXPECT_EQ(c, t.becomes);
    }
    UnicodeComponents parts;
    UNICODE_AnalyzeComponents("한국 Ａ\xFF", &parts);
    EXPECT_EQ(parts.m_hangul, 2u);
    EXPECT_EQ(parts.m_latin, 1u);
    EXPECT_EQ(parts.m_others, 1u);
}

TEST(Unicode, LettersAsBytes)
{
    struct Case { const char* text; std::uint32_t language; int byte; int moved; };
    constexpr Case kCases[] = {
        {"Š", 0x1200, 0xB9, 2}, {"Š", 0x300, 0xA8, 2}, {"А", 0xB00, 0xB0, 2}, {"А", 0x1900, 0xE1, 2},
        {"Ђ", 0x1900, 0, 2},    {"É", 0x500, 0xE9, 2}, {"Ά", 0x900, 0xDC, 2}, {"×", 0x100, 0, 2},
        {"Q", 0x100, 'q', 1},   {"\xC3", 0x100, 0, 1}, {"中", 0x100, 0xE4, 1}, {"ő", 0x1100, 0xF5, 2},
        {"", 0x100, 0, 0},
    };
    for (const Case& c : kCases)
    {
        const char* cursor = c.text;
        EXPECT_EQ(UTF8_GetLowerCase_ISO8859(&cursor, c.language), c.byte) << c.text;
        EXPECT_EQ(cursor - c.text, c.moved) << c.text;
    }
}

TEST(Unicode, SortsThroughCallbacks)
{
    const auto compare = [](void* context, std::uint32_t i, std::uint32_t j, void*) {
        const std::string& text = *static_cast<std::string*>(context);
        return text[i] - text[j];
    };
    const auto swap = [](void* context, std::uint32_t i, std::uint32_t j) {
        std::string& text = *static_cast<std::string*>(context);
        std::swap(text[i], text[j]);
    };
    std::string text = "hangulsort";
    EXPECT_EQ(Sort_tree(&text, 10, compare, swap, nullptr, 1, 0), 1u);
    EXPECT_EQ(text, "aghlnorstu");
    text = "abba";
    EXPECT_EQ(Sort_tree(&text, 4, compare, swap, nullptr, 1, 0), 0u);
    EXPECT_EQ(Sort_tree(&text, 4, compare, swap, nullptr, 1, 1), 1u);
    EXPECT_EQ(text, "aabb");
}
