#include "lang/eastasian/japanese_figures.h"

#include <gtest/gtest.h>

using namespace qlv::eastasian;

TEST(JapaneseFigures, StandForKanji)
{
    struct Case { const char* why; const char* text; const char* written; };
    constexpr Case kCases[] = {
        {"years", "一九九八年と二〇〇五年", "1998年と2005年"},
        {"with zeros", "三〇〇人、二〇世紀", "300人、20世紀"},
        {"behind what has a number", "第二五回、昭和四五年", "第25回、昭和45年"},
        {"guesses", "二三人と二、三日", "二三人と二、三日"},
        {"decimals", "一・五倍、三・一一", "1.5倍、三・一一"},
        {"numbers that are words", "二十三人、三百二十年、一人", "二十三人、三百二十年、一人"},
        {"other words", "四六時中、七五三、〇〇さん、一二三", "四六時中、七五三、〇〇さん、一二三"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(WithFigures(c.text), c.written) << c.why;
}
