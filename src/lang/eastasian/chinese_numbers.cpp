#include "lang/eastasian/chinese_numbers.h"

#include "frontend/text/rewrite_rules.h"
#include "lang/eastasian/chinese_dashes.h"
#include "lang/eastasian/chinese_rules.h"
#include "lang/eastasian/chinese_text.h"
#include "util/ascii.h"
#include "util/characters.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace qlv::eastasian {

using namespace frontend::tn;

namespace {

// ---- What stands around a number ----

bool BeginsWithDigit(std::string_view text) { return !text.empty() && util::IsAsciiDigit(text.front()); }
bool EndsWithDigit(std::string_view text) { return !text.empty() && util::IsAsciiDigit(text.back()); }

// Whether the match is only a part of a longer number, a code or a date.
bool IsCutOut(const Rewriter& match)
{
    constexpr std::string_view kSigns = "-./:";
    const std::string_view before = match.Before(), after = match.After();
    const bool hasBegun = !before.empty() && (util::IsAsciiLetter(before.back()) || EndsWithDigit(before) || kSigns.find(before.back()) != kSigns.npos);
    return hasBegun || BeginsWithDigit(after) || (after.size() > 1 && kSigns.find(after[0]) != kSigns.npos && util::IsAsciiDigit(after[1]));
}

// One of the words, which have a bar between, in simplified or traditional characters.
std::string OneOf(std::string_view words)
{
    return "(" + std::string(words) + "|" + util::TraditionalText(words) + ")";
}

int ValueOf(std::string_view digits)  // of long numbers only the beginning
{
    int value = 0;
    for (const char digit : digits.substr(0, 8))
        value = value * 10 + digit - '0';
    return value;
}

std::string OneByOne(std::string_view digits)  // with a pause for each blank
{
    std::string text;
    for (const char c : digits)
        text += util::IsAsciiDigit(c) ? ChineseNumber(c - '0', false) : ",";
    return text;
}

// ---- The rules ----

// Tokens have the same comma for all kinds.
void PartNumbers(Rewriter& match)
{
    match.Require(EndsWithDigit(match.Before()) && BeginsWithDigit(match.After()));
    match.doPushBack(" ", 0);
}

void ReadMinus(Rewriter& match)  // "f(x)−x" keeps it; elsewhere it is as good as a hyphen
{
    const std::string_view before = match.Before(), after = match.After();
    const auto isOperand = [](char c) { return util::IsAsciiLetter(c) || c == '(' || c == ')'; };
    const bool isBetweenOperands = !before.empty() && !after.empty() && (isOperand(before.back()) || isOperand(after.front())) &&
                                   (isOperand(before.back()) || util::IsAsciiDigit(before.back())) && (isOperand(after.front()) || util::IsAsciiDigit(after.front()));
    match.doReplace(isBetweenOperands ? "−" : "-", 0);
}

void JoinThousands(Rewriter& match)
{
    const std::string_view before = match.Before();
    match.Require(match.Group(1).size() <= 3 && !before.ends_with(',') && !before.ends_with('.') && !BeginsWithDigit(match.After()));
    std::string digits(match.Group(0));
    std::erase(digits, ',');
    match.doReplace(digits, 0);
}

void JoinLooseThousands(Rewriter& match)  // "共12，500元", "1 234 567", but "50，100、200"
{
    constexpr std::string_view kAmount = "共计計达達约約为為近超逾过過至到价價额額费費金得资資款入值总總数數余餘有了￥";
    constexpr std::string_view kCounted = "元人名吨噸辆輛户戶个個万萬亿億股件册冊次美港欧歐英平公千米";
    const std::string_view first = match.Group(1), before = match.Before();
    std::string_view after = match.After();
    std::string digits(match.Group(0));
    std::erase_if(digits, [](char c) { return !util::IsAsciiDigit(c); });
    const bool isLong = digits.size() > first.size() + 3;
    const bool goesOn = BeginsWithDigit(after) || (after.size() > 1 && after.front() == ' ' && util::IsAsciiDigit(after[1]));
    after.remove_prefix(std::min(after.find_first_not_of(' '), after.size()));
    const std::size_t last = before.find_last_not_of(' ');
    const bool isBehindOther = last != before.npos && (util::IsAsciiLetter(before[last]) || util::IsAsciiDigit(before[last]) || before[last] == '.' || before[last] == '-');
    const bool isAmount = IsAmong(CharacterAt(after, 0), kCounted) && (match.Group(2).front() == ' ' || IsAmong(LastCharacter(before), kAmount));
    match.Require(first.size() <= 3 && first[0] != '0' && !goesOn && !isBehindOther && (isLong || isAmount));
    match.doReplace(digits, 0);
}

void JoinCharacters(Rewriter& match)  // "2008 年 5 月", but "苹果 2、梨" keeps its blank
{
    match.Require(BeginsWithChinese(match.After()));
    match.doRemove(3);
    match.Require(EndsWithChinese(match.Before()));
    match.doRemove(1);
}

void SpellCode(Rewriter& match)  // "验证码是839201", "卡号6222 0200 1234"
{
    constexpr std::size_t kCode = 4;                      // the group
    constexpr std::ptrdiff_t kShortest = 4, kPhone = 11;  // telephone numbers are read in another way
    const std::string_view code = match.Group(kCode);
    const std::ptrdiff_t digits = std::ranges::count_if(code, util::IsAsciiDigit);
    const std::string_view after = match.After();
    const bool goesOn = after.size() > 1 && after[0] == '-' && util::IsAsciiDigit(after[1]);
    match.Require(digits >= kShortest && digits != kPhone && !goesOn);
    match.doReplace(OneByOne(code), kCode);
}

void MarkPhone(Rewriter& match)  // "电话是62345678", "拨打110或120"
{
    constexpr std::size_t kNumber = 4, kSecond = 7;  // the groups
    match.Require(match.Group(kNumber).size() >= 3);
    match.doReplace("☎" + std::string(match.Group(kNumber)), kNumber);
    if (!match.Group(kSecond).empty())
        match.doReplace("☎" + std::string(match.Group(kSecond)), kSecond);
}

void ReadScore(Rewriter& match)  // "21:17击败": not a time
{
    match.Require(!match.Group(1).empty() || !match.Group(5).empty());
    match.doReplace("比", 4);
}

// "25-20": no range goes down, but houses, rooms, hours and months have such numbers.
bool IsScore(std::string_view text, std::string_view before, std::string_view after)
{
    constexpr std::string_view kNumbered = "图圖表第题題路街巷弄段", kCounted = "号號室楼樓栋棟座单單班组組章节節题題页頁月日点點时時度年级級层層区區期";
    const std::size_t sign = text.find_first_not_of("0123456789"), second = text.find_last_not_of("0123456789") + 1;
    return ValueOf(text.substr(0, sign)) > ValueOf(text.substr(second)) && text[second] != '0' &&
           !IsAmong(LastCharacter(before), kNumbered) && !IsAmong(CharacterAt(after, 0), kCounted) && !after.starts_with('=');
}

void ReadScores(Rewriter& match)  // "6-4、3-6、6-3", or before "战胜对手"
{
    constexpr std::size_t kNear = 60;  // bytes
    const std::string_view after = match.After();
    std::string text(match.Group(0));
    bool areScores = std::ranges::any_of(std::array{"胜", "勝", "击败", "擊敗", "负", "負", "比分", "淘汰", "横扫", "橫掃", "逆转", "逆轉"},
                                         [&](const char* word) { return after.substr(0, kNear).find(word) != after.npos; });
    for (std::string_view rest = text; !rest.empty();)
    {
        const std::size_t size = std::min(rest.find("、"), std::min(rest.find("和"), std::min(rest.find("，"), rest.find(','))));
        areScores = areScores || IsScore(rest.substr(0, size), match.Before(), after);
        rest.remove_prefix(std::min(rest.size(), size));
        rest.remove_prefix(std::min(rest.size(), rest.find_first_of("0123456789")));
    }
    match.Require(areScores && !IsCutOut(match));
    for (const std::string_view sign : {"–", "-"})
        for (std::size_t at = 0; (at = text.find(sign, at)) != text.npos;)
            text.replace(at, sign.size(), "比");
    match.doReplace(text, 0);
}

void ReadFallingScore(Rewriter& match)  // "以21-18取胜"
{
    match.Require(!IsCutOut(match) && IsScore(match.Group(0), match.Before(), match.After()));
    match.doReplace("比", 2);
}

// "12/25", which is no fraction, or "1/5" beside another date.
bool IsDate(std::string_view month, std::string_view day)
{
    return ValueOf(month) >= 1 && ValueOf(month) <= 12 && ValueOf(day) >= 1 && ValueOf(day) <= 31;
}
bool IsFraction(std::string_view above, std::string_view below) { return ValueOf(above) < ValueOf(below) && ValueOf(below) <= 10; }

constexpr const char* kDate = "(\\d+)(/)(\\d+)";
constexpr const char* kDatePair = "(\\d+)(/)(\\d+)(\\s*(-|~|～|–|—|至|到)\\s*)(\\d+)(/)(\\d+)";

std::string_view DayBehind(const Rewriter& match)
{
    const std::string_view after = match.After();
    return after.starts_with("日") || after.starts_with("号") || after.starts_with("號") ? "" : "日";
}

void ReadDay(Rewriter& match)
{
    match.Require(!IsCutOut(match) && IsDate(match.Group(1), match.Group(3)) && !IsFraction(match.Group(1), match.Group(3)) &&
                  !match.After().starts_with("的"));
    match.doReplace("月", 2);
    match.doPushBack(DayBehind(match), 3);
}
void ReadDays(Rewriter& match)  // "12/24-12/26"
{
    match.Require(!IsCutOut(match) && IsDate(match.Group(1), match.Group(3)) && IsDate(match.Group(6), match.Group(8)) &&
                  !(IsFraction(match.Group(1), match.Group(3)) && IsFraction(match.Group(6), match.Group(8))));
    match.doReplace("月", 2);
    match.doPushBack("日", 3);
    match.doReplace("至", 4);
    match.doReplace("月", 7);
    match.doPushBack(DayBehind(match), 8);
}

// Where days come first: "5/1去，9/1返". What can only be "12/25" is left for the rules above.
void ReadDayFirst(Rewriter& match)
{
    constexpr std::string_view kEvents[] = {"事件", "恐襲", "遊行", "大地震"};  // 9/11事件: their names have the month first everywhere
    match.Require(std::ranges::none_of(kEvents, [&](std::string_view event) { return match.After().starts_with(event); }));
    match.Require(match.Group(0) != "24/7");  // round the clock
    match.Require(!IsCutOut(match) && IsDate(match.Group(3), match.Group(1)) && !IsFraction(match.Group(1), match.Group(3)) &&
                  !match.After().starts_with("的") && !match.After().starts_with("嘅"));
    match.doReplace(std::string(match.Group(3)) + "月" + std::string(match.Group(1)) + std::string(DayBehind(match)), 0);
}
void ReadDaysFirst(Rewriter& match)
{
    match.Require(!IsCutOut(match) && IsDate(match.Group(3), match.Group(1)) && IsDate(match.Group(8), match.Group(6)) &&
                  !(IsFraction(match.Group(1), match.Group(3)) && IsFraction(match.Group(6), match.Group(8))));
    match.doReplace(std::string(match.Group(3)) + "月" + std::string(match.Group(1)) + "日至" + std::string(match.Group(8)) + "月" +
                        std::string(match.Group(6)) + std::string(DayBehind(match)), 0);
}

void SpellRoom(Rewriter& match)  // "2单元1203", but not "一座1000米高的山"
{
    const std::string_view after = match.After();
    match.Require(match.Group(2).size() <= 4 && (!BeginsWithChinese(after) || after.starts_with("室") || after.starts_with("房")));
    match.doReplace(OneByOne(match.Group(2)), 2);
}

void SpellYear(Rewriter& match)  // "鲁迅（1881）", "《1984》"
{
    match.doReplace(OneByOne(match.Group(2)), 2);
}

// "10℃-20℃", "5月1日-7日": no minus, as a number stands shortly before.
void ReadRange(Rewriter& match)
{
    constexpr int kLongestUnit = 3;  // characters
    constexpr std::string_view kDates = "年月日号號点點时時分";
    const std::string_view before = match.Before();
    std::size_t at = before.size();
    int characters = 0;
    for (; at > 0 && !util::IsAsciiDigit(before[at - 1]) && characters <= kLongestUnit; ++characters)
    {
        do
            --at;
        while (at > 0 && util::IsInsideCharacter(before[at]));
        const std::uint32_t code = util::FirstCharacter(before.substr(at)).m_code;
        match.Require(IsChinese(code) || code == U'℃' || code == U'°' || code == 'C' || code == '%');
    }
    match.Require(at > 0 && characters > 0 && characters <= kLongestUnit);
    match.doReplace(IsAmong(LastCharacter(before), kDates) ? "至" : "到", 1);
}

void ReadDottedDays(Rewriter& match)  // "10.1-10.7期间"
{
    match.Require(!IsCutOut(match) && IsDate(match.Group(1), match.Group(3)) && IsDate(match.Group(6), match.Group(8)));
    for (const std::size_t month : {2, 7})
    {
        match.doReplace("月", month);
        match.doPushBack("日", month + 1);
    }
    match.doReplace("至", 4);
}

// "他在《中国日报》上看到": no pause inside a phrase.
void OpenTitle(Rewriter& match)
{
    match.Require(EndsWithChinese(match.Before()));
    match.doReplace(" ", 0);
}
void CloseTitle(Rewriter& match)
{
    constexpr std::string_view kLeaning = "上中里裡裏内內的一等和与與及之这這第";
    match.Require(IsAmong(CharacterAt(match.After(), 0), kLeaning));
    match.doReplace(" ", 0);
}

// "后缀-an": no minus
void DropHyphen(Rewriter& match)
{
    const std::string_view before = match.Before();
    match.Require(before.empty() || (!EndsWithDigit(before) && !util::IsAsciiLetter(before.back()) && before.back() != ')' && before.back() != '-'));
    match.doRemove(1);
}

}

