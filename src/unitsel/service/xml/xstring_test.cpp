/*
 * Runs texts through the comparisons, the white-space tests and the number reader, with the edges
 * among them: null, empty, a limit inside or beyond the text.
 */
#include "unitsel/service/xml/xstring.h"

#include <gtest/gtest.h>

using namespace qlv::unitsel::utils;

TEST(XString, Compares)
{
    struct Case { const char* a; const char* b; int n; int ignoringCase; };
    // The two umlauts share the byte 0xC3 and differ in the next, which isn't folded. In the
    // second and third case only the limit decides whether X and y are compared.
    constexpr Case kCases[] = {
        {"SPEAK", "speak", 0, 0},  {"abX", "ABy", 2, 0},  {"abX", "ABy", 3, 'x' - 'y'}, {"ab", "abc", 0, -'c'},
        {"ab", "abc", 9, -'c'},    {"[", "{", 0, '[' - '{'}, {"\u00C4", "\u00E4", 0, 0x84 - 0xA4}, {nullptr, "a", 1, 1},
        {nullptr, nullptr, 0, 1},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(xstring::compareNIString(c.a, c.b, c.n), c.ignoringCase) << c.a << " " << c.b;
    EXPECT_TRUE(xstring::equals("a", "a"));
    EXPECT_FALSE(xstring::equals("a", "A"));
    EXPECT_FALSE(xstring::equals(nullptr, nullptr));
}

TEST(XString, KnowsWhiteSpace)
{
    EXPECT_TRUE(xstring::isAllWhiteSpace(" \t\r\n"));
    EXPECT_TRUE(xstring::isAllWhiteSpace("", 5));
    EXPECT_TRUE(xstring::isAllWhiteSpace(" a", 1));
    EXPECT_FALSE(xstring::isAllWhiteSpace(" a", 2));
    EXPECT_FALSE(xstring::isAllWhiteSpace("\f"));
}

TEST(XString, ReadsNumbers)
{
    struct Case { const char* text; int number; };
    // A blank or a second sign in front is no digit, so reading stops there with 0.
    constexpr Case kCases[] = {{"12", 12}, {"-3x", -3}, {"+4.9", 4}, {" 5", 0}, {"--6", 0}, {"", 0}, {"4294967297", 1}};
    for (const Case& c : kCases)
        EXPECT_EQ(xstring::parseSignedInt(c.text), c.number) << c.text;
}
