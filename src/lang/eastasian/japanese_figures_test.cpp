#include "lang/eastasian/japanese_figures.h"

#include "datakit/lexicon.h"
#include "langkit/lexicon.h"

#include <gtest/gtest.h>

using namespace qlv;

TEST(JapaneseFigures, StandForKanji)
{
    frontend::CLexicon tables;
    ASSERT_TRUE(tables.Load(datakit::WriteLexicon(langkit::CompileLexicon(langkit::ReadSource("[units 9]\n倍 度\n[others 10]\n年 人 回 時 世紀\n[words 11]\n四六時中 三三九度\n")).tables)));
    struct Case { const char* why; const char* text; const char* written; };
    constexpr Case kCases[] = {
        {"years", "一九九八年と二〇〇五年", "1998年と2005年"},
        {"with zeros", "三〇〇人、二〇世紀", "300人、20世紀"},
        {"behind what has a number", "第二五回、昭和四五年", "第25回、昭和45年"},
        {"guesses", "二三人と二、三日", "二三人と二、三日"},
        {"decimals", "一・五倍、三・一一", "1.5倍、三・一一"},
        {"numbers that are words", "二十三人、三百二十年、一人", "二十三人、三百二十年、一人"},
        {"other words", "四六時中、三三九度、七五三、〇〇さん、一二三", "四六時中、三三九度、七五三、〇〇さん、一二三"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(eastasian::WithFigures(c.text, tables), c.written) << c.why;
}
