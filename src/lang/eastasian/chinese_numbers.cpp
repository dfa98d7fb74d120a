#include "lang/eastasian/chinese_numbers.h"

#include "frontend/text/rewrite_rules.h"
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

bool IsBefore(const Rewriter& match, ChineseTable table) { return BeginsWithOneOf(match.Tables(), table, match.After()); }
bool IsBehind(const Rewriter& match, ChineseTable table) { return EndsWithOneOf(match.Tables(), table, match.Before()); }
bool IsInSentence(const Rewriter& match, ChineseTable table)
{
    for (std::string_view text = match.Sentence(); !text.empty(); text.remove_prefix(util::FirstBytes(text).size()))
        if (BeginsWithChinese(text) && BeginsWithOneOf(match.Tables(), table, text))
            return true;
    return false;
}

bool BeginsWithCounted(const Rewriter& match, std::string_view text) { return BeginsWithOneOf(match.Tables(), kCounted, text, kNotCounted); }

// "3000行", "20%", "300km/h": so many of something. All rules ask this first, as it's neither a name nor a day then.
bool IsCounted(const Rewriter& match) { return match.After().starts_with('%') || BeginsWithCounted(match, match.After()) || IsBefore(match, kUnits); }

// Whether the match is only a part of a longer number, a code or a date.
bool IsCutOut(const Rewriter& match)
{
    constexpr std::string_view kSigns = "-./:";
    const auto isSign = [kSigns](char c) { return kSigns.find(c) != kSigns.npos; };
    std::string_view before = match.Before();
    const std::string_view after = match.After();
    if (!before.empty() && isSign(before.back()))
        before.remove_suffix(1);
    return EndsWithDigit(before) || !LastLetters(before).empty() || BeginsWithDigit(after) || (after.size() > 1 && isSign(after[0]) && util::IsAsciiDigit(after[1]));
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
    constexpr int kFarthest = 20;  // links: in a long row of numbers each would go back to its beginning
    for (int i = 0; i < kFarthest; ++i)
    {
        text = text.substr(0, text.find_last_not_of("0123456789") + 1);
        if (EndsWithOneOf(match.Tables(), table, text, kNoCodes) || (table == kCodes && EndsWithPlaces(text)))
            return true;
        const auto link = std::ranges::find_if(kLinks, [&](std::string_view l) { return text.ends_with(l); });
        if (link == std::end(kLinks))
            return false;
        text.remove_suffix(link->size());
    }
    return false;
}
bool BelongsTo(const Rewriter& match, ChineseTable table)
{
    std::string_view text = match.Before();
    if (BelongsTo(match, table, text))
        return true;
    text.remove_suffix(text.ends_with(' ') ? 1 : 0);
    const std::size_t letters = LastLetters(text).size();
    return letters > 0 && BelongsTo(match, table, text.substr(0, text.size() - letters));
}
bool IsBeside(const Rewriter& match, ChineseTable table) { return IsBefore(match, table) || BelongsTo(match, table); }

// What a number names that it shares with the next one: "612与722线".
bool IsNamedBehind(const Rewriter& match)
{
    constexpr std::string_view kLinks[] = {"与", "與", "和", "同", "、 ", "或"};
    std::string_view text = match.After();
    while (!BeginsWithOneOf(match.Tables(), kRooms, text) && !BeginsWithOneOf(match.Tables(), kLines, text))
    {
        const auto link = std::ranges::find_if(kLinks, [&](std::string_view l) { return text.starts_with(l); });
        if (link == std::end(kLinks) || !BeginsWithDigit(text.substr(link->size())))
            return false;
        text.remove_prefix(link->size());
        text.remove_prefix(std::min(text.find_first_not_of("0123456789"), text.size()));
    }
    return true;
}

int ValueOf(std::string_view digits)  // of long numbers only the beginning
{
    int value = 0;
    for (const char digit : digits.substr(0, 8))
        value = value * 10 + digit - '0';
    return value;
}

// ---- How numbers are written ----

void JoinThousands(Rewriter& match)
{
    const std::string_view before = match.Before();
    const bool areRanges = before.ends_with('-') && match.After().starts_with('-');  // "1-30,300-50"
    match.Require(match.Group(1).size() <= 3 && !areRanges && !before.ends_with(',') && !before.ends_with('.') && !BeginsWithDigit(match.After()));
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
    const bool isAmount = BeginsWithCounted(match, after) && ((match.Group(2).front() == ' ' && !isRow) || EndsWithOneOf(match.Tables(), kAmounts, before));
    match.Require(first.size() <= 3 && first[0] != '0' && !goesOn && !isBehindOther && (isLong || isAmount));
    match.doReplace(digits, 0);
}

