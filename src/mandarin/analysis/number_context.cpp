#include "mandarin/analysis/number_context.h"

#include "frontend/text/lexer_tables.h"
#include "frontend/text/rewrite_rules.h"
#include "lang/eastasian/chinese_rules.h"
#include "util/ascii.h"
#include "util/character_map.h"
#include "util/characters.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <initializer_list>
#include <string_view>

namespace qlv::mandarin {
namespace {

using frontend::tn::regex;
using frontend::tn::Rewriter;
using frontend::tn::Rule;

// Signs that the steps behind don't know, and what is said for them.
struct Sign
{
    std::uint32_t code;
    std::string_view text;
};
constexpr Sign kSpokenSigns[] = {
    {U'±', "正负"}, {U'≈', "约等于"}, {U'≠', "不等于"}, {U'≤', "小于等于"}, {U'≥', "大于等于"}, {U'∞', "无穷大"}, {U'√', "根号"},
    {U'α', "阿尔法"}, {U'β', "贝塔"}, {U'γ', "伽马"}, {U'δ', "德尔塔"}, {U'Δ', "德尔塔"}, {U'μ', "缪"}, {U'π', "派"}, {U'σ', "西格玛"}, {U'Ω', "欧米伽"},
    {U'Ⅰ', "一"}, {U'Ⅱ', "二"}, {U'Ⅲ', "三"}, {U'Ⅳ', "四"}, {U'Ⅴ', "五"}, {U'Ⅵ', "六"}, {U'Ⅶ', "七"}, {U'Ⅷ', "八"}, {U'Ⅸ', "九"}, {U'Ⅹ', "十"},
    {U'①', "，一，"}, {U'②', "，二，"}, {U'③', "，三，"}, {U'④', "，四，"}, {U'⑤', "，五，"}, {U'⑥', "，六，"}, {U'⑦', "，七，"}, {U'⑧', "，八，"}, {U'⑨', "，九，"}, {U'⑩', "，十，"},
    {U'₀', "0"}, {U'₁', "1"}, {U'₂', "2"}, {U'₃', "3"}, {U'₄', "4"}, {U'₅', "5"}, {U'₆', "6"}, {U'₇', "7"}, {U'₈', "8"}, {U'₉', "9"},
    {U'％', "%"}, {U'．', "."}, {U'－', "-"}, {U'／', "/"}, {U'～', "~"}, {U'＄', "$"}, {U'¥', "￥"},
};

// Digits and letters in their ordinary width and without accents, simplified characters, and signs as
// they are said.
std::string PlainForms(std::string_view sentence)
{
    std::string text;
    for (; !sentence.empty(); sentence.remove_prefix(util::FirstBytes(sentence).size()))
    {
        const std::uint32_t code = util::FirstCharacter(sentence).m_code;
        const std::uint16_t plain = util::kNormalMap[code];
        const auto sign = std::ranges::find(kSpokenSigns, code, &Sign::code);
        if (plain < 0x80 && (util::IsAsciiDigit(static_cast<char>(plain)) || util::IsAsciiLetter(static_cast<char>(plain))))
            text += static_cast<char>(plain);
        else if (code >= 0xC0 && code < 0x250 && code != U'×' && code != U'÷')
            frontend::AppendLatin(text, code, frontend::LEXER_plain);
        else if (const std::uint16_t simplified = util::kSimplifiedMap[code])
            util::AppendCharacter(text, simplified);
        else if (code >= 0x80 && sign != std::end(kSpokenSigns))
            text += sign->text;
        else
            text += util::FirstBytes(sentence);
    }
    return text;
}

// ---- What stands around a number ----

constexpr std::size_t kCharacter = 3;  // bytes of a Chinese character

// What is counted with 两, but not 二月, 二号, 二楼, 二级.
constexpr std::string_view kMeasures =
    "个位名只条张次年天周家辆本件块座倍口间种台部场届岁套份匹棵颗粒瓶杯碗盒包箱篇首幅支把双对万亿千斤元秒步句款枚架艘栋批类项桌页顿趟回声根片朵滴米吨亩顷点";
constexpr std::string_view kOtherMeasures = "月日号级层楼度折成分角人字厘毫升克里寸尺门课章节期股季代路集行阶段星车档百";
constexpr std::string_view kLongMeasures[] = {"小时", "分钟", "公里", "公斤", "公顷", "平方", "平米"};

bool BeginsWithOneOf(std::string_view text, std::string_view characters)
{
    return text.size() >= kCharacter && characters.find(text.substr(0, kCharacter)) != characters.npos;
}
bool EndsWithOneOf(std::string_view text, std::string_view characters)
{
    return text.size() >= kCharacter && characters.find(text.substr(text.size() - kCharacter)) != characters.npos;
}
std::string_view WithoutBlanks(std::string_view text) { return text.substr(std::min(text.find_first_not_of(' '), text.size())); }

bool BeginsWithMeasure(std::string_view text)
{
    const auto begins = [&](std::string_view word) { return text.starts_with(word); };
    if (std::ranges::any_of(kLongMeasures, begins))
        return true;
    if (text.starts_with("年级"))
        return false;
    return BeginsWithOneOf(text, kMeasures) && !(text.size() > kCharacter && util::IsAsciiDigit(text[kCharacter]));  // not "2点5"
}
bool BeginsWithUnit(std::string_view text)
{
    return BeginsWithMeasure(text) || BeginsWithOneOf(text, kOtherMeasures) || text.starts_with("℃") || text.starts_with("°") ||
           (!text.empty() && util::IsAsciiLetter(text[0]));
}

constexpr std::string_view kSignsOfCodes = "-./:";

// Whether the match is only the end, the beginning or any part of a longer number, a code or a date.
bool HasBegunBefore(const Rewriter& match)
{
    const char before = match.Before().empty() ? ' ' : match.Before().back();
    return util::IsAsciiDigit(before) || util::IsAsciiLetter(before) || kSignsOfCodes.find(before) != kSignsOfCodes.npos;
}
bool GoesOn(const Rewriter& match)
{
    const std::string_view after = match.After();
    return !after.empty() && (util::IsAsciiDigit(after[0]) || (after.size() > 1 && kSignsOfCodes.find(after[0]) != kSignsOfCodes.npos && util::IsAsciiDigit(after[1])));
}
bool IsCutOut(const Rewriter& match) { return HasBegunBefore(match) || GoesOn(match); }

// "以3:2胜", "2-1战胜"
bool IsAboutMatch(const Rewriter& match)
{
    constexpr std::string_view kResults[] = {"战", "击", "胜", "负", "领先", "落后", "险胜", "大胜", "完胜", "力克", "横扫", "淘汰", "逆转", "绝杀"};
    const std::string_view behind = WithoutBlanks(match.After());
    return (EndsWithOneOf(match.Before(), "以") && !BeginsWithUnit(behind)) ||
           std::ranges::any_of(kResults, [&](std::string_view word) { return behind.starts_with(word); });
}

// Up to a point; of long numbers only the beginning.
int ValueOf(std::string_view digits)
{
    int value = 0;
    for (const char digit : digits.substr(0, std::min<std::size_t>(digits.find('.'), 8)))
        value = value * 10 + digit - '0';
    return value;
}
bool IsWithin(std::string_view digits, int least, int most) { return ValueOf(digits) >= least && ValueOf(digits) <= most; }

std::string OneByOne(std::string_view digits, bool isPhone)
{
    std::string text;
    for (const char digit : digits)
        text += isPhone && digit == '1' ? "幺" : eastasian::ChineseNumber(digit - '0', false);
    return text;
}

// ---- The rules ----

void ReadDate(Rewriter& match)  // "2024-03-15"
{
    match.Require(!IsCutOut(match) && match.Group(1).size() == 4 && IsWithin(match.Group(1), 1000, 2999) && IsWithin(match.Group(3), 1, 12) &&
                  IsWithin(match.Group(5), 1, 31));
    match.doReplace("年", 2);
    match.doReplace("月", 4);
    match.doPushBack("日", 5);
}

void ReadDay(Rewriter& match)  // "12/25前", but "1/2" is a half
{
    constexpr std::string_view kTerms[] = {"前", "之前", "起", "止", "截止"};
    const auto follows = [&](std::string_view word) { return match.After().starts_with(word); };
    match.Require(!IsCutOut(match) && (match.Before().ends_with("于") || std::ranges::any_of(kTerms, follows)) && IsWithin(match.Group(1), 1, 12) &&
                  IsWithin(match.Group(3), 1, 31));
    match.doReplace("月", 2);
    match.doPushBack("日", 3);
}

void Compare(Rewriter& match) { match.doReplace(match.Group(1) == "<" ? "小于" : "大于", 1); }  // "x>5"

void ReadYears(Rewriter& match)  // "2013-2014年"
{
    match.Require(!IsCutOut(match) && match.Group(1).size() == 4 && match.Group(4).size() == 4 && match.After().starts_with("年"));
    match.doReplace("年至", 2);
}

void ReadAge(Rewriter& match)  // "5000年前", but "2000年前后" is a year
{
    const std::string_view after = match.After();
    const bool isSpan = (after.starts_with("前") && !after.starts_with("前后")) || after.starts_with("历史") || after.starts_with("的历史");
    match.Require(!IsCutOut(match) && (isSpan || match.Group(1) >= "3"));
    match.doConvert([](int years) { return eastasian::ChineseNumber(years, true); }, 1);
}

void ReadFrost(Rewriter& match)  // "-5℃"
{
    match.Require(!IsCutOut(match) && !EndsWithOneOf(match.Before(), "℃度") && !match.Before().ends_with("°"));
    match.doReplace("零下", 1);
}

void ReadShares(Rewriter& match)  // "5-10%"
{
    match.Require(!IsCutOut(match));
    match.doReplace("%至", 2);
}

void ReadTimes(Rewriter& match) { match.doReplace("至", 1); }  // "9:00~11:30"

void ReadRange(Rewriter& match)  // "10-15岁", but not "010-1234" or "12-3号"; "2-1战胜"
{
    constexpr std::size_t kLongest = 5;
    const std::string_view first = match.Group(1), before = match.Before(), behind = WithoutBlanks(match.After());
    const bool isHyphen = match.Group(4) == "-";
    match.Require(!IsCutOut(match));
    if (isHyphen && IsAboutMatch(match))
        return match.doReplace("比", 3);
    const bool isAmount = BeginsWithUnit(behind) || EndsWithOneOf(before, "￥") || before.ends_with('$');
    match.Require(!isHyphen || (isAmount && !first.starts_with('0') && first.size() <= kLongest && ValueOf(first) <= ValueOf(match.Group(5))));
    if (first == "2" && BeginsWithMeasure(behind))
        match.doReplace("两", 1);
    match.doReplace("至", 3);
}

void ReadScore(Rewriter& match)  // "3:2", but not "12:30"
{
    constexpr int kHours = 24, kMinutes = 59;
    match.Require(!IsCutOut(match) && (match.Group(3).size() == 1 || ValueOf(match.Group(1)) > kHours || ValueOf(match.Group(3)) > kMinutes ||
                                       IsAboutMatch(match) || match.Before().ends_with("比分") || match.Before().ends_with("比分是") ||
                                       match.Before().ends_with("比例")));
    match.doReplace("比", 2);
}

// "￥100", "$5.5万", "HK$20元"
void ReadMoney(Rewriter& match)
{
    struct Currency { std::string_view sign, name; };
    constexpr Currency kCurrencies[] = {{"HK$", "港元"}, {"NT$", "新台币"}, {"US$", "美元"}, {"$", "美元"}, {"￥", "元"}, {"£", "英镑"}, {"€", "欧元"}};
    const auto currency = std::ranges::find(kCurrencies, match.Group(1), &Currency::sign);
    match.Require(currency != std::end(kCurrencies));
    match.doRemove(1);
    if (!match.After().starts_with("元"))
        match.doPushBack(currency->name, 2);
}

void ReadTwo(Rewriter& match)  // "2个", but not "第2个", "12个", "1-2个"
{
    match.Require(!IsCutOut(match) && !EndsWithOneOf(match.Before(), "第") && !match.Before().ends_with("第 ") &&
                  BeginsWithMeasure(WithoutBlanks(match.After())));
    match.doReplace("两", 0);
}

void ReadRate(Rewriter& match)  // "5元/斤", "100公里/小时", but not "2024年/上半年"
{
    constexpr std::size_t kLongestUnit = 3;  // characters
    std::string_view before = match.Before();
    match.Require(!match.After().empty() && util::FirstCharacter(match.After()).m_code >= 0x4E00 && !EndsWithOneOf(before, "年月日号"));
    std::size_t unit = 0;
    while (unit < kLongestUnit && before.size() >= kCharacter && util::IsInsideCharacter(before.back()))
    {
        before.remove_suffix(kCharacter);
        ++unit;
    }
    match.Require(unit > 0 && !before.empty() && util::IsAsciiDigit(before.back()));
    match.doReplace("每", 0);
}

void SpellPhone(Rewriter& match)  // "拨打110", "电话62345678", but not "打100分"
{
    constexpr std::size_t kNumber = 4;  // the group
    match.Require(!GoesOn(match) && match.Group(kNumber).size() >= 3 && !BeginsWithUnit(match.After()));
    match.doReplace(OneByOne(match.Group(kNumber), true), kNumber);
}

void SpellMobile(Rewriter& match)  // "13912345678", "139 1234 5678"
{
    std::string digits(match.Group(0));
    std::erase_if(digits, [](char c) { return !util::IsAsciiDigit(c); });
    match.Require(!IsCutOut(match) && !match.Before().ends_with("_#]"));
    match.doReplace(OneByOne(digits, true), 0);
}

void SpellRoom(Rewriter& match)  // "1203室", "302路", "1201次列车"
{
    match.Require(!HasBegunBefore(match) && match.Group(1).size() >= 3 && match.Group(1).size() <= 4);
    match.doReplace(OneByOne(match.Group(1), false), 1);
}

void SpellNumber(Rewriter& match)  // "AB-1234", but not "F-16"
{
    match.Require(!GoesOn(match));
    match.doReplace(OneByOne(match.Group(1), false), 1);
}

// "IT", of which the dictionary has only "it", and "B2C"
void SpellAbbreviation(Rewriter& match)
{
    const std::string_view before = match.Before(), after = match.After();
    match.Require((before.empty() || !util::IsAsciiLetter(before.back())) && (after.empty() || !util::IsAsciiLetter(after[0])));
    match.doReplace(match.Group(0) == "IT" ? "I T" : std::string(match.Group(0).substr(0, 1)).append(" two ").append(match.Group(0).substr(2)), 0);
}

void DropLastSlash(Rewriter& match)  // of a web address
{
    match.Require(match.After().empty() || match.After()[0] == ' ' || util::FirstCharacter(match.After()).m_code >= 0x80);
    match.doRemove(2);
}

// "90m²", "80km/h", "500ml"; others are known to the steps behind.
void ReadUnit(Rewriter& match)
{
    struct Unit { std::string_view sign, name; };
    constexpr Unit kLengths[] = {{"m", "米"}, {"km", "公里"}, {"cm", "厘米"}, {"mm", "毫米"}};
    constexpr Unit kOthers[] = {{"ml", "毫升"}, {"mL", "毫升"}, {"ML", "毫升"}, {"L", "升"}, {"V", "伏"}, {"mAh", "毫安时"}, {"kW", "千瓦"},
                                {"kWh", "千瓦时"}, {"MHz", "兆赫"}, {"GHz", "吉赫"}, {"dB", "分贝"}, {"ha", "公顷"}, {"kcal", "千卡"}};
    const std::string_view sign = match.Group(1), more = match.Group(2);
    const auto length = std::ranges::find(kLengths, sign, &Unit::sign);
    if (!more.empty() && length != std::end(kLengths))
    {
        match.doReplace(more == "²" ? "平方" : more == "³" ? "立方" : "", 1);
        match.doPushBack(length->name, 1);
        match.doReplace(more == "/h" ? "每小时" : "", 2);
    }
    else if (const auto other = std::ranges::find(kOthers, sign, &Unit::sign); other != std::end(kOthers))
        match.doReplace(other->name, 1);
}

}

std::string SettleNumbers(std::string sentence)
{
    // In this order: later ones see what earlier ones wrote.
    static const std::array kRules = {
        Rule{regex("\\d\\s*([A-Za-z]+)(²|³|/h)?"), ReadUnit},
        Rule{regex("(://|www\\.)[!-~]+(/)"), DropLastSlash},
        Rule{regex("IT|[BCOP]2[BCOP]"), SpellAbbreviation},
        Rule{regex("(打|拨|播|呼|叫|转|电话|热线|专线|短信|邮编|QQ)(打|通|给|到)?(是|为|：|:|\\s)*(\\d+)"), SpellPhone},
        Rule{regex("1[3-9]\\d( |-)?\\d\\d\\d\\d( |-)?\\d\\d\\d\\d"), SpellMobile},
        Rule{regex("(\\d+)(室|房|路公交|路车|次列车|次高铁|次动车|次航班)"), SpellRoom},
        Rule{regex("[A-Za-z]-(\\d\\d\\d+)"), SpellNumber},
        Rule{regex("(\\d+)(-)(\\d+)(-)(\\d+)"), ReadDate},
        Rule{regex("(\\d+)(/)(\\d+)"), ReadDay},
        Rule{regex("(<|>)\\s*\\d"), Compare},
        Rule{regex("(\\d+)(\\s*(-|~|–|—)\\s*)(\\d+)"), ReadYears},
        Rule{regex("(\\d000)年"), ReadAge},
        Rule{regex("(-)\\d+(\\.\\d+)?\\s*(℃|°|度|摄氏度)"), ReadFrost},
        Rule{regex("(-)\\d+(\\.\\d+)?\\s*(~|–|—|至|到)\\s*(零下)?\\d+(\\.\\d+)?\\s*(℃|°|度|摄氏度)"), ReadFrost},
        Rule{regex("\\d+(\\.\\d+)?(%?\\s*(-|~|–|—)\\s*)\\d+(\\.\\d+)?%"), ReadShares},
        Rule{regex("\\d\\d?:\\d\\d(\\s*(-|~|–|—)\\s*)\\d\\d?:\\d\\d"), ReadTimes},
        Rule{regex("(\\d+(\\.\\d+)?)(\\s*(-|~|–|—)\\s*)(\\d+(\\.\\d+)?)"), ReadRange},
        Rule{regex("(\\d+)(:|：)(\\d+)"), ReadScore},
        Rule{regex("(HK$|NT$|US$|$|￥|£|€)(\\d+(\\.\\d+)?(至\\d+(\\.\\d+)?)?(千|百|万)?(万|亿)?)"), ReadMoney},
        Rule{regex("2"), ReadTwo},
        Rule{regex("/"), ReadRate},
    };
    return frontend::tn::Rewrite(eastasian::PrepareNumbers(PlainForms(sentence)), kRules);
}

}