std::string PrepareNumbers(std::string sentence, const frontend::CLexicon& tables, DateOrder order)
{
    static const std::array kDays = {
        Rule{regex(kDatePair), ReadDaysFirst},
        Rule{regex(kDate), ReadDayFirst},
    };
    if (order == DateOrder::DayFirst)
        sentence = frontend::tn::Rewrite(std::move(sentence), kDays);

    // In this order: later ones see what earlier ones wrote.
    static const std::array kRules = {
        Rule{regex("\\d\\d?(-|–)\\d\\d?((、|和|，|,)\\d\\d?(-|–)\\d\\d?)+"), ReadScores},
        Rule{regex("(\\d\\d?\\d?)(-|–)\\d\\d?\\d?"), ReadFallingScore},
        Rule{regex("(\\d+)(，\\d\\d\\d)+"), JoinLooseThousands},
        Rule{regex("(\\d+)( \\d\\d\\d)+"), JoinLooseThousands},
        Rule{regex("，|、"), PartNumbers},
        Rule{regex("－|−"), ReadMinus},
        Rule{regex("(\\d+)(,\\d\\d\\d)+"), JoinThousands},
        Rule{regex("(\\s*)(\\d+)(\\s+)"), JoinCharacters},
        Rule{regex(OneOf("歼|轰|运|东风|巨浪|长征|神舟|天宫|嫦娥") + "(-)\\d"), [](Rewriter& match) { match.doRemove(2); }},  // no minus
        Rule{regex(OneOf("证码|验码|态码|件码|取码|请码|密码|号码|活码|换码|货码|代码|编码|尾号|卡号|单号|账号|帐号|编号|证号|学号|工号|邮编|"
                         "末三码|末四码|末五码|末六码|后三码|后四码|后五码|后六码") +
                   "(码|碼)?(是|为|為|係|：|:|\\s)*(\\d+( \\d+)*)"), SpellCode},
        Rule{regex(OneOf("电话|热线|专线|手机|传真|分机|致电|拨打|拨|呼叫|QQ|微信") + "(号码|号|號碼|號)?(是|为|為|係|：|:|\\s)*(\\d+)((或|和|或者|、)(\\d\\d\\d+))?"), MarkPhone},
        Rule{regex("(比分(是|为|為|定格在|锁定为)?|比例(是|为|為)?)?\\d+(:|：|-)\\d+\\s*" + OneOf("战胜|战平|击败|击溃|胜|负于|不敌|领先|落后|险胜|大胜|完胜|力克|横扫|淘汰|逆转|绝杀|获胜|取胜|告负|的比") + "?"), ReadScore},
        Rule{regex(kDatePair), ReadDays},
        Rule{regex(kDate), ReadDay},
        Rule{regex(OneOf("单元|座|栋|幢") + "(\\d\\d\\d+)"), SpellRoom},
        Rule{regex("(\\(|（|《)(1\\d\\d\\d|20\\d\\d)(\\)|）|》)"), SpellYear},
        Rule{regex("(\\d\\d?)(\\.)(\\d\\d?)(\\s*(-|~|～|–|—|至|到)\\s*)(\\d\\d?)(\\.)(\\d\\d?)" + OneOf("期间|假期|放假|活动|特价|促销|限时|开")), ReadDottedDays},
        Rule{regex("(\\s*(-|~|～|–|—)\\s*)\\d"), ReadRange},
        Rule{regex("(”|」|』|》)(“|「|『|《)"), [](Rewriter& match) { match.doPushBack("、", 1); }},  // 《呐喊》《彷徨》
        Rule{regex("《"), OpenTitle},
        Rule{regex("》"), CloseTitle},
        Rule{regex("(-)[a-zA-Z]"), DropHyphen},
        Rule{regex("--+"), [](Rewriter& match) { match.doReplace("，", 0); }},
    };
    return PauseAtDashes(frontend::tn::Rewrite(std::move(sentence), kRules), tables);
}