void PartNumbers(Rewriter& match)  // tokens have the same comma for all kinds
{
    match.Require(EndsWithDigit(match.Before()) && BeginsWithDigit(match.After()));
    match.doPushBack(" ", 0);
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
    match.Require(IsInSentence(match, kWatts));
    match.doReplace("W", 1);
}

void DropHyphenOfModel(Rewriter& match)  // "歼-20"
{
    match.Require(IsBehind(match, kModels));
    match.doRemove(1);
}

// ---- Days and times ----

constexpr std::string_view kDates = "年月日号號点點时時分";  // behind the number of a day or an hour

// "12月25日" for 12/25, and for 25/12 where days come first; empty if it is no day.
std::string DayOf(std::string_view first, std::string_view second, DateOrder order)
{
    const auto isDay = [](std::string_view month, std::string_view day) {
        constexpr std::array kLengths = {0, 31, 29, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
        const auto at = static_cast<std::size_t>(ValueOf(month));
        return at > 0 && at < kLengths.size() && ValueOf(day) > 0 && ValueOf(day) <= kLengths[at];
    };
    if (order == DateOrder::DayFirst && isDay(second, first))
        std::swap(first, second);
    return isDay(first, second) ? std::string(first) + "月" + std::string(second) + "日" : "";
}

bool HasDay(std::string_view after) { return after.starts_with("日") || after.starts_with("号") || after.starts_with("號"); }  // "12/25日"
std::string WithoutDay(std::string day, std::string_view after)
{
    if (!day.empty() && HasDay(after))
        day.resize(day.size() - kCharacter);
    return day;
}

void ReadUpToDay(Rewriter& match)  // "2024/7/1-2024/7/31", "2024.7.1-7.31"
{
    match.doReplace("至", 3);
    const std::string day = DayOf(match.Group(6), match.Group(8), DateOrder::MonthFirst);
    match.Require(!day.empty());
    match.doReplace(day, 5);
}

bool IsTime(std::string_view hour, std::string_view minutes) { return ValueOf(hour) <= 24 && minutes.size() == 2 && ValueOf(minutes) < 60; }
bool IsUsualFraction(std::string_view above, std::string_view below) { return ValueOf(above) < ValueOf(below) && ValueOf(below) <= 10; }
bool IsBesideDay(const Rewriter& match) { return IsBeside(match, kDays) || IsBeside(match, kOccasions); }

// "3/5晚上7点", "3/5 19:30"
bool IsBeforeTime(const Rewriter& match)
{
    std::string_view after = match.After();
    after.remove_prefix(after.starts_with(' ') ? 1 : 0);
    const std::string_view rest = after.substr(std::min(after.find_first_not_of("0123456789"), after.size()));
    return BeginsWithOneOf(match.Tables(), kHours, after) || (rest.size() < after.size() && rest.starts_with(':'));
}

// "生日7.15", "下午2.30开会", but "特价9.9"
void ReadPoint(Rewriter& match)
{
    const std::string_view first = match.Group(1), second = match.Group(3), after = match.After();
    const std::string day = DayOf(first, second, DateOrder::MonthFirst);
    match.Require(!IsCutOut(match) && !IsCounted(match));
    if (IsTime(first, second) && (BelongsTo(match, kHours) || (day.empty() && IsBeside(match, kDays))))
        return match.doReplace(":", 2);
    const bool isWhen = (after.starts_with("在") || after.starts_with("前")) && !BelongsTo(match, kRatios);  // 会议3.15在北京, but 评分9.5在前
    match.Require(!day.empty() && (isWhen || IsBeside(match, kDays) || after.starts_with("日")));  // sizes of shoes have 号
    match.doReplace(WithoutDay(day, after), 0);
}

// "12/25举行", "5/20(一)", "3/5晚上", but "2/3的人", "5/20人" and "占总数1/20".
template<DateOrder order>
void ReadDay(Rewriter& match)
{
    const std::string_view first = match.Group(1), second = match.Group(2), weekday = match.Group(3), after = match.After();
    const bool isEvent = IsBefore(match, kEvents), endsPhrase = EndsWithChinese(match.Before()) && !BeginsWithChinese(after);
    const std::string day = DayOf(first, second, isEvent ? DateOrder::MonthFirst : order);
    const bool isDay = !weekday.empty() || isEvent || IsBeforeTime(match) || (HasDay(after) && !IsCounted(match));
    const bool isUsual = IsUsualFraction(first, second), mayBeShare = isUsual || (first == "1" && endsPhrase);
    const bool isShare = IsCounted(match) || BelongsTo(match, kRatios) || ((isUsual || first == "1") && IsBefore(match, kShares));
    match.Require(!day.empty() && match.Group(0) != "24/7" && (!weekday.empty() || !IsCutOut(match)) && (isDay || (!isShare && (!mayBeShare || IsBesideDay(match)))));
    match.doReplace(WithoutDay(day, after) + std::string(weekday), 0);
}

// "12/24-12/26", "5.1-5.7打折", "营业9.30-21.00", but "视力4.8-5.1".
template<DateOrder order>
void ReadDays(Rewriter& match)
{
    const std::string_view sign = match.Group(2);
    const bool hasPoints = sign == ".";
    const DateOrder written = hasPoints ? DateOrder::MonthFirst : order;
    const std::string first = DayOf(match.Group(1), match.Group(3), written), last = DayOf(match.Group(6), match.Group(8), written);
    match.Require(sign == match.Group(7) && !IsCutOut(match) && !IsCounted(match));
    if (first.empty() || last.empty())
    {
        match.Require(hasPoints && IsTime(match.Group(1), match.Group(3)) && IsTime(match.Group(6), match.Group(8)) && IsBesideDay(match));
        match.doReplace(":", 2);
        return match.doReplace(":", 7);
    }
    const bool rises = ValueOf(match.Group(1)) * ValueOf(match.Group(8)) < ValueOf(match.Group(6)) * ValueOf(match.Group(3));  // 3/4-4/5, but 3/4-3/6 are days
    const bool areFractions = rises && IsUsualFraction(match.Group(1), match.Group(3)) && IsUsualFraction(match.Group(6), match.Group(8));
    const bool areMeasured = BelongsTo(match, kRatios) || IsBehind(match, kMeasured) || !BeginsWithChinese(match.After());  // 5.1-5.7开业 are days
    const bool mayCount = hasPoints ? areMeasured : areFractions;
    const bool standsAlone = hasPoints && !EndsWithChinese(match.Before()) && match.Group(3).size() == 2 && match.Group(8).size() == 2;  // 3.15-4.20
    match.Require(!mayCount || standsAlone || IsBesideDay(match));
    match.doReplace(first + "至" + WithoutDay(last, match.After()), 0);
}

void ReadWeekday(Rewriter& match)  // "5月20日(一)"
{
    match.doReplace("星期", 2);
    match.doRemove(4);
}

// ---- Names ----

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

// "03 11 17 22 28 31": balls of a lottery, which are numbers
bool IsDraw(std::string_view text)
{
    constexpr std::size_t kPair = 3, kFewest = 6;  // characters with the blank, pairs
    for (std::size_t at = kPair - 1; at < text.size(); at += kPair)
        if (text[at] != ' ')
            return false;
    return text.size() % kPair == kPair - 1 && text.size() >= kFewest * kPair - 1;
}

std::ptrdiff_t DigitsIn(std::string_view text) { return std::ranges::count_if(text, util::IsAsciiDigit); }

// "代码3000行" counts; but so many digits as in "验证码839201个" name something, whatever follows.
bool MayName(const Rewriter& match, bool isCounted)
{
    constexpr std::ptrdiff_t kShortest = 3, kLongestAmount = 5;  // digits
    const std::ptrdiff_t digits = DigitsIn(match.Group(0));
    return digits >= kShortest && (digits > kLongestAmount || !isCounted) && !IsDraw(match.Group(0));
}

void ReadTelephone(Rewriter& match)  // "拨打110或120", "(02)2345-6789"
{
    constexpr std::ptrdiff_t kLong = 6, kWithArea = 10;  // digits
    const std::string_view number = match.Group(0);
    const std::ptrdiff_t digits = DigitsIn(number);
    const bool hasArea = digits >= kWithArea && (!util::IsAsciiDigit(number[0]) || (number[0] == '0' && number.find(' ') != number.npos));
    match.Require(MayName(match, IsCounted(match)) && (hasArea || BelongsTo(match, kTelephones) || (digits >= kLong && BelongsTo(match, kMobiles))));
    match.doReplace(MarkPhone(number), 0);
}

// "100-200", but "2024-001", "5-602" and "A2035-1" are names
bool IsFromTo(const Rewriter& match)
{
    const std::string_view text = match.Group(0), first = text.substr(0, text.find_first_not_of("0123456789")), second = text.substr(std::min(first.size() + 1, text.size()));
    return text.substr(first.size()).starts_with('-') && std::ranges::all_of(second, util::IsAsciiDigit) && !second.starts_with('0') && second.size() <= first.size() + 1 &&
           ValueOf(first) < ValueOf(second) && LastLetters(match.Before()).empty();
}

void ReadCode(Rewriter& match)  // "验证码是839201", "302会议室"
{
    constexpr std::size_t kMobile = 11;  // digits
    constexpr std::string_view kNumbered = "床牀次";  // "8楼806床", "自强号282次"
    const std::string_view text = match.Group(0);
    const bool isMobile = text.size() == kMobile && text[0] == '1' && DigitsIn(text) == static_cast<std::ptrdiff_t>(kMobile);
    const bool isPrice = match.Before().ends_with("住") && text.ends_with('0') && IsAmong(CharacterAt(match.After(), 0), "一的");  // "住300一晚"
    const bool isNumbered = IsAmong(CharacterAt(match.After(), 0), kNumbered) && LastLetters(match.Before()).empty();  // patterns know K117次
    const bool isCounted = IsCounted(match) && !isNumbered && !IsBehind(match, kSureCodes);
    match.Require(MayName(match, isCounted) && !isMobile && !isPrice && !IsFromTo(match) && (text.find("**") != text.npos || match.After().starts_with('#') || BelongsTo(match, kCodes) || BelongsTo(match, kRooms) || IsNamedBehind(match)));
    match.doReplace(OneByOne(text), 0);
}

// "97年金融风暴", but "97年来" and "70年的历史".
void ReadShortYear(Rewriter& match)
{
    const std::string_view before = match.Before();
    const bool beginsPhrase = before.empty() || before.ends_with("，") || before.ends_with("。") || before.ends_with(',');
    match.Require(beginsPhrase && BeginsWithChinese(match.After()) && !IsBefore(match, kPeriods));
    match.doReplace(OneByOne(match.Group(1)), 1);
}

void SpellYear(Rewriter& match)  // "鲁迅（1881）", "《1984》"
{
    match.doReplace(OneByOne(match.Group(2)), 2);
}

// ---- Ranges and scores ----

// "10℃-20℃", "5月1日(三)-5月3日", "9点-11:30", "即日起-5月3日": no minus, as both numbers tell the same.
void ReadRange(Rewriter& match)
{
    constexpr std::size_t kLongestUnit = 3 * kCharacter;
    constexpr std::string_view kDegrees = "度℃", kBeginnings = "起今";
    std::string_view before = match.Before();
    const std::string_view after = match.After();
    if (before.ends_with(')') || before.ends_with("）"))
        before = before.substr(0, before.rfind(before.ends_with(')') ? "(" : "（"));
    const std::string_view unit = before.substr(before.find_last_of("0123456789") + 1);
    const bool isUnit = (EndsWithChinese(unit) || unit.ends_with("℃") || unit.ends_with('%') || !LastLetters(unit).empty()) && unit.size() < before.size() && unit.size() <= kLongestUnit;
    const bool isDate = IsAmong(CharacterAt(after, 0), kDates) || after.starts_with(':');
    const bool areDates = (isUnit && IsAmong(LastCharacter(unit), kDates) && (isDate || !IsCounted(match))) || (isDate && IsAmong(LastCharacter(before), kBeginnings));
    const bool areCounted = isUnit && BeginsWithCounted(match, unit) && BeginsWithCounted(match, after) && !IsAmong(CharacterAt(after, 0), kDegrees);
    match.Require(areDates || areCounted || (isUnit && after.starts_with(unit)));
    match.doReplace(areDates ? "至" : "到", 1);
}

// "21-15、21-18": of volleyball, badminton and table tennis
bool IsWonGame(std::string_view first, std::string_view second)
{
    return (first == "11" || first == "15" || first == "21" || first == "25") && second.size() <= first.size() && ValueOf(second) + 1 < ValueOf(first);
}

// "图3-1", "满200-30", "主场3-1"
bool IsNumbered(std::string_view before) { return IsAmong(LastCharacter(before), "图圖表第题題"); }
bool IsDiscount(const Rewriter& match) { return IsAmong(LastCharacter(match.Before()), "满滿") || IsInSentence(match, kDiscounts); }
bool IsAboutGame(const Rewriter& match) { return IsInSentence(match, kResults) || IsInSentence(match, kSport); }

// "6-4、3-6、6-3": one that falls tells that all are scores, as ranges never do.
void ReadScores(Rewriter& match)
{
    constexpr std::string_view kDigits = "0123456789";
    std::string scores;
    bool falls = false;
    std::string_view rest = match.Group(0);
    const auto cut = [&rest](std::size_t size) {
        const std::string_view part = rest.substr(0, size);
        rest.remove_prefix(part.size());
        return part;
    };
    while (!rest.empty())
    {
        const std::string_view first = cut(rest.find_first_not_of(kDigits));
        cut(rest.find_first_of(kDigits));
        const std::string_view second = cut(rest.find_first_not_of(kDigits));
        falls = falls || ValueOf(first) > ValueOf(second);
        scores.append(first).append("比").append(second).append(cut(rest.find_first_of(kDigits)));
    }
    match.Require(!IsCutOut(match) && !IsNumbered(match.Before()) && !IsCounted(match) && !IsDiscount(match) && (falls || IsAboutGame(match)));
    match.doReplace(scores, 0);
}

// "满200-30" takes off, 3-1 is a score if two signs tell so. What else has a hyphen goes from one to the other:
// "5 - 10个".
void ReadPair(Rewriter& match)
{
    constexpr std::size_t kLongest = 3;  // digits; years have more
    const std::string_view first = match.Group(1), second = match.Group(4), before = match.Before(), after = match.After();
    const bool falls = ValueOf(first) > ValueOf(second);
    match.Require(!IsCutOut(match) && !after.starts_with('=') && !after.starts_with(" ="));
    if (falls && IsDiscount(match))
        return match.doReplace("−", 2);
    if (IsCounted(match) || (IsAmong(CharacterAt(after, 0), kDates) && !after.starts_with("日本")))
    {
        match.Require(!falls);
        return match.doReplace("-", 2);
    }
    const bool isLost = first == "0", endsPhrase = !BeginsWithChinese(after);  // "国足0-2", "阿森纳1-4"
    const int signs = falls + isLost + before.ends_with("以") + IsBehind(match, kTeams) * (1 + endsPhrase) + IsBefore(match, kTeams) + IsAboutGame(match);
    match.Require(first.size() <= kLongest && second.size() <= kLongest && !IsNumbered(before) && (signs > 1 || IsWonGame(first, second) || IsBeside(match, kResults)));
    match.doReplace("比", 2);
}

// "时长05:32", "用时1:05:32", while "时间05:32" is a time.
void ReadDuration(Rewriter& match)
{
    match.Require(BelongsTo(match, kDurations) && !IsCutOut(match));
    const std::array parts = {match.Group(1), match.Group(3), match.Group(6)};
    const bool hasHours = !parts[2].empty();
    constexpr std::array<std::string_view, 3> kWithHours = {"小时", "分", "秒"}, kWithoutHours = {"分", "秒", ""};
    std::string duration;
    for (std::size_t i = 0; i < parts.size(); ++i)
        if (const int value = ValueOf(parts[i]))
            duration.append(std::to_string(value)).append((hasHours ? kWithHours : kWithoutHours)[i]);
    match.doReplace(duration, 0);
}

void ReadScore(Rewriter& match)  // "21:17击败", "男女比1:20": not a time, as 10:00 always is
{
    const bool isBetweenTeams = IsBehind(match, kTeams) && IsBefore(match, kTeams);  // "泰国10:30到" is a time
    const bool isRatio = match.Group(2).size() > 1 && BelongsTo(match, kRatios);
    match.Require(match.Group(2).front() != '0' && !IsCutOut(match) && (IsBeside(match, kResults) || isRatio || isBetweenTeams));
    match.doReplace("比", 1);
}

// ---- Amounts ----

// "10010元", "1980-2000人", "共有1980会员", "有1500年历史": with a sign, as patterns would take them for a telephone or
// for years.
void MarkAmount(Rewriter& match)
{
    constexpr std::size_t kShortest = 3;  // digits
    constexpr std::string_view kYears = "年级級届屆款", kFactors = "万萬亿億";
    const std::string_view digits = match.Group(1), last = match.Group(4), before = match.Before(), next = CharacterAt(match.After(), 0);
    const bool standsAlone = before.empty() || before.ends_with(' ') || EndsWithChinese(before) || before.ends_with("，") || before.ends_with("：") || before.ends_with("、");
    const bool isAge = IsBefore(match, kAges) && IsBehind(match, kAmounts);
    const bool isAmount = !IsAmong(next, kYears) && !IsAmong(next, kFactors) && (BeginsWithCounted(match, match.After()) || (BeginsWithChinese(next) && IsBehind(match, kCounting)));
    match.Require(digits.size() >= kShortest && digits[0] != '0' && standsAlone && !before.ends_with("第") && !IsCutOut(match) && (isAge || isAmount));
    match.doReplace("∑" + std::string(digits), 1);
    match.Require(!last.empty());
    match.doReplace("∑" + std::string(last), 4);
}

}

