#include "mandarin/analysis/numbers.h"

#include "mandarin/gbk.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <iterator>

namespace qlv::mandarin {
namespace {

constexpr std::size_t kNone = std::string::npos;

const std::string kDigits = Gbk("零一二三四五六七八九");
const std::string kPhoneDigits = Gbk("零幺二三四五六七八九");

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
    for (std::size_t at = 0; at < kMarks.size(); at += 2)
        if (CodeAt(kMarks, at) == code)
            return true;
    return false;
}

// What is said for a sign by itself.
struct SignWord
{
    Code sign;
    std::string word;
};
const SignWord kSignWords[] = {
    {FullWidth('+'), Gbk("加")},
    {FullWidth('-'), Gbk("减")},
    {CodeAt(Gbk("×"), 0), Gbk("乘")},
    {CodeAt(Gbk("÷"), 0), Gbk("除")},
    {kFullWidthDollar, Gbk("美元")},
    {CodeAt(Gbk("￥"), 0), Gbk("元")},
    {CodeAt(Gbk("￡"), 0), Gbk("英镑")},
    {CodeAt(Gbk("€"), 0), Gbk("欧元")},
    {FullWidth('\\'), Gbk("韩元")},
    {FullWidth('='), Gbk("等于")},
    {FullWidth('*'), Gbk("星号")},
    {FullWidth('#'), Gbk("井号")},
};

const std::string* WordOf(Code sign)
{
    const auto found = std::ranges::find(kSignWords, sign, &SignWord::sign);
    return found == std::end(kSignWords) ? nullptr : &found->word;
}

const std::string kPoint = Gbk("点"), kYear = Gbk("年"), kMonth = Gbk("月"), kDay = Gbk("日"), kYuan = Gbk("元");
const std::string kZeroZero = Gbk("００");

// The Chinese character behind a token decides how some numbers are read.
std::string ReadNumberInContext(std::string_view number, std::string_view next)
{
    static const std::string kDoor = Gbk("门");
    const bool isDate = next == kYear || next == kMonth || next == kDay;
    const bool isName = next == kDoor || CodeAt(number, 0) == FullWidth('0');
    return !isDate && isName ? ChinesePreprocess_ReadDigits(number) : ChinesePreprocess_ReadNumber(number);
}

// Cuts off what stands before a sign, and the sign. All of it without one.
std::string_view TakeUpTo(std::string_view& text, Code sign)
{
    std::size_t at = 0;
    while (at < text.size() && CodeAt(text, at) != sign)
        at += 2;
    const std::string_view part = text.substr(0, at);
    text.remove_prefix(std::min(at + 2, text.size()));
    return part;
}

std::string ReadRatio(std::string_view ratio)
{
    std::string reading;
    while (!ratio.empty())
        reading += ChinesePreprocess_ReadNumber(TakeUpTo(ratio, FullWidth(':')));
    return reading;
}

std::string ReadClock(std::string_view time)
{
    static const std::string kMinutes = Gbk("分"), kSeconds = Gbk("秒"), kMidnight = Gbk("零点");
    const auto firstDigits = [](std::string_view text) { return text.substr(0, IsDigit(CodeAt(text, 2)) ? 4 : 2); };

    const std::string_view hour = TakeUpTo(time, FullWidth(':'));
    const std::string_view minutes = firstDigits(TakeUpTo(time, FullWidth(':')));
    const std::string_view seconds = firstDigits(time);
    std::string reading = hour == kZeroZero ? kMidnight : ChinesePreprocess_ReadNumber(hour) + kPoint;
    if (minutes != kZeroZero)
        reading += ChinesePreprocess_ReadNumber(minutes) + kMinutes;
    if (!seconds.empty() && seconds != kZeroZero)
        reading += ChinesePreprocess_ReadNumber(seconds) + kSeconds;
    return reading;
}

const Code kMiddleDot = CodeAt(Gbk("·"), 0);

std::string ReadDecimal(std::string_view number, std::string_view next = {})
{
    std::string_view fraction = number;
    std::string_view whole = TakeUpTo(fraction, FullWidth('.'));
    if (fraction.empty())
    {
        fraction = number;
        whole = TakeUpTo(fraction, kMiddleDot);
    }
    if (next == kYuan && fraction == kZeroZero)
        return ChinesePreprocess_ReadNumber(whole);
    return ChinesePreprocess_ReadNumber(whole) + kPoint + ChinesePreprocess_ReadDigits(fraction);
}

// Of a hundred, or of a thousand.
std::string ReadShare(const std::string& whole, std::string_view number)
{
    const auto isPoint = [](Code code) { return code == FullWidth('.') || code == kMiddleDot; };
    for (std::size_t at = 0; at < number.size(); at += 2)
        if (isPoint(CodeAt(number, at)))
            return whole + ReadDecimal(number);
    return whole + ReadNumberInContext(number, {});
}

std::string ReadFraction(std::string_view fraction)
{
    static const std::string kOf = Gbk("分之");
    const std::string_view above = TakeUpTo(fraction, FullWidth('/'));
    return ChinesePreprocess_ReadNumber(fraction) + kOf + ChinesePreprocess_ReadNumber(above);
}

std::string ReadSlashDate(std::string_view date)
{
    const std::string_view year = TakeUpTo(date, FullWidth('/'));
    const std::string_view month = TakeUpTo(date, FullWidth('/'));
    return (year.size() == 2 ? ChinesePreprocess_ReadNumber(year) : ChinesePreprocess_ReadDigits(year)) + kYear +
           ChinesePreprocess_ReadNumber(month) + kMonth + ChinesePreprocess_ReadNumber(date) + kDay;
}

// A date, or the number of a version or a section.
std::string ReadDotted(std::string_view third)
{
    const auto valueOf = [](std::string_view digits) {
        int value = 0;
        for (std::size_t at = 0; at < digits.size(); at += 2)
            value = value * 10 + CodeAt(digits, at) - FullWidth('0');
        return value;
    };
    const auto isWithin = [&](std::string_view digits, int most) {
        return digits.size() <= 4 && valueOf(digits) >= 1 && valueOf(digits) <= most;
    };
    const std::string_view first = TakeUpTo(third, FullWidth('.'));
    const std::string_view second = TakeUpTo(third, FullWidth('.'));
    if (first.size() == 8 && valueOf(first) >= 1000 && isWithin(second, 12) && isWithin(third, 31))
        return ChinesePreprocess_ReadDigits(first) + kYear + ChinesePreprocess_ReadNumber(second) + kMonth +
               ChinesePreprocess_ReadNumber(third) + kDay;
    return ChinesePreprocess_ReadDigits(first) + kPoint + ChinesePreprocess_ReadDigits(second) + kPoint +
           ChinesePreprocess_ReadDigits(third);
}

// ---- Kinds of tokens ----

enum class Sort { Digit, Letter, Point, MiddleDot, Colon, Slash, Percent, PerMille, Underscore, Sign, Other };

Sort SortOf(Code code)
{
    static const std::string kSigns = Gbk("》，‘’（）、—－＋＝；“”∶［］｛｜｝＊￣＃×÷＄￥￡€＼");
    static const Code kPerMille = CodeAt(Gbk("‰"), 0), kOldPerMille = CodeAt(Gbk("⒍"), 0);
    if (IsDigit(code))
        return Sort::Digit;
    if (IsLetter(code))
        return Sort::Letter;
    if (code == kMiddleDot)
        return Sort::MiddleDot;
    if (code == kPerMille || code == kOldPerMille)
        return Sort::PerMille;
    switch (code)
    {
    case FullWidth('.'): return Sort::Point;
    case FullWidth(':'): return Sort::Colon;
    case FullWidth('/'): return Sort::Slash;
    case FullWidth('%'): return Sort::Percent;
    case FullWidth('_'): return Sort::Underscore;
    }
    for (std::size_t at = 0; at < kSigns.size(); at += 2)
        if (CodeAt(kSigns, at) == code)
            return Sort::Sign;
    return Sort::Other;
}

enum class Kind
{
    Nothing, Digit, Digits, Hour, ShortClock, Clock, Ratio, NumberAndPoint, Decimal, Percent, PerMille, NumberAndSlash, Fraction,
    Sign, Letters, SlashDate, Dotted, ClockAndColon, ClockSecond, ClockSeconds, Underscored,
    None,  // it can't be one token
};

struct Arc
{
    Kind from;
    Sort read;
    Kind to;
};
constexpr Arc CHINESE_TokenPatterns[] = {
    {Kind::Nothing, Sort::Digit, Kind::Digit},
    {Kind::Nothing, Sort::Letter, Kind::Letters},
    {Kind::Nothing, Sort::Point, Kind::Sign},
    {Kind::Nothing, Sort::Colon, Kind::Sign},
    {Kind::Nothing, Sort::Slash, Kind::Sign},
    {Kind::Nothing, Sort::Percent, Kind::Sign},
    {Kind::Nothing, Sort::Sign, Kind::Sign},
    {Kind::Digit, Sort::Digit, Kind::Digits},
    {Kind::Digit, Sort::Point, Kind::NumberAndPoint},
    {Kind::Digit, Sort::MiddleDot, Kind::NumberAndPoint},
    {Kind::Digit, Sort::Colon, Kind::Hour},
    {Kind::Digit, Sort::Slash, Kind::NumberAndSlash},
    {Kind::Digit, Sort::Percent, Kind::Percent},
    {Kind::Digit, Sort::PerMille, Kind::PerMille},
    {Kind::Digits, Sort::Digit, Kind::Digits},
    {Kind::Digits, Sort::Point, Kind::NumberAndPoint},
    {Kind::Digits, Sort::MiddleDot, Kind::NumberAndPoint},
    {Kind::Digits, Sort::Colon, Kind::Hour},
    {Kind::Digits, Sort::Slash, Kind::NumberAndSlash},
    {Kind::Digits, Sort::Percent, Kind::Percent},
    {Kind::Digits, Sort::PerMille, Kind::PerMille},
    {Kind::Digits, Sort::Underscore, Kind::Underscored},
    {Kind::Hour, Sort::Digit, Kind::ShortClock},
    {Kind::ShortClock, Sort::Digit, Kind::Clock},
    {Kind::Clock, Sort::Digit, Kind::Ratio},
    {Kind::Clock, Sort::Colon, Kind::ClockAndColon},
    {Kind::Ratio, Sort::Digit, Kind::Ratio},
    {Kind::NumberAndPoint, Sort::Digit, Kind::Decimal},
    {Kind::Decimal, Sort::Digit, Kind::Decimal},
    {Kind::Decimal, Sort::Percent, Kind::Percent},
    {Kind::Decimal, Sort::PerMille, Kind::PerMille},
    {Kind::Decimal, Sort::Point, Kind::Dotted},
    {Kind::Decimal, Sort::Underscore, Kind::Underscored},
    {Kind::NumberAndSlash, Sort::Digit, Kind::Fraction},
    {Kind::Fraction, Sort::Digit, Kind::Fraction},
    {Kind::Fraction, Sort::Slash, Kind::SlashDate},
    {Kind::Letters, Sort::Letter, Kind::Letters},
    {Kind::SlashDate, Sort::Digit, Kind::SlashDate},
    {Kind::Dotted, Sort::Digit, Kind::Dotted},
    {Kind::ClockAndColon, Sort::Digit, Kind::ClockSecond},
    {Kind::ClockSecond, Sort::Digit, Kind::ClockSeconds},
    {Kind::ClockSeconds, Sort::Digit, Kind::Ratio},
};

Kind Follow(Kind kind, Sort sort)
{
    const auto arc = std::ranges::find_if(CHINESE_TokenPatterns, [&](const Arc& a) { return a.from == kind && a.read == sort; });
    return arc == std::end(CHINESE_TokenPatterns) ? Kind::None : arc->to;
}

// ---- Tokens ----

struct Reading
{
    std::string text;
    std::size_t end = kNone;     // where the rest begins that must be read by itself, also an empty one
    std::size_t silent = 0;      // bytes of the rest that are left out
};

const std::string kHundredth = Gbk("百分之"), kThousandth = Gbk("千分之"), kPercentSign = Gbk("百分号"), kOr = Gbk("或");

std::string ReadWhole(Kind kind, std::string_view token, std::string_view next)
{
    switch (kind)
    {
    case Kind::Digit: case Kind::Digits: case Kind::Hour: case Kind::NumberAndPoint:
        return ReadNumberInContext(token, next);
    case Kind::ShortClock: case Kind::Clock: case Kind::ClockAndColon: case Kind::ClockSecond: case Kind::ClockSeconds:
        return ReadClock(token);
    case Kind::Ratio: return ReadRatio(token);
    case Kind::Decimal: return ReadDecimal(token, next);
    case Kind::Percent: return ReadShare(kHundredth, token.substr(0, token.size() - 2));
    case Kind::PerMille: return ReadShare(kThousandth, token.substr(0, token.size() - 2));
    case Kind::Fraction: return ReadFraction(token);
    case Kind::SlashDate: return ReadSlashDate(token);
    case Kind::Dotted: return ReadDotted(token);
    case Kind::Sign:
        if (const std::string* word = WordOf(CodeAt(token, 0)))
            return *word;
        return CodeAt(token, 0) == FullWidth('/') ? kOr : CodeAt(token, 0) == FullWidth('%') ? kPercentSign : std::string(token);
    default:
        return std::string(token);
    }
}

// For what is no known pattern: digits and signs one by one, up to a letter.
Reading ReadPieces(std::string_view token)
{
    Reading reading;
    std::size_t at = 0;
    for (; at < token.size() && !IsLetter(CodeAt(token, at)); at += 2)
    {
        const Code code = CodeAt(token, at);
        if (code == FullWidth('.'))
            reading.text += kPoint;
        else if (const std::string* word = WordOf(code))
            reading.text += *word;
        else
            reading.text += ChinesePreprocess_ReadDigits(token.substr(at, 2));
    }
    reading.end = at;
    if (reading.text.empty())
        reading.text = token.substr(0, at);
    return reading;
}

// Reads as much of a token as is one thing.
Reading ChinesePreprocess_ApplyPatterns(std::string_view token, std::string_view next)
{
    Kind kind = Kind::Nothing;
    std::size_t end = 0;
    for (; end < token.size(); end += 2)
    {
        const Kind following = Follow(kind, SortOf(CodeAt(token, end)));
        if (following == Kind::None)
            break;
        kind = following;
    }
    if (end == token.size())
        return {ReadWhole(kind, token, next)};

    const std::string_view part = token.substr(0, end);
    switch (kind)
    {
    case Kind::Digit: case Kind::Digits: case Kind::Clock: case Kind::Ratio: case Kind::Percent: case Kind::PerMille:
        return {ReadWhole(kind, part, next), end};
    case Kind::Decimal:
        return {ReadDecimal(part), end};
    case Kind::Sign:
        if (CodeAt(part, 0) == FullWidth('.'))
            return {kPoint, end};
        return {CodeAt(part, 0) == FullWidth('/') ? std::string(part) : ReadWhole(kind, part, next), end};
    case Kind::Letters:
        return {std::string(part), end, CodeAt(token, end) == FullWidth('-') ? std::size_t{2} : std::size_t{0}};
    case Kind::Underscored:
        return {ChinesePreprocess_ReadDigits(part), end - 2};
    default:
        return ReadPieces(token);
    }
}

// As "010-1234".
bool IsDashedNumber(std::string_view token)
{
    bool hasDash = false;
    Code before = FullWidth('-');
    for (std::size_t at = 0; at < token.size(); at += 2)
    {
        const Code code = CodeAt(token, at);
        if (!IsDigit(code) && (code != FullWidth('-') || before == FullWidth('-')))
            return false;
        hasDash = hasDash || !IsDigit(code);
        before = code;
    }
    return hasDash;
}

Reading ReadToken(std::string_view token, std::string_view behind)
{
    static const std::string kDegrees = Gbk("度"), kDegreesApart = Gbk("|　|度"), kBelowZero = Gbk("零下");
    constexpr std::size_t kMostDegrees = 10;  // bytes

    const std::string_view next = behind.substr(0, 2);
    if (IsDashedNumber(token))
        return {ChinesePreprocess_ReadDigits(token), token.size()};
    if (CodeAt(token, 0) == FullWidth('-') && IsDigit(CodeAt(token, 2)) && (next == kDegrees || behind.starts_with(kDegreesApart)))
    {
        std::string_view degrees = token.substr(2, kMostDegrees);
        for (std::size_t at = 0; at < degrees.size(); at += 2)
            if (!IsDigit(CodeAt(degrees, at)))
                degrees = degrees.substr(0, at);
        return {kBelowZero + ReadNumberInContext(degrees, next)};
    }
    return ChinesePreprocess_ApplyPatterns(token, next);
}

}

std::string ChinesePreprocess_ReadDigits(std::string_view text) { return ReadEachDigit(text, kDigits); }
std::string ChinesePreprocess_ReadPhoneDigits(std::string_view text) { return ReadEachDigit(text, kPhoneDigits); }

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
        Reading reading = ReadToken(text.substr(at, (isCut ? cut : end) - at), isCut ? std::string_view() : text.substr(end + isClosed));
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
