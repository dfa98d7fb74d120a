#include "mandarin/analysis/normaliser.h"

#include "mandarin/analysis/numbers.h"
#include "mandarin/gbk.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <iterator>
#include <random>

using namespace qlv::mandarin;

namespace {

std::string Read(const char* sentence, std::string* marked = nullptr)
{
    std::string normalised, source;
    ChinesePreprocess_Do(normalised, source, Gbk(sentence));
    if (marked)
        *marked = Utf8(source);
    return Utf8(normalised);
}

std::string ReadToken(const char* token, const char* behind)
{
    std::string normalised, marked = Gbk("|") + Gbk(token) + Gbk("|") + Gbk(behind);
    ChinesePreprocess_ReadTokens(normalised, marked);
    return Utf8(normalised);
}

}

// The second column is what is written, the third how it is read. A blank, which can't be
// read, leaves an empty run behind it.
TEST(MandarinNormaliser, ReadsSentences)
{
    struct Case { const char* sentence; const char* marked; const char* normalised; };
    constexpr Case kCases[] = {
        {"", "|", "|"},
        {"你好", "你好|", "你好|"},
        {"abc", "|ａｂｃ|", "|ａｂｃ|"},
        {"共3.x", "共|３．||ｘ|", "共|三点||ｘ|"},
        {"a.b", "|ａ||．||ｂ|", "|ａ||点||ｂ|"},
        {"a.1", "|ａ||１|", "|ａ||一|"},
        {"1,234", "|１２３４|", "|一千二百三十四|"},
        {"1,23", "|１||，||２３|", "|一||，||二十三|"},
        {"5kg", "|５|||千克||", "|五|||千克||"},
        {"5 kg", "|５||　|||||千克||", "|五||　|||||千克||"},
        {"50/kg", "|５０|每千克||", "|五十|每千克||"},
        {"30℃", "|３０|摄氏度||", "|三十|摄氏度||"},
        {"30°C", "|３０|摄氏度||", "|三十|摄氏度||"},
        {"20°", "|２０|度||", "|二十|度||"},
        {"a@b", "|ａ||ａｔ||ｂ|", "|ａ||ａｔ||ｂ|"},
        {"2008年", "二零零八年|", "二零零八年|"},
        {"12008年", "|１２００８|年|", "|一万二千零八|年|"},
        {"ab12", "|ａｂ||１||２|||", "|ａｂ||一||二|||"},
        {"1日-5日", "|１|日至|５|日|", "|一|日至|五|日|"},
        {"1日 - 5日", "|１|日|　|||至|||　||||５|日|", "|一|日|　|||至|||　||||五|日|"},
        {"8:00-9:00", "|８：００|至|９：００|", "|八点|至|九点|"},
        {"男/女", "男|，||　|||女|", "男|，||　|||女|"},
        {"男 / 女", "男|　||||／||　|||女|", "男|　||||或||　|||女|"},
        {"好...的", "好|，||　|||的|", "好|，||　|||的|"},
        {"-5 度", "|－５||　|||度|", "|零下五||　|||度|"},
        {"GMT-5", "|ＧＭＴ|减|５|", "|ＧＭＴ|减|五|"},
        {"第1行", "第一行|", "第一行|"},
        {"第 1 行", "第一行|", "第一行|"},
        {"行1", "行一", "行一"},
        {"行12", "行|１２|", "行|十二|"},
        {"05分", "|５|分|", "|五|分|"},
        {"B2B", "|ＢｔｗｏＢ|", "|ＢｔｗｏＢ|"},
        {"有123个", "有|１２３|个|", "有|一百二十三|个|"},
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
    struct Case { const char* sentence; const char* reading; };
    constexpr Case kCases[] = {
        {"电话[Ph_#]13912345678[/Ph_#]号", "电话幺三九幺二三四五六七八号|"},
        {"[Ph_#]12[/Ph_#]", "十二"},
        {"[Ph_#]010-1234 5678[/Ph_#]", "零幺零幺二三四五六七八"},
        {"[DG_#]110[/DG_#]", "一一零"},
        {"[/DG_#]5[DG_#]", "|［||／||ＤＧ||井号五||ＤＧ||井号|||"},
        {"[Ph_#]我2008年来", "|［||Ｐｈ||井号|||我二零零八年来|"},
        {"5[DG_#]12[/DG_#]", "|五|一二"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Read(c.sentence), c.reading) << c.sentence;
}

// What stands between the markers, and the text behind them.
TEST(MandarinNormaliser, ReadsNumbersAndSigns)
{
    struct Case { const char* token; const char* behind; const char* reading; };
    constexpr Case kCases[] = {
        {"１２３", "个", "一百二十三"},
        {"１２３", "门", "一二三"},
        {"０１２", "", "零一二"},
        {"００", "", "零零"},
        {"０", "", "零"},
        {"２００８", "年", "二千零八"},
        {"１０１", "", "一百零一"},
        {"１１０", "", "一百一十"},
        {"１５", "", "十五"},
        {"１０１０", "", "一千零一十"},
        {"１０１００", "", "一万零一百"},
        {"１５００００", "", "十五万"},
        {"１００００１", "", "十万零一"},
        {"１０００００００", "", "一千万"},
        {"１０００１０００", "", "一千万一千"},
        {"１０００００００１", "", "一亿零一"},
        {"１２３４５６７８９０", "", "十二亿三千四百五十六万七千八百九十"},
        {"１２３４５６７８９０１", "", "一二三四五六七八九零一"},
        {"０５", "日", "五"},
        {"１２．５", "", "十二点五"},
        {"１２．００", "元", "十二"},
        {"１２．５０", "元", "十二点五零"},
        {"１／２", "", "二分之一"},
        {"３／４／５", "", "三年四月五日"},
        {"１２／２１／２０１２", "", "一二年二十一月二千零一十二日"},
        {"２０１２．１２．２１", "", "二零一二年十二月二十一日"},
        {"２０１２．１３．２１", "", "二零一二点一三点二一"},
        {"１．２．３", "", "一点二点三"},
        {"１．２．３．４", "", "一点二点三点四||"},
        {"１２：３０", "", "十二点三十分"},
        {"１２：３", "", "十二点三分"},
        {"１２：３０：４５", "", "十二点三十分四十五秒"},
        {"１２：３０：００", "", "十二点三十分"},
        {"１２：３０：", "", "十二点三十分"},
        {"００：０５", "", "零点五分"},
        {"２０：００", "", "二十点"},
        {"１：２３４", "", "一二百三十四"},
        {"５％", "", "百分之五"},
        {"１．５％", "", "百分之一点五"},
        {"５⒍", "", "千分之五"},
        {"５‰", "", "千分之五"},
        {"％", "", "百分号"},
        {"＋", "", "加"},
        {"／", "", "或"},
        {"—", "", "—"},
        {"￡", "", "英镑"},
        {"５＋３＝８", "", "五||加||三||等于||八"},
        {"１２＿３４", "", "一二||三四||"},
        {"１２＿", "", "１２＿"},
        {"ａｂ－", "", "ａｂ||"},
        {"０１０－１２３４", "", "零一零一二三四||"},
        {"－５", "度", "零下五"},
        {"－１２．５", "度", "零下十二"},
        {"－１２３４５６", "度", "零下一万二千三百四十五"},
        {"－５", "", "减||五"},
        {"５＆６", "", "五||六||"},
        {"＆＆", "", "＆＆||"},
        {"。ａ", "", "。||ａ"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(ReadToken(c.token, c.behind), "|" + std::string(c.reading) + "|" + c.behind) << c.token << " before " << c.behind;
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