// A number counts something, or it is a day, a time, a name, a range or a score. In this order: later rules see what
// earlier ones wrote.
template<DateOrder order>
static std::string Settle(std::string sentence, const frontend::CLexicon& tables)
{
    static const std::array kRules = {
        Rule{regex("\\d\\d\\d\\d(/|\\.)\\d+(/|\\.)\\d+(\\s*(-|~|～|–|—)\\s*)((\\d+)(/|\\.)(\\d+))"), ReadUpToDay},
        Rule{regex("(\\d+)(/|\\.)(\\d+)(\\s*(-|~|～|–|—|至|到)\\s*)(\\d+)(/|\\.)(\\d+)"), ReadDays<order>},
        Rule{regex("(\\d+)/(\\d+)((\\(|（)(周|週|星期|禮拜|礼拜)?(一|二|三|四|五|六|日)(\\)|）))?"), ReadDay<order>},
        Rule{regex("(\\d+)(\\.)(\\d+)"), ReadPoint},
        Rule{regex("([6-9]\\d)年"), ReadShortYear},
        Rule{regex("\\d(w)"), ReadWatts},
        Rule{regex("(\\d+)(，\\d\\d\\d)+"), JoinLooseThousands},
        Rule{regex("(\\d+)( \\d\\d\\d)+"), JoinLooseThousands},
        Rule{regex("，|、"), PartNumbers},
        Rule{regex("(\\d+)(,\\d\\d\\d)+"), JoinThousands},
        Rule{regex("(\\s*)(\\d+)(\\s+)"), JoinCharacters},
        Rule{regex("(-)\\d"), DropHyphenOfModel},
        Rule{regex("((\\+\\d+|\\(\\d\\d\\d?\\d?\\))( |-)?)?\\d+((-| |#|\\*\\*+)\\d+)*"), ReadTelephone},
        Rule{regex("\\d+((-| |#|\\*\\*+)\\d+)*"), ReadCode},
        Rule{regex("(\\(|（|《)(1\\d\\d\\d|20\\d\\d)(\\)|）|》)"), SpellYear},
        Rule{regex("\\d\\d?\\d?(-|–)\\d\\d?\\d?((,|，|、) ?\\d\\d?\\d?(-|–)\\d\\d?\\d?)+"), ReadScores},
        Rule{regex("(\\d+)(\\s*(-|–)\\s*)(\\d+)"), ReadPair},
        Rule{regex("(\\d+)(:|：)(\\d\\d)((:|：)(\\d\\d))?"), ReadDuration},
        Rule{regex("\\d+(:|：)(\\d+)"), ReadScore},
        Rule{regex("(\\s*(-|~|～|–|—)\\s*)\\d+(\\.\\d+)?"), ReadRange},
        Rule{regex("(日|号|號)(\\(|（)(一|二|三|四|五|六|日)(\\)|）)"), ReadWeekday},
        Rule{regex("(\\d+)((-|–|~|～|—|至|到)(\\d+))?"), MarkAmount},
    };
    return Rewrite(std::move(sentence), kRules, tables);
}

std::string PrepareNumbers(std::string sentence, const frontend::CLexicon& tables, DateOrder order)
{
    if (std::ranges::none_of(sentence, util::IsAsciiDigit))
        return sentence;
    return order == DateOrder::DayFirst ? Settle<DateOrder::DayFirst>(std::move(sentence), tables) : Settle<DateOrder::MonthFirst>(std::move(sentence), tables);
}

}
