#include "mandarin/analysis/numbers.h"

#include "mandarin/gbk.h"

#include <algorithm>
#include <cstddef>
#include <iterator>
#include <utility>
#include <vector>

namespace qlv::mandarin {
namespace {

constexpr std::size_t kNone = std::string::npos;

// Made with the first number: most hosts that load the library never speak Mandarin.
struct GbkTexts
{
    const std::string digits = Gbk("零一二三四五六七八九"), phoneDigits = Gbk("零幺二三四五六七八九");
    const std::string point = Gbk("点"), year = Gbk("年"), month = Gbk("月"), day = Gbk("日"), against = Gbk("比"), zeroZero = Gbk("００");
    const Code middleDot = CodeAt(Gbk("·"), 0);
};
const GbkTexts& InGbk()
{
    static const GbkTexts texts;
    return texts;
}

std::string ReadEachDigit(std::string_view text, std::string_view words)
{
    std::string reading;
    for (std::size_t at = 0; at < text.size(); at += 2)
        if (const Code code = CodeAt(text, at); IsDigit(code))
            reading += words.substr((code - FullWidth('0')) * std::size_t{2}, 2);
    return reading;
}

// Ends a number, whatever it is.
bool IsPunctuation(Code code)
{
    static const std::string kMarks = Gbk("（）［］｛｝《》【】「」“”‘’＂＇，。、；！？…");
    return IsAmong(code, kMarks);
}

// What is said for a sign by itself. Money stands behind its number.
struct SignWord
{
    Code sign;
    std::string word;
    bool isMoney = false;
};

const SignWord* FindSign(Code sign)
{
    static const SignWord kSignWords[] = {
        {FullWidth('+'), Gbk("加")},
        {FullWidth('-'), Gbk("减")},
        {CodeAt(Gbk("×"), 0), Gbk("乘")},
        {CodeAt(Gbk("÷"), 0), Gbk("除")},
        {kFullWidthDollar, Gbk("美元"), true},
        {CodeAt(Gbk("￥"), 0), Gbk("元"), true},
        {CodeAt(Gbk("￡"), 0), Gbk("英镑"), true},
        {CodeAt(Gbk("€"), 0), Gbk("欧元"), true},
        {FullWidth('\\'), Gbk("韩元"), true},
        {FullWidth('='), Gbk("等于")},
        {FullWidth('*'), Gbk("星号")},
        {FullWidth('#'), Gbk("井号")},
        {FullWidth('%'), Gbk("百分号")},
    };
    const auto found = std::ranges::find(kSignWords, sign, &SignWord::sign);
    return found == std::end(kSignWords) ? nullptr : found;
}

int ValueOf(std::string_view digits)  // of long numbers only the beginning
{
    int value = 0;
    for (std::size_t at = 0; at < std::min<std::size_t>(digits.size(), 16); at += 2)
        value = value * 10 + CodeAt(digits, at) - FullWidth('0');
    return value;
}

// ---- Numbers: 12, 12.5, 12:30, 2012-12-21 ----

// The numbers that a text begins with, and the sign that stands between all of them.
struct Numbers
{
    std::vector<std::string_view> parts;
    Code sign = 0;
    std::size_t end = 0;
};

Numbers TakeNumbers(std::string_view text)
{
    static const std::string kSigns = Gbk("－．·：／＿");
    Numbers numbers;
    Code sign = 0;  // before the next part
    for (std::size_t at = 0; IsDigit(CodeAt(text, at)); at = numbers.end + 2)
    {
        if (numbers.parts.size() == 1)
            numbers.sign = sign;
        std::size_t end = at;
        while (IsDigit(CodeAt(text, end)))
            end += 2;
        numbers.parts.push_back(text.substr(at, end - at));
        numbers.end = end;
        sign = CodeAt(text, end);
        if (!IsAmong(sign, kSigns) || (numbers.sign != 0 && sign != numbers.sign))
            break;
    }
    return numbers;
}

// The character behind a number decides how some are read.
std::string ReadNumberInContext(std::string_view number, std::string_view next)
{
    static const std::string kDoor = Gbk("门");
    constexpr std::size_t kFourDigits = 8;  // bytes
    const bool isDate = next == InGbk().year || next == InGbk().month || next == InGbk().day;
    const bool isName = next == InGbk().year ? number.size() == kFourDigits : next == kDoor || (!isDate && CodeAt(number, 0) == FullWidth('0'));
    return isName ? ChinesePreprocess_ReadDigits(number) : ChinesePreprocess_ReadNumber(number);
}

std::string ReadDecimal(const Numbers& number, std::string_view next)
{
    static const std::string kYuan = Gbk("元");
    const std::string whole = ChinesePreprocess_ReadNumber(number.parts[0]);
    return next == kYuan && number.parts[1] == InGbk().zeroZero ? whole : whole + InGbk().point + ChinesePreprocess_ReadDigits(number.parts[1]);
}

std::string ReadJoined(const Numbers& numbers, const std::string& word, std::string (&read)(std::string_view))
{
    std::string reading;
    for (const std::string_view part : numbers.parts)
        reading += (reading.empty() ? "" : word) + read(part);
    return reading;
}

// Either a time or a ratio.
std::string ReadClock(const Numbers& time)
{
    static const std::string kMinutes = Gbk("分"), kSeconds = Gbk("秒");
    constexpr std::size_t kTwoDigits = 4;  // bytes
    constexpr int kHours = 24, kSixty = 60;
    const auto isSixtieth = [](std::string_view part) { return part.size() == kTwoDigits && ValueOf(part) < kSixty; };
    if (time.parts.size() > 3 || ValueOf(time.parts[0]) > kHours || !std::all_of(time.parts.begin() + 1, time.parts.end(), isSixtieth))
        return ReadJoined(time, InGbk().against, ChinesePreprocess_ReadNumber);

    std::string reading = (time.parts[0] == InGbk().zeroZero ? ChinesePreprocess_ReadDigits(time.parts[0].substr(2)) : ChinesePreprocess_ReadNumber(time.parts[0])) + InGbk().point;
    if (time.parts[1] != InGbk().zeroZero)
        reading += ChinesePreprocess_ReadNumber(time.parts[1]) + kMinutes;
    if (time.parts.size() == 3 && time.parts[2] != InGbk().zeroZero)
        reading += ChinesePreprocess_ReadNumber(time.parts[2]) + kSeconds;
    return reading;
}

// The day that three numbers name, with the year at either end; empty if they name none.
std::string ReadDate(const Numbers& date)
{
    constexpr std::size_t kFourDigits = 8;  // bytes
    if (date.parts.size() != 3)
        return {};
    const bool hasYearLast = date.parts[2].size() == kFourDigits;
    const std::string_view year = date.parts[hasYearLast ? 2 : 0];
    std::string_view month = date.parts[hasYearLast ? 0 : 1], day = date.parts[hasYearLast ? 1 : 2];
    const auto isWithin = [](std::string_view part, int most) { return ValueOf(part) >= 1 && ValueOf(part) <= most; };
    if (hasYearLast && !isWithin(month, 12))
        std::swap(month, day);  // 21/12/2012
    if (year.size() != kFourDigits || !isWithin(month, 12) || !isWithin(day, 31))
        return {};
    return ChinesePreprocess_ReadDigits(year) + InGbk().year + ChinesePreprocess_ReadNumber(month) + InGbk().month + ChinesePreprocess_ReadNumber(day) + InGbk().day;
}

// ---- Tokens ----

struct Reading
{
    std::string text;
    std::size_t end = kNone;     // where the rest begins that must be read by itself, also an empty one
    std::size_t silent = 0;      // bytes of the rest that are left out
};

// `next` stands behind the token.
Reading ReadNumbers(std::string_view token, std::string_view next)
{
    static const std::string kHundredth = Gbk("百分之"), kThousandth = Gbk("千分之"), kOf = Gbk("分之"), kPerMille = Gbk("‰⒍");

    Numbers numbers = TakeNumbers(token);
    const auto keep = [&](std::size_t count) {
        numbers.end = static_cast<std::size_t>(numbers.parts[count - 1].data() - token.data()) + numbers.parts[count - 1].size();
        numbers.parts.resize(count);
    };
    if (numbers.sign == FullWidth('-') && numbers.end != token.size())
        keep(1);  // 5-3=2
    const bool isWhole = numbers.end == token.size();
    const std::string_view behind = isWhole ? next : std::string_view();
    const Code mark = CodeAt(token, numbers.end);
    const auto end = [&](std::size_t more) { return numbers.end + more == token.size() ? kNone : numbers.end + more; };

    const bool isDecimal = numbers.parts.size() == 2 && (numbers.sign == FullWidth('.') || numbers.sign == InGbk().middleDot);
    const std::string* const share = mark == FullWidth('%') ? &kHundredth : IsAmong(mark, kPerMille) ? &kThousandth : nullptr;
    if (share && (isDecimal || numbers.parts.size() == 1))
        return {*share + (isDecimal ? ReadDecimal(numbers, {}) : ReadNumberInContext(numbers.parts[0], {})), end(2)};
    if (numbers.parts.size() == 1)
        return {ReadNumberInContext(numbers.parts[0], behind), end(0)};
    if (isDecimal)
        return {ReadDecimal(numbers, behind), end(0)};
    if (numbers.sign == FullWidth(':'))
        return {ReadClock(numbers), end(0)};
    if (numbers.sign == FullWidth('/') && numbers.parts.size() == 2)
        return {ChinesePreprocess_ReadNumber(numbers.parts[1]) + kOf + ChinesePreprocess_ReadNumber(numbers.parts[0]), end(0)};
    if (std::string date = ReadDate(numbers); !date.empty())
        return {std::move(date), end(0)};
    return {ReadJoined(numbers, numbers.sign == FullWidth('.') ? InGbk().point : std::string(), ChinesePreprocess_ReadDigits), end(0)};
}

// Reads as much of a token as is one thing.
Reading ChinesePreprocess_ApplyPatterns(std::string_view token, std::string_view behind)
{
    static const std::string kDegrees = Gbk("度"), kBelowZero = Gbk("零下"), kOr = Gbk("或");

    const std::string_view next = behind.substr(0, 2);
    const Code first = CodeAt(token, 0);
    if (IsDigit(first))
        return ReadNumbers(token, next);
    if (IsLetter(first))
    {
        std::size_t end = 2;
        while (IsLetter(CodeAt(token, end)))
            end += 2;
        return {std::string(token.substr(0, end)), end == token.size() ? kNone : end, CodeAt(token, end) == FullWidth('-') ? std::size_t{2} : std::size_t{0}};
    }

    const std::size_t end = token.size() == 2 ? kNone : 2;
    const SignWord* const sign = FindSign(first);
    const bool isMoney = sign && sign->isMoney, isNegative = first == FullWidth('-') && next == kDegrees;
    if (IsDigit(CodeAt(token, 2)) && (isMoney || isNegative))
    {
        Reading number = ReadNumbers(token.substr(2), isMoney ? std::string_view() : next);
        number.end += number.end == kNone ? 0 : 2;
        if (number.end == kNone || isMoney)
            return {isMoney ? number.text + sign->word : kBelowZero + number.text, number.end};
    }
    if (first == FullWidth('/') && end == kNone)
        return {kOr};
    if (first == FullWidth('.') && end != kNone)
        return {InGbk().point, end};
    return {sign ? sign->word : std::string(token.substr(0, 2)), end};
}

}

std::string ChinesePreprocess_ReadDigits(std::string_view text) { return ReadEachDigit(text, InGbk().digits); }
std::string ChinesePreprocess_ReadPhoneDigits(std::string_view text) { return ReadEachDigit(text, InGbk().phoneDigits); }

std::string ChinesePreprocess_ReadNumber(std::string_view number)
{
    static const std::string kUnits[] = {"",          Gbk("十"),   Gbk("百"),   Gbk("千"),   Gbk("万"),   Gbk("十万"),
                                         Gbk("百万"), Gbk("千万"), Gbk("亿"),   Gbk("十亿"), Gbk("百亿"), Gbk("千亿")};
    constexpr std::size_t kMostDigits = 10;
    constexpr std::size_t kGroup = 4;  // digits that share the word for ten thousand or a hundred million

    if (number.size() > kMostDigits * 2)
        return ChinesePreprocess_ReadDigits(number);
    while (!number.empty() && !IsDigit(CodeAt(number, number.size() - 2)))
        number.remove_suffix(2);
    if (number.empty())
        return {};

    const std::size_t count = number.size() / 2;
    const auto wordAt = [&](std::size_t place) { return ChinesePreprocess_ReadDigits(number.substr((count - 1 - place) * 2, 2)); };
    const auto isZeroAt = [&](std::size_t place) { return CodeAt(number, (count - 1 - place) * 2) == FullWidth('0'); };

    std::string reading = isZeroAt(0) && count > 1 ? std::string() : wordAt(0);
    bool isZeroSaid = isZeroAt(0), isGroupNamed = false;
    for (std::size_t place = 1; place < count; ++place)
    {
        const bool isHighest = place == count - 1;
        if (place % kGroup == 0)
            isGroupNamed = false;
        if (!isZeroAt(place))
        {
            const std::string& unit = kUnits[isGroupNamed && place % kGroup != 0 ? place % kGroup : place];
            const bool isBareTen = isHighest && place % kGroup == 1 && CodeAt(number, 0) == FullWidth('1');
            reading.insert(0, (isBareTen ? std::string() : wordAt(place)) + unit);
            isGroupNamed = true;
            isZeroSaid = false;
        }
        else if (place % kGroup == 0)
            isZeroSaid = true;
        else if (!isZeroSaid && !isHighest)
        {
            reading.insert(0, wordAt(place));
            isZeroSaid = true;
        }
    }
    return reading;
}

void ChinesePreprocess_ReadTokens(std::string& normalised, std::string& marked)
{
    const std::string source = std::move(marked);
    const std::string_view text = source;
    marked.clear();
    normalised.clear();
    const auto mark = [&](int count) {
        marked.append(static_cast<std::size_t>(count), kMarker);
        normalised.append(static_cast<std::size_t>(count), kMarker);
    };

    bool isInside = false;  // between a marker and the one that closes it
    for (std::size_t at = 0; at < text.size();)
    {
        if (text[at] == kMarker)
        {
            mark(1);
            isInside = !isInside;
            ++at;
            continue;
        }
        const Code code = CodeAt(text, at);
        // Tags in odd places leave markers out.
        if (isInside != IsSymbol(code))
        {
            mark(1);
            isInside = !isInside;
        }
        std::size_t end = at + 2;
        if (!isInside)
        {
            Append(marked, code);
            Append(normalised, code);
            at = end;
            continue;
        }
        while (end < text.size() && IsSymbol(CodeAt(text, end)))
            end += 2;
        std::size_t cut = at + 2;
        while (cut < end && !IsPunctuation(CodeAt(text, cut)))
            cut += 2;
        const bool isCut = IsDigit(CodeAt(text, at)) && cut < end;
        const bool isClosed = end < text.size() && text[end] == kMarker;
        Reading reading = ChinesePreprocess_ApplyPatterns(text.substr(at, (isCut ? cut : end) - at), isCut ? std::string_view() : text.substr(end + isClosed));
        if (isCut && reading.end == kNone)
            reading.end = cut - at;
        normalised += reading.text;
        marked += text.substr(at, std::min(reading.end, end - at));
        if (reading.end != kNone)
        {
            mark(2);
            end = at + reading.end + reading.silent;
        }
        at = end;
    }
    if (isInside && marked.back() != kMarker)
        mark(1);
}

}
