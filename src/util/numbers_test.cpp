#include "util/numbers.h"

#include <gtest/gtest.h>

#include <string>

TEST(Numbers, ToAndFromText)
{
    struct Case { const char* text; std::uint32_t digits, value; };
    for (const Case& c : {Case{"4294967296", 10, 0}, {"12345678901", 10, 1234567890}, {"42x", 2, 42}, {"x", 0, 0}})
    {
        std::uint32_t value = 1;
        EXPECT_EQ(SetToUINT_String(&value, c.text), c.digits);
        EXPECT_EQ(value, c.value);
    }
    std::uint32_t length = 0;
    EXPECT_STREQ(GetNumericalString(7, &length), "7");
    EXPECT_EQ(length, 1u);
    EXPECT_STREQ(GetNumericalString(4294967295u, &length), "4294967295");
    EXPECT_EQ(length, 10u);

    char buffer[40];
    EXPECT_EQ(SetToString_UINT(buffer, 3, 999), 0u);
    EXPECT_STREQ(buffer, "");
    EXPECT_EQ(SetToString_UINT(buffer, 4, 999), 3u);
    EXPECT_STREQ(ITOA(-2147483648, buffer, 10), "-2147483648");
}

TEST(Numbers, OfAnySizeWithAPoint)
{
    using namespace qlv::util;
    struct Case { const char* text; std::int32_t integer; float number; };
    for (const Case& c : {Case{"1.50;x", 1, 1.5f}, {" +2", 2, 2}, {"-3e2", -3, -300}, {"x1", 0, 0}, {"", 0, 0}, {"+-1", 0, 0},
                          {"99999999999", 0, 99999999999.0f}, {"1e99", 1, 0}, {"inf", 0, 0}, {"nan", 0, 0}})
    {
        EXPECT_EQ(ReadInteger(c.text), c.integer) << c.text;
        EXPECT_EQ(ReadFloat(c.text), c.number) << c.text;
    }
    EXPECT_EQ(WriteFixed(1.5f, 2), "1.50");
    EXPECT_EQ(WriteFixed(-3.4e38f, 2).size(), 43u);
    EXPECT_EQ(WriteShort(0.033), "0.033");
    EXPECT_EQ(WriteShort(1234567), "1.23457e+06");
}

TEST(Numbers, InverseStaysFinite)
{
    EXPECT_EQ(Inverse(4), 0.25f);
    EXPECT_EQ(Inverse(0.0f), 1e38f);
    EXPECT_EQ(Inverse(-0.0f), 1e38f);
    EXPECT_EQ(Inverse(-1e-20f), -1e38f);
    EXPECT_EQ(Inverse(2e19f), 0.0f);
}

TEST(Numbers, FloatsInSixteenBits)
{
    struct Case { std::uint8_t count; std::uint8_t exponents[4]; std::uint16_t code; float value; };
    for (const Case& c : {Case{2, {126, 127}, 0x5000, 1.5f}, {2, {126, 127}, 0x7000, -1.5f}, {2, {126, 127}, 0, 0.5f},
                          {4, {0, 126, 127, 128}, 0x4000, 1.0f}, {4, {0, 126, 127, 128}, 0x5800, -1.5f},
                          {4, {0, 126, 127, 128}, 0x2800, 0.75f}, {4, {0, 126, 127, 128}, 0, 0.0f}})
    {
        WordToFloatInfo info{};
        info.m_table_count = c.count;
        std::copy_n(c.exponents, 4, info.m_exponents);
        Set_WordToFloatInfo(&info);
        float value = 99;
        WordToFloat(&info, c.code, &value);
        EXPECT_EQ(value, c.value) << std::hex << c.code;
    }
}

TEST(Numbers, HashAndScramble)
{
    EXPECT_EQ(Hash32(7, "ab", 2), (7u * 31 + 'a') * 31 + 'b');
    EXPECT_EQ(Hash32(7, "ab", -1), 7u);
    std::string text = "token";
    XOR_MASK(text.data(), 5);
    EXPECT_NE(text, "token");
    XOR_MASK(text.data(), 5);
    EXPECT_EQ(text, "token");
}
