#include "lang/eastasian/chinese_rules.h"

#include "frontend/text/rewrite_rules.h"
#include "lang/eastasian/chinese_text.h"
#include "util/ascii.h"

#include <algorithm>
#include <array>
#include <initializer_list>
#include <string_view>
#include <utility>

namespace qlv::eastasian {

using namespace frontend::tn;

namespace {

// Characters that a number may stand before, each alone, and words of two.
constexpr std::string_view kMeasures =
    "瓶串册下丈具厘刀分列则剂副部出个份伙件任倍亩记双发叠节遍道遭对尊头套张开庄床座折帖帧席幅幢口台只合名吨和味响骑门间宗家层尾届声扎打扣"
    "批拨担排捧提汪泡注浔派湾溜章滩滴级纸线组统缕场块坛垛堵堆堂塔墩回团围圈孔贴点煎熟车轮转载辆料卷截户房所扇炷觉斤笔本朵杆束条杯枚枝柄"
    "栋架根桄梃样株桩梭桶棵片手拳段沓班文曲替股肩脬腔支步窝箱簇角重身起趟面首项顶颗顷群袋层元次天期分日万千个岁米档周种平位盒寸站亿瓣秒钱艘"
    "盆盘眉石码碗票罗畈番窝联缶粒索艘竿管月时包罐";
constexpr std::string_view kTimes = "小时分钟之间";

bool IsBeforeMeasure(const Rewriter& match)
{
    const std::string_view after = match.After();
    return (after.size() >= 2 * kCharacter && IsAmong(after.substr(0, 2 * kCharacter), kTimes)) || IsAmong(CharacterAt(after, 0), kMeasures);
}

using Words = std::initializer_list<std::string_view>;

// Whether one of the words begins within so many bytes; it may end behind them.
bool BeginsIn(std::string_view text, std::size_t bytes, Words words)
{
    return std::ranges::any_of(words, [&](std::string_view word) { return text.find(word) < bytes; });
}
bool IsSoonAfter(const Rewriter& match, std::size_t bytes, Words words) { return BeginsIn(match.After(), bytes, words); }
bool IsShortlyBefore(const Rewriter& match, std::size_t bytes, Words words)
{
    const std::string_view before = match.Before();
    const std::size_t begin = before.size() - std::min(before.size(), bytes);
    return BeginsIn(match.Sentence().substr(begin), before.size() - begin, words);
}

// Whether the number goes on with a point or a colon: "1.5", "10:30".
bool GoesOn(std::string_view text) { return text.size() >= 2 && (text[0] == '.' || text[0] == ':') && util::IsAsciiDigit(text[1]); }

// "3", "12", but not "03".
int NumberOf(std::string_view digits)
{
    return digits.size() == 1 ? digits[0] - '0' : digits.size() == 2 && digits[0] != '0' ? (digits[0] - '0') * 10 + digits[1] - '0' : 0;
}
bool IsMonth(std::string_view digits) { return NumberOf(digits) >= 1 && NumberOf(digits) <= 12; }
bool IsDay(std::string_view digits) { return NumberOf(digits) >= 1 && NumberOf(digits) <= 31; }

std::string Plain(int number) { return ChineseNumber(number, false); }
std::string Counted(int number) { return ChineseNumber(number, true); }

void ConvertAll(Rewriter& match, std::string (*read)(int), std::initializer_list<std::size_t> groups)
{
    for (const std::size_t group : groups)
        match.doConvert(read, group);
}

// ---- The rules ----

void ReplaceBracketNearEnd(Rewriter& match)  // "好[微笑]"
{
    constexpr std::size_t kNearEnd = 5;
    const std::string_view after = match.After();
    const std::size_t close = after.find(']');
    match.Require(close != std::string_view::npos && after.size() - close <= kNearEnd);
    match.doReplace(",", 0);
}

void RemoveBlankBeforeMeasure(Rewriter& match)
{
    match.Require(IsBeforeMeasure(match));
    match.doRemove(1);
}

void ReadMegabytes(Rewriter& match)
{
    constexpr std::size_t kNear = 60;
    const std::string_view after = match.After();
    const char next = after.empty() ? ' ' : after[0];
    const bool isInWord = util::IsAsciiLetter(next);
    const Words data = {"流量", "话费", "充值"};
    match.Require(!isInWord && (IsSoonAfter(match, kNear, data) || IsShortlyBefore(match, kNear, data)));
    match.doReplace("兆", 2);
}

void ReadRate(Rewriter& match)  // "5/次"
{
    match.Require(IsBeforeMeasure(match));
    match.doConvert(Counted, 1);
    match.doReplace("每", 2);
}

void ReadRangeOfDates(Rewriter& match)  // "3.15-4.20", but not "1.5-2.5倍"
{
    match.Require(!IsBeforeMeasure(match) || IsSoonAfter(match, kCharacter, {"日"}));
    match.doCheck(IsMonth, 1);
    match.doCheck(IsMonth, 5);
    match.doCheck(IsDay, 3);
    match.doCheck(IsDay, 7);
    ConvertAll(match, Plain, {1, 3, 5, 7});
    match.doPushBack("日", 3);
    if (!IsSoonAfter(match, kCharacter, {"日", "号"}))
        match.doPushBack("日", 7);
    match.doReplace("月", 2);
    match.doReplace("月", 6);
    match.doReplace("至", 4);
}

void ReadRangeOfDays(Rewriter& match)  // "3.5-6日"
{
    match.doCheck(IsMonth, 1);
    match.doCheck(IsDay, 3);
    match.doCheck(IsDay, 5);
    match.Require(IsSoonAfter(match, kCharacter, {"日", "号"}));
    ConvertAll(match, Plain, {1, 3, 5});
    match.doPushBack("日", 3);
    match.doReplace("月", 2);
    match.doReplace("至", 4);
}

void ReadRangeOrSubtraction(Rewriter& match)  // "2-3个", "满200-30", but not the end of "1.5-2倍"
{
    match.Require(!match.Before().ends_with('.') && !GoesOn(match.After()));
    constexpr std::size_t kNear = 15;
    const Words discounts = {"满", "券"};
    const bool isRange = IsBeforeMeasure(match) && !IsShortlyBefore(match, kCharacter, {"-"});
    match.Require(isRange || IsSoonAfter(match, kNear, discounts) || IsShortlyBefore(match, kNear, discounts));
    ConvertAll(match, Counted, {1, 3});
    match.doReplace(isRange ? "至" : "减", 2);
}

void ReadDate(Rewriter& match)  // "3.15前"
{
    match.Require(IsSoonAfter(match, kCharacter, {"前", "在"}));
    match.doCheck(IsMonth, 1);
    match.doCheck(IsDay, 3);
    ConvertAll(match, Plain, {1, 3});
    match.doReplace("月", 2);
    match.doPushBack("日", 3);
}

void ReadAfterKeyword(Rewriter& match)  // "满200", but "发送10086" is a number to send to
{
    match.Require(!IsShortlyBefore(match, 2 * kCharacter, {"发送"}) && !IsSoonAfter(match, 1, {".", "%"}) && !GoesOn(match.After()) &&
                  IsShortlyBefore(match, kCharacter, {"送", "满", "买", "售", "交", "抵", "返", "降", "双", "减"}));
    match.doCheck([](std::string_view text) { return text != "2"; }, 0);
    match.doConvert(Counted, 0);
}

void ReadYears(Rewriter& match)  // "20年", but not "2019年" or "12年3月"
{
    match.Require(!IsSoonAfter(match, 10, {"月"}));
    match.doCheck([](std::string_view digits) { return digits.size() == 2; }, 1);
    match.doConvert(Counted, 1);
}

void SpellAddress(Rewriter& match)
{
    constexpr std::pair<char, std::string_view> kSigns[] = {{'.', "点"}, {':', "冒号"}, {'-', "杠"}, {'?', "问号"}, {'_', "下划线"}};
    std::string spelled;
    for (const char c : match.Group(0))
    {
        const auto sign = std::ranges::find(kSigns, c, &std::pair<char, std::string_view>::first);
        spelled += sign != std::end(kSigns) ? std::string(sign->second) : std::string(1, c);
        spelled += ' ';
    }
    match.doReplace(spelled, 0);
}

template<const char* text>
void ReplaceAllBy(Rewriter& match) { match.doReplace(text, 0); }
constexpr char kHyphen[] = "-", kComma[] = ",";

}

std::string RewriteChinese(std::string sentence)
{
    // In this order: later ones see what earlier ones wrote.
    static const std::array kRules = {
        Rule{regex("－"), ReplaceAllBy<kHyphen>},
        Rule{regex("\\["), ReplaceBracketNearEnd},
        Rule{regex("【|】|\\(|\\)|（|）|《|》"), ReplaceAllBy<kComma>},
        Rule{regex("\\d*(\\s+)"), RemoveBlankBeforeMeasure},
        Rule{regex("(\\d+\\.)?\\d+(MB|M)"), ReadMegabytes},
        Rule{regex("(\\d+)(\\s*/\\s*)"), ReadRate},
        Rule{regex("(\\d+)(\\.|/)(\\d+)(\\s*-\\s*)(\\d+)(\\.|/)(\\d+)"), ReadRangeOfDates},
        Rule{regex("(\\d+)(\\.|/)(\\d+)(\\s*-\\s*)(\\d+)"), ReadRangeOfDays},
        Rule{regex("(\\d+)(\\s*-\\s*)(\\d+)"), ReadRangeOrSubtraction},
        Rule{regex("\\d\\d?:\\d\\d(\\s*(~|-)\\s*)\\d\\d?:\\d\\d"), [](Rewriter& match) { match.doReplace("至", 1); }},
        Rule{regex("(\\d+)(\\.|/)(\\d+)"), ReadDate},
        Rule{regex("\\d+\\s*"), ReadAfterKeyword},
        Rule{regex("(\\d+)年"), ReadYears},
        Rule{regex("((http|https)://[!-~]+)|((www|wap)\\.[!-~]+)|([!-~]*\\.(com|cn|cc|tt|lu)((/|\\.)[!-~]+)?)"), SpellAddress},
    };
    return frontend::tn::Rewrite(std::move(sentence), kRules);
}

std::string ChineseNumber(int number, bool counts)
{
    constexpr std::string_view kDigits[] = {"零", "一", "二", "三", "四", "五", "六", "七", "八", "九"};
    constexpr std::pair<int, std::string_view> kPlaces[] = {{1000, "千"}, {100, "百"}, {10, "十"}, {1, ""}};
    const auto digit = [&](int value, bool isCounted) { return isCounted && value == 2 ? std::string_view("两") : kDigits[value]; };

    if (number < 10)
        return std::string(digit(number, counts));
    std::string text;
    bool hasGap = false;
    for (const auto& [value, name] : kPlaces)
    {
        const int here = number / value % 10;
        if (here == 0)
        {
            hasGap = !text.empty();
            continue;
        }
        text += hasGap ? "零" : "";
        hasGap = false;
        if (!(value == 10 && here == 1 && text.empty()))  // 十五, but 一百一十五
            text += digit(here, counts && value >= 100);
        text += name;
    }
    return text;
}

}
