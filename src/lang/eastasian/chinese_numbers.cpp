#include "lang/eastasian/chinese_numbers.h"

#include "frontend/text/rewrite_rules.h"
#include "lang/eastasian/chinese_dashes.h"
#include "lang/eastasian/chinese_gaps.h"
#include "lang/eastasian/chinese_tables.h"
#include "lang/eastasian/chinese_text.h"
#include "util/ascii.h"
#include "util/characters.h"

#include <algorithm>
#include <array>
#include <string_view>
#include <utility>

namespace qlv::eastasian {

using namespace frontend::tn;

namespace {

// ---- What stands around a number ----

// Whether the match is only a part of a longer number, a code or a date.
bool IsCutOut(const Rewriter& match)
{
    constexpr std::string_view kSigns = "-./:";
    const auto isSign = [kSigns](char c) { return kSigns.find(c) != kSigns.npos; };
    std::string_view before = match.Before();
    const std::string_view after = match.After();
    if (!before.empty() && isSign(before.back()))
        before.remove_suffix(1);
    return EndsWithDigit(before) || (!before.empty() && util::IsAsciiLetter(before.back())) || BeginsWithDigit(after) ||
           (after.size() > 1 && isSign(after[0]) && util::IsAsciiDigit(after[1]));
}

constexpr std::string_view kDates = "年月日号號点點时時分";  // behind the number of a day or an hour

constexpr std::size_t kLongestWord = 4 * kCharacter;

std::string_view LastLatinWord(std::string_view text)  // attached to the number: hello2024
{
    return text.substr(text.size() - static_cast<std::size_t>(std::find_if_not(text.rbegin(), text.rend(), util::IsAsciiLetter) - text.rbegin()));
}

bool BeginsWithOneOf(const Rewriter& match, ChineseTable table, std::string_view text)
{
    for (std::size_t size = kCharacter; size <= std::min(text.size(), kLongestWord); size += kCharacter)
        if (match.Tables().Find(table, std::string(text.substr(0, size))))
            return true;
    return false;
}

// The longest word decides: those with "no" behind them are exceptions, as 起码 among what ends with 码.
bool EndsWithOneOf(const Rewriter& match, ChineseTable table, std::string_view text)
{
    const auto find = [&](std::string_view word) { return match.Tables().Find(table, std::string(word)); };
    if (const std::string_view word = LastLatinWord(text); !word.empty())  // QQ
        return find(word).has_value();
    for (std::size_t size = std::min(text.size(), kLongestWord) / kCharacter * kCharacter; size > 0; size -= kCharacter)
        if (const auto found = find(text.substr(text.size() - size)))
            return *found != "no";
    return false;
}
bool HasOneOf(const Rewriter& match, ChineseTable table)
{
    for (std::string_view text = match.Sentence(); !text.empty(); text.remove_prefix(util::FirstBytes(text).size()))
        if (BeginsWithChinese(text) && BeginsWithOneOf(match, table, text))
            return true;
    return false;
}

// "3000行", "20%", "5kg"
bool IsCounted(const Rewriter& match)
{
    const std::string_view after = match.After();
    return BeginsWithOneOf(match, kCounted, after) || after.starts_with('%') || (!after.empty() && util::IsAsciiLetter(after[0]));
}

// "后4位", "末三碼": the last digits of a code.
bool EndsWithPlaces(std::string_view text)
{
    constexpr std::string_view kPlaces = "位码碼", kNumbers = "两兩三四五六七八九", kSides = "末后後尾头頭前";
    if (!IsAmong(LastCharacter(text), kPlaces))
        return false;
    text.remove_suffix(kCharacter);
    const bool isNumber = EndsWithDigit(text) || IsAmong(LastCharacter(text), kNumbers);
    text.remove_suffix(EndsWithDigit(text) ? 1 : isNumber ? kCharacter : 0);
    return isNumber && IsAmong(LastCharacter(text), kSides);
}

// What a number belongs to, as in "电话号码是：62345678", "密码hello2024" and "车牌AB 1234".
bool BelongsTo(const Rewriter& match, ChineseTable table, std::string_view text)
{
    constexpr std::string_view kLinks[] = {"号码", "號碼", "号", "號", "是", "为", "為", "係", "在", "：", ":", " ", "（", "(", "）", ")", "#", "*", "或者", "或", "和", "、"};
    while (!text.empty())
    {
        if (EndsWithOneOf(match, table, text) || (table == kCodes && EndsWithPlaces(text)))
            return true;
        const auto link = std::ranges::find_if(kLinks, [&](std::string_view l) { return text.ends_with(l); });
        if (link == std::end(kLinks) && !EndsWithDigit(text))
            return false;
        text.remove_suffix(link == std::end(kLinks) ? 1 : link->size());
    }
    return false;
}
bool BelongsTo(const Rewriter& match, ChineseTable table)
{
    std::string_view text = match.Before();
    if (BelongsTo(match, table, text))
        return true;
    text.remove_suffix(text.ends_with(' ') ? 1 : 0);
    const std::string_view letters = LastLatinWord(text);
    return !letters.empty() && BelongsTo(match, table, text.substr(0, text.size() - letters.size()));
}

int ValueOf(std::string_view digits)  // of long numbers only the beginning
{
    int value = 0;
    for (const char digit : digits.substr(0, 8))
        value = value * 10 + digit - '0';
    return value;
}

// What a number names that it shares with the next one: "612与722线".
bool IsNamedBehind(const Rewriter& match)
{
    constexpr std::string_view kLinks[] = {"与", "與", "和", "同", "、", "或"};
    std::string_view text = match.After();
    while (!BeginsWithOneOf(match, kRooms, text) && !BeginsWithOneOf(match, kLines, text))
    {
        const auto link = std::ranges::find_if(kLinks, [&](std::string_view l) { return text.starts_with(l); });
        if (link == std::end(kLinks) || !BeginsWithDigit(text.substr(link->size())))
            return false;
        text.remove_prefix(link->size());
        text.remove_prefix(std::min(text.find_first_not_of("0123456789"), text.size()));
    }
    return true;
}

std::string OneByOne(std::string_view digits)  // with a pause for each blank
{
    constexpr std::string_view kDigits = "零一二三四五六七八九";
    std::string text;
    for (const char c : digits)
        text += util::IsAsciiDigit(c) ? CharacterAt(kDigits, static_cast<std::size_t>(c - '0') * kCharacter) : ",";
    return text;
}

// "+86 139", each part with the sign that patterns know telephones by.
std::string MarkPhone(std::string_view number)
{
    std::string text;
    for (const char c : number)
        if (util::IsAsciiDigit(c))
            (text += EndsWithDigit(text) ? "" : "☎") += c;
        else
            text += c == '+' ? "加" : c == '#' ? "转" : c == '(' ? "" : "，";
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
    const std::string_view first = match.Group(1), before = match.Before();
    std::string_view after = match.After();
    std::string digits(match.Group(0));
    std::erase_if(digits, [](char c) { return !util::IsAsciiDigit(c); });
    const bool isRow = first.size() == 3 && match.Group(0).find(" 0") == match.Group(0).npos && match.Group(2).front() == ' ';  // "100 200 400米"
    const bool isLong = digits.size() > first.size() + 3 && !isRow;
    const bool goesOn = BeginsWithDigit(after) || (after.size() > 1 && after.front() == ' ' && util::IsAsciiDigit(after[1]));
    after.remove_prefix(std::min(after.find_first_not_of(' '), after.size()));
    const std::size_t last = before.find_last_not_of(' ');
    const bool isBehindOther = last != before.npos && (util::IsAsciiLetter(before[last]) || util::IsAsciiDigit(before[last]) || before[last] == '.' || before[last] == '-');
    const bool isAmount = BeginsWithOneOf(match, kCounted, after) && ((match.Group(2).front() == ' ' && !isRow) || EndsWithOneOf(match, kAmounts, before));
    match.Require(first.size() <= 3 && first[0] != '0' && !goesOn && !isBehindOther && (isLong || isAmount));
    match.doReplace(digits, 0);
}

void DropHyphenOfModel(Rewriter& match)  // "歼-20"
{
    match.Require(EndsWithOneOf(match, kModels, match.Before()));
    match.doRemove(1);
}

void JoinCharacters(Rewriter& match)  // "2008 年 5 月", but "苹果 2、梨" keeps its blank
{
    match.Require(BeginsWithChinese(match.After()));
    match.doRemove(3);
    match.Require(EndsWithChinese(match.Before()));
    match.doRemove(1);
}

void ReadWatts(Rewriter& match)  // "60w的灯泡", but "粉丝3w" are 30,000
{
    match.Require(HasOneOf(match, kWatts));
    match.doReplace("W", 1);
}

// "03 11 17 22 28 31": balls of a lottery, which are numbers
bool IsDraw(std::string_view text)
{
    constexpr std::size_t kPair = 3, kFewest = 6;  // characters with the blank, pairs
    for (std::size_t at = kPair - 1; at < text.size(); at += kPair)
        if (text[at] != ' ')
            return false;
    return text.size() % kPair == kPair - 1 && text.size() >= kFewest * kPair - 1;
}

// "验证码是839201", "拨打110或120", but "代码3000行"
void ReadNamedNumber(Rewriter& match)
{
    constexpr std::ptrdiff_t kShortest = 3, kLongestAmount = 5, kWithArea = 10, kPhone = 11;  // digits
    const std::string_view text = match.Group(0);
    const std::ptrdiff_t digits = std::ranges::count_if(text, util::IsAsciiDigit);
    if (digits < kShortest || IsDraw(text))
        return;
    const bool isTelephone = (!util::IsAsciiDigit(text[0]) && digits >= kWithArea) || BelongsTo(match, kTelephones);
    const bool isMobile = digits == kPhone && text[0] == '1';
    const bool isCode = !isMobile && text.find_first_of("(+") == text.npos && (std::ranges::count(text, '-') != 1 || !LastLatinWord(match.Before()).empty()) &&  // 100-200 may be a range, but A2035-1
                        (text.find("**") != text.npos || BelongsTo(match, kCodes) || BelongsTo(match, kRooms) || IsNamedBehind(match));
    const bool isCounted = isTelephone ? IsCounted(match) : BeginsWithOneOf(match, kCounted, match.After());  // 5000mAh, but 1234abc
    match.Require((isTelephone || isCode) && (digits > kLongestAmount || !isCounted));
    match.doReplace(isTelephone ? MarkPhone(text) : OneByOne(text), 0);
}

// "火箭90-85湖人"
bool IsBehindTeam(const Rewriter& match) { return EndsWithOneOf(match, kTeams, match.Before()); }
bool IsBeforeTeam(const Rewriter& match) { return BeginsWithOneOf(match, kTeams, match.After()); }

// "21-15、21-18": of volleyball, badminton and table tennis
bool IsWonGame(std::string_view first, std::string_view second)
{
    return (first == "11" || first == "15" || first == "21" || first == "25") && second.size() <= first.size() && ValueOf(second) + 1 < ValueOf(first);
}

// "满200-30" takes off, 3-1 is a score near words of sport. What else has a hyphen goes from one to the other.
void ReadPair(Rewriter& match)
{
    constexpr std::size_t kLongest = 3;  // digits; years have more
    constexpr std::string_view kNumbered = "图圖表第题題";
    const std::string_view first = match.Group(1), second = match.Group(3), before = match.Before(), after = match.After();
    match.Require(!IsCutOut(match) && !after.starts_with('='));
    if (ValueOf(first) > ValueOf(second) && (IsAmong(LastCharacter(before), "满滿") || HasOneOf(match, kDiscounts)))
        return match.doReplace("−", 2);
    const bool isDate = IsAmong(CharacterAt(after, 0), kDates) && !after.starts_with("日本");
    match.Require(first.size() <= kLongest && second.size() <= kLongest && !isDate && !IsCounted(match) && !IsAmong(LastCharacter(before), kNumbered) &&
                  (IsWonGame(first, second) || HasOneOf(match, kResults) || HasOneOf(match, kSport) || IsBehindTeam(match) || IsBeforeTeam(match)));
    match.doReplace("比", 2);
}

void ReadScore(Rewriter& match)  // "21:17击败": not a time, as 10:00 always is
{
    const bool isBetweenTeams = IsBehindTeam(match) && IsBeforeTeam(match);  // "泰国10:30到" is a time
    match.Require(match.Group(2).front() != '0' && (BeginsWithOneOf(match, kResults, match.After()) || BelongsTo(match, kResults) || isBetweenTeams));
    match.doReplace("比", 1);
}

// "12月25日" for 12/25, and for 25/12 where days come first; empty if it is no day.
std::string DayOf(std::string_view first, std::string_view second, DateOrder order)
{
    const auto isDay = [](std::string_view month, std::string_view day) { return ValueOf(month) >= 1 && ValueOf(month) <= 12 && ValueOf(day) >= 1 && ValueOf(day) <= 31; };
    if (order == DateOrder::DayFirst && isDay(second, first))
        std::swap(first, second);
    return isDay(first, second) ? std::string(first) + "月" + std::string(second) + "日" : "";
}

// Of the last day, as "12/25日" and "12/25号" have it.
std::string WithoutDay(std::string day, std::string_view after)
{
    if (after.starts_with("日") || after.starts_with("号") || after.starts_with("號"))
        day.resize(day.size() - kCharacter);
    return day;
}

bool IsBeside(const Rewriter& match, ChineseTable table) { return BeginsWithOneOf(match, table, match.After()) || BelongsTo(match, table); }
bool IsBesideDay(const Rewriter& match) { return IsBeside(match, kDays) || IsBeside(match, kOccasions); }
bool IsUsualFraction(std::string_view above, std::string_view below) { return ValueOf(above) < ValueOf(below) && ValueOf(below) <= 10; }

void ReadDottedDay(Rewriter& match)  // "生日7.15", but "特价9.9"
{
    const std::string day = DayOf(match.Group(1), match.Group(2), DateOrder::MonthFirst);
    if (day.empty())
        return;
    match.Require(!IsCutOut(match) && !IsCounted(match) && !match.After().starts_with("分") && IsBeside(match, kDays));
    match.doReplace(WithoutDay(day, match.After()), 0);
}

// "12/25举行", "5/20(一)", but "2/3的人", "9/16英寸" and "占总数1/20".
template<DateOrder order>
void ReadDay(Rewriter& match)
{
    const std::string_view first = match.Group(1), second = match.Group(2), weekday = match.Group(3), after = match.After();
    const bool isEvent = BeginsWithOneOf(match, kEvents, after);
    const std::string day = DayOf(first, second, isEvent ? DateOrder::MonthFirst : order);
    const bool endsPhrase = EndsWithChinese(match.Before()) && !BeginsWithChinese(after);
    const bool isUsual = IsUsualFraction(first, second), isShare = BeginsWithOneOf(match, kShares, after);
    const bool isFraction = isUsual || isShare || (first == "1" && endsPhrase);
    if (day.empty())
        return;
    match.Require(!IsCutOut(match) && match.Group(0) != "24/7" &&
                  (!isFraction || !weekday.empty() || isEvent || (!(isUsual && isShare) && IsBesideDay(match))));
    match.doReplace(WithoutDay(day, after) + std::string(weekday), 0);
}

// "12/24-12/26", "5.1-5.7打折", but "视力4.8-5.1".
template<DateOrder order>
void ReadDays(Rewriter& match)
{
    const bool hasPoints = match.Group(2) == ".";
    const DateOrder written = hasPoints ? DateOrder::MonthFirst : order;
    const std::string first = DayOf(match.Group(1), match.Group(3), written), last = DayOf(match.Group(6), match.Group(8), written);
    if (first.empty() || last.empty())
        return;
    const bool rises = ValueOf(match.Group(1)) * ValueOf(match.Group(8)) < ValueOf(match.Group(6)) * ValueOf(match.Group(3));  // 3/4-4/5, but 3/4-3/6 are days
    const bool mayCount = hasPoints || (rises && IsUsualFraction(match.Group(1), match.Group(3)) && IsUsualFraction(match.Group(6), match.Group(8)));
    const bool standsAlone = hasPoints && !EndsWithChinese(match.Before()) && match.Group(3).size() == 2 && match.Group(8).size() == 2;  // 3.15-4.20
    match.Require(match.Group(2) == match.Group(7) && !IsCutOut(match) && !IsCounted(match) && (!mayCount || standsAlone || IsBesideDay(match)));
    match.doReplace(first + "至" + WithoutDay(last, match.After()), 0);
}

void ReadWeekday(Rewriter& match)  // "5月20日(一)"
{
    match.doReplace("星期", 2);
    match.doRemove(4);
}

// "97年金融风暴", but "97年来" and "70年的历史".
void ReadShortYear(Rewriter& match)
{
    const std::string_view before = match.Before(), after = match.After();
    const bool beginsPhrase = before.empty() || before.ends_with("，") || before.ends_with("。") || before.ends_with(',');
    match.Require(beginsPhrase && BeginsWithChinese(after) && !BeginsWithOneOf(match, kPeriods, after));
    match.doReplace(OneByOne(match.Group(1)), 1);
}

void SpellYear(Rewriter& match)  // "鲁迅（1881）", "《1984》"
{
    match.doReplace(OneByOne(match.Group(2)), 2);
}

// "10℃-20℃", "5月1日-7日": no minus, as both numbers count the same.
void ReadRange(Rewriter& match)
{
    constexpr std::size_t kLongestUnit = 3 * kCharacter;
    constexpr std::string_view kDegrees = "度℃";
    const std::string_view before = match.Before(), after = match.After();
    const std::string_view unit = before.substr(before.find_last_of("0123456789") + 1);
    const bool isUnit = EndsWithChinese(unit) || unit.ends_with("℃") || unit.ends_with('%') || (!unit.empty() && util::IsAsciiLetter(unit.back()));
    match.Require(isUnit && unit.size() < before.size() && unit.size() <= kLongestUnit);
    const bool areDates = IsAmong(LastCharacter(unit), kDates) && IsAmong(CharacterAt(after, 0), kDates);
    const bool areCounted = BeginsWithOneOf(match, kCounted, unit) && BeginsWithOneOf(match, kCounted, after) && !IsAmong(CharacterAt(after, 0), kDegrees);
    match.Require(areDates || areCounted || after.starts_with(unit));
    match.doReplace(areDates ? "至" : "到", 1);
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

// What has to do with figures, in this order: later rules see what earlier ones wrote.
static std::string SettleFigures(std::string sentence, const frontend::CLexicon& tables, DateOrder order)
{
    constexpr const char* kDay = "(\\d+)/(\\d+)((\\(|（)(周|週|星期|禮拜|礼拜)?(一|二|三|四|五|六|日)(\\)|）))?";
    constexpr const char* kDayPair = "(\\d+)(/|\\.)(\\d+)(\\s*(-|~|～|–|—|至|到)\\s*)(\\d+)(/|\\.)(\\d+)";
    static const std::array kDaysFirst = {Rule{regex(kDayPair), ReadDays<DateOrder::DayFirst>}, Rule{regex(kDay), ReadDay<DateOrder::DayFirst>}};
    static const std::array kMonthsFirst = {Rule{regex(kDayPair), ReadDays<DateOrder::MonthFirst>}, Rule{regex(kDay), ReadDay<DateOrder::MonthFirst>}};
    static const std::array kRules = {
        Rule{regex("(\\d+)\\.(\\d+)"), ReadDottedDay},
        Rule{regex("\\d(w)"), ReadWatts},
        Rule{regex("([6-9]\\d)年"), ReadShortYear},
        Rule{regex("(\\d+)(，\\d\\d\\d)+"), JoinLooseThousands},
        Rule{regex("(\\d+)( \\d\\d\\d)+"), JoinLooseThousands},
        Rule{regex("，|、"), PartNumbers},
        Rule{regex("(\\d+)(,\\d\\d\\d)+"), JoinThousands},
        Rule{regex("(\\s*)(\\d+)(\\s+)"), JoinCharacters},
        Rule{regex("(-)\\d"), DropHyphenOfModel},
        Rule{regex("((\\+\\d+|\\(\\d\\d\\d?\\d?\\))( |-)?)?\\d+((-| |#|\\*\\*+)\\d+)*"), ReadNamedNumber},
        Rule{regex("(\\d+)(-|–)(\\d+)"), ReadPair},
        Rule{regex("\\d+(:|：)(\\d+)"), ReadScore},
        Rule{regex("(\\(|（|《)(1\\d\\d\\d|20\\d\\d)(\\)|）|》)"), SpellYear},
        Rule{regex("(\\s*(-|~|～|–|—)\\s*)\\d+(\\.\\d+)?"), ReadRange},
    };
    return frontend::tn::Rewrite(frontend::tn::Rewrite(std::move(sentence), order == DateOrder::DayFirst ? kDaysFirst : kMonthsFirst, tables), kRules, tables);
}

std::string PrepareNumbers(std::string sentence, const frontend::CLexicon& tables, DateOrder order)
{
    static const std::array kSigns = {
        Rule{regex("丶"), [](Rewriter& match) { match.doReplace("、", 0); }},  // a stroke that looks so
        Rule{regex("－|−"), ReadMinus},
    };
    static const std::array kOthers = {
        Rule{regex("(日|号|號)(\\(|（)(一|二|三|四|五|六|日)(\\)|）)"), ReadWeekday},
        Rule{regex("(”|」|』|》)(“|「|『|《)"), [](Rewriter& match) { match.doPushBack("、", 1); }},  // 《呐喊》《彷徨》
        Rule{regex("《"), OpenTitle},
        Rule{regex("》"), CloseTitle},
        Rule{regex("(-)[a-zA-Z]"), DropHyphen},
        Rule{regex("--+"), [](Rewriter& match) { match.doReplace("，", 0); }},
    };
    sentence = frontend::tn::Rewrite(PauseAtGaps(sentence, tables), kSigns, tables);
    if (std::ranges::any_of(sentence, util::IsAsciiDigit))
        sentence = SettleFigures(std::move(sentence), tables, order);
    return PauseAtDashes(frontend::tn::Rewrite(std::move(sentence), kOthers, tables), tables);
}

// 乾隆 is written so on the mainland, too; only what is dry has 干 there.
static std::string SimplifyAroundNames(std::string_view text, const frontend::CLexicon& tables)
{
    constexpr std::string_view kName = "乾";

    std::string simplified;
    for (std::size_t at = text.find(kName); at != text.npos; at = text.find(kName))
    {
        const std::string_view before = text.substr(0, at), behind = text.substr(at + kName.size());
        const bool isDry = tables.Find(kBeforeDry, util::SimplifiedText(LastCharacter(before))) || tables.Find(kBehindDry, util::SimplifiedText(CharacterAt(behind, 0)));
        simplified += util::SimplifiedText(before);
        simplified += isDry ? "干" : kName;
        text = behind;
    }
    return simplified + util::SimplifiedText(text);
}

// "鲁迅著", "由鲁迅著": who has written something.
bool IsWriter(const Rewriter& match)
{
    constexpr std::size_t kShortest = 2, kLongest = 3;  // characters
    std::string_view before = match.Before(), name;
    while (EndsWithChinese(before) && LastCharacter(before) != "由" && name.size() <= kLongest * kCharacter)
    {
        name = match.Before().substr(before.size() - kCharacter);
        before.remove_suffix(kCharacter);
    }
    return !BeginsWithChinese(match.After()) && name.size() >= kShortest * kCharacter && name.size() <= kLongest * kCharacter && BeginsWithOneOf(match, kSurnames, name);
}

void WriteParticle(Rewriter& match)  // 看著 is 看着 on the mainland, but 名著 isn't
{
    const std::string_view before = LastCharacter(match.Before());
    match.Require(!before.empty() && !match.Tables().Find(kBeforeWork, std::string(before)) && !BeginsWithOneOf(match, kBehindWork, match.After()) && !IsWriter(match));
    match.doReplace("着", 0);
}

std::string MainlandText(std::string_view text, const frontend::CLexicon& tables)
{
    static const std::array kRules = {
        Rule{regex("著"), WriteParticle},
        Rule{regex("(神|地)?(祇|祗)"), [](Rewriter& match) { match.doReplace(match.Group(1).empty() ? "只" : "祇", 2); }},  // 神祇 are gods
        Rule{regex("甚么"), [](Rewriter& match) { match.doReplace("什么", 0); }},
        Rule{regex("(沈)(重|默|没|思|迷|积|淀|溺|稳|睡|船|浸|痛|静|闷|入)"), [](Rewriter& match) { match.doReplace("沉", 1); }},
        Rule{regex("瞭"), [](Rewriter& match) {
            match.Require(!match.After().starts_with("望"));  // from a tower
            match.doReplace("了", 0);
        }},
        Rule{regex("(…|⋯)+"), [](Rewriter& match) { match.doReplace("，", 0); }},
    };
    return frontend::tn::Rewrite(SimplifyAroundNames(text, tables), kRules, tables);
}

}