// 乾隆 is written so on the mainland, too; only what is dry has 干 there.
static std::string SimplifyAroundNames(std::string_view text)
{
    constexpr std::string_view kName = "乾";
    constexpr std::string_view kBeforeDry = "餅饼乾曬晒烘晾風风吹擦豆肉筍笋萄果魚鱼蝦虾糕口未外擰拧榨烤喝抹焙瀝沥陰阴焦菜瓜薯枯快", kBehindDry = "乾二淨净燥枯洗旱裂癟瘪脆糧粮貨货電电草果杯冰咳癬癣涸瘦嘔呕癢痒眼濕湿柴酪掉透了兒儿女季巴性爸媽妈著着急菜飯饭餾馏瞪薪";

    std::string simplified;
    for (std::size_t at = text.find(kName); at != text.npos; at = text.find(kName))
    {
        const std::string_view before = text.substr(0, at), behind = text.substr(at + kName.size());
        const bool isDry = IsAmong(LastCharacter(before), kBeforeDry) || IsAmong(CharacterAt(behind, 0), kBehindDry);
        simplified += util::SimplifiedText(before);
        simplified += isDry ? "干" : kName;
        text = behind;
    }
    return simplified + util::SimplifiedText(text);
}

std::string MainlandText(std::string_view text)
{
    // Around 著 where it is 著 on the mainland, too.
    static constexpr std::string_view kBefore = "显名原巨专编论土卓昭遗译所合拙新旧较", kBehind = "名作称述录书者有《";
    static const std::array kRules = {
        Rule{regex("著"), [](Rewriter& match) {
            const std::string_view before = LastCharacter(match.Before());
            match.Require(!before.empty() && !IsAmong(before, kBefore) && !IsAmong(CharacterAt(match.After(), 0), kBehind));
            match.doReplace("着", 0);
        }},
        Rule{regex("(神|地)?(祇|祗)"), [](Rewriter& match) { match.doReplace(match.Group(1).empty() ? "只" : "祇", 2); }},  // 神祇 are gods
        Rule{regex("甚么"), [](Rewriter& match) { match.doReplace("什么", 0); }},
        Rule{regex("(沈)(重|默|没|思|迷|积|淀|溺|稳|睡|船|浸|痛|静|闷|入)"), [](Rewriter& match) { match.doReplace("沉", 1); }},
        Rule{regex("瞭"), [](Rewriter& match) {
            match.Require(!match.After().starts_with("望"));  // from a tower
            match.doReplace("了", 0);
        }},
        Rule{regex("(…|⋯)+"), [](Rewriter& match) { match.doReplace("，", 0); }},
        Rule{regex("丶"), [](Rewriter& match) { match.doReplace("、", 0); }},  // a stroke that looks so
    };
    return frontend::tn::Rewrite(SimplifyAroundNames(text), kRules);
}

}
