#include "mandarin/analysis/normaliser.h"

#include "mandarin/analysis/number_context.h"
#include "mandarin/gbk.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <iterator>
#include <random>
#include <string>
#include <string_view>

using namespace qlv;
using namespace qlv::mandarin;

namespace {

std::string Read(std::string_view sentence, std::string* marked = nullptr)
{
    std::string normalised, source;
    ChinesePreprocess_Do(normalised, source, Gbk(sentence));
    if (marked)
        *marked = Utf8(source);
    return Utf8(normalised);
}

// What is said with a language file that has no patterns.
std::string Say(std::string_view sentence)
{
    const frontend::CLanguageData data;
    frontend::CUtterance utterance;
    utterance.SetUtterance(sentence.data(), sentence.size());
    utterance.SetSentence(0, sentence.size());
    std::string said = Read(SettleNumbers(utterance, data));
    constexpr std::string_view kSilent[] = {"|", "　"};
    for (const std::string_view silent : kSilent)
        for (std::size_t at = 0; (at = said.find(silent, at)) != said.npos;)
            said.erase(at, silent.size());
    return said;
}

}

// The second column is what is written, the third how it is read. An odd number of markers stands before symbols.
TEST(MandarinNormaliser, SetsSymbolsApart)
{
    struct Case { const char* sentence; const char* marked; const char* normalised; };
    constexpr Case kCases[] = {
        {"", "|", "|"},
        {"你好", "你好|", "你好|"},
        {"abc", "|ａｂｃ|", "|ａｂｃ|"},
        {"a@b", "|ａ||ａｔ||ｂ|", "|ａ||ａｔ||ｂ|"},
        {"30℃", "|３０|摄氏度||", "|三十|摄氏度||"},
        {"5+3=8", "|５||＋||３||＝||８|", "|五||加||三||等于||八|"},
        {"有123个", "有|１２３|个|", "有|一百二十三|个|"},
        {"第1行", "第一行|", "第一行|"},
        {"行1", "行一", "行一"},
        {"B2B", "|ＢｔｗｏＢ|", "|ＢｔｗｏＢ|"},
        {"保担瓳了吧", "保担瓳了吧|", "保担瓳了吧|"},  // the bytes of neighbours look like "5."
    };
    for (const Case& c : kCases)
    {
        std::string marked;
        EXPECT_EQ(Read(c.sentence, &marked), c.normalised) << c.sentence;
        EXPECT_EQ(marked, c.marked) << c.sentence;
    }
}

TEST(MandarinNormaliser, ReadsTaggedDigitsAsAsked)
{
    struct Case { const char* sentence; const char* said; };
    constexpr Case kCases[] = {
        {"电话[Ph_#]13912345678[/Ph_#]号", "电话幺三九幺二三四五六七八号"},
        {"[Ph_#]12[/Ph_#]", "十二"},
        {"[Ph_#]010-1234 5678[/Ph_#]", "零幺零幺二三四五六七八"},
        {"［ＤＧ＿＃］110［／ＤＧ＿＃］", "一一零"},
        {"5[DG_#]12[/DG_#]", "五一二"},
        {"[Ph_#]我2008年来", "［Ｐｈ＿井号］我二零零八年来"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Say(c.sentence), c.said) << c.sentence;
}

TEST(MandarinNormaliser, ReadsNumbersWithoutPatterns)
{
    struct Case { const char* sentence; const char* said; };
    constexpr Case kCases[] = {
        {"123个，123门，012", "一百二十三个，一二三门，零一二"},
        {"101，110，15，1010，10100", "一百零一，一百一十，十五，一千零一十，一万零一百"},
        {"150000，100001，10000000，10001000", "十五万，十万零一，一千万，一千万一千"},
        {"100000001，1234567890，12345678901", "一亿零一，十二亿三千四百五十六万七千八百九十，一二三四五六七八九零一"},
        {"0，00，05日，05分，2008年，12008年", "零，零零，五日，零五分，二零零八年，一万二千零八年"},
        {"1,234元，12.5，12.00元，12.50元", "一千二百三十四元，十二点五，十二元，十二点五零元"},
        {"1/2，1.5%，5‰，%", "二分之一，百分之一点五，千分之五，百分号"},
        {"12/21/2012，2012.12.21，2012/12/21，21/12/2012", "二零一二年十二月二十一日，二零一二年十二月二十一日，二零一二年十二月二十一日，二零一二年十二月二十一日"},
        {"2012.13.21，1.2.3，1.2.3.4", "二零一二点一三点二一，一点二点三，一点二点三点四"},
        {"12:30，12:30:45，12:30:00，00:05，20:00，3:2，1:234", "十二点三十分，十二点三十分四十五秒，十二点三十分，零点五分，二十点，三比二，一比二百三十四"},
        {"1日-5日，8:00-9:00", "一日至五日，八点至九点"},
        {"-5度，-12.5度，-123456度，-5", "零下五度，零下十二点五度，零下十二万三千四百五十六度，减五"},
        {"010-1234，5-3=2，5&6", "零一零一二三四，五减三等于二，五＆六"},
        {"- 苹果", "苹果"},
        {"北京 - 上海，5 - 3", "北京，上海，五减三"},
        {"$5，5元", "五美元，五元"},
        {"5kg，50/kg，10m/s，ab12号，GMT-5", "五千克，五十每千克，十米每秒，ａｂ一二号，ＧＭＴ减五"},
        {"好...的", "好，的"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Say(c.sentence), c.said) << c.sentence;
}

// Both texts are cut at the same markers, and only symbols stand between them.
TEST(MandarinNormaliser, KeepsBothTextsInStepForAnyInput)
{
    const std::string pieces[] = {Gbk("年"), Gbk("月"), Gbk("日"), Gbk("度"), Gbk("第"), Gbk("行"), Gbk("分"), Gbk("好"), Gbk("，"), Gbk("。"), Gbk("°"),
                                  "0", "1", "2008", ".", "-", "/", ":", "_", "%", "@", " ", "a", "Kg", "m", "GMT", "www", "http://", "[Ph_#]", "[/Ph_#]",
                                  "[DG_#]", "[/PN_#]", "B2B", "\x7F", "\x80", "\xFF", "\xB0", "\xA3", "\n"};
    std::mt19937 random(1);
    for (int round = 0; round < 20000; ++round)
    {
        std::string sentence, normalised, marked;
        for (auto count = random() % 12; count > 0; --count)
            sentence += pieces[random() % std::size(pieces)];
        ChinesePreprocess_Do(normalised, marked, sentence);

        ASSERT_EQ(std::ranges::count(normalised, kMarker), std::ranges::count(marked, kMarker)) << Utf8(marked);
        bool isInside = false;
        for (std::size_t at = 0; at < marked.size(); at += marked[at] == kMarker ? 1 : 2)
        {
            if (marked[at] == kMarker)
                isInside = !isInside;
            else
                ASSERT_EQ(IsSymbol(CodeAt(marked, at)), isInside) << Utf8(marked);
        }
    }
}

// A sentence of signs only, as long as they come.
TEST(MandarinNormaliser, ReadsLongSentences)
{
    std::string normalised, marked;
    ChinesePreprocess_Do(normalised, marked, Gbk("好") + std::string(8000, '!'));
    EXPECT_GE(normalised.size(), 16000u);
}
