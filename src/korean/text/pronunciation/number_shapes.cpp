#include "korean/text/pronunciation/number_shapes.h"

#include "korean/text/codes/ks_text.h"

#include <algorithm>

namespace qlv::korean {

namespace {

// The last day of each month.
constexpr int Date_Limit[] = {0, 31, 29, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};

constexpr std::string_view HANDPHONE = "011,016,017,018,019,010";
constexpr std::string_view DDDNUM = "02,031,032,033,041,042,043,051,052,053,054,055,061,062,063,064,080,060";

bool IsMonth(int value) { return value >= 1 && value <= 12; }
bool IsDay(int value) { return value >= 1 && value <= 31; }
bool IsYear(std::string_view digits) { return digits.size() == 4 && digits[0] != '0'; }

}

bool IsDigitString(std::string_view text)
{
    return std::ranges::all_of(text, [](char c) { return c >= '0' && c <= '9'; });
}

int ValueOf(std::string_view digits)
{
    constexpr int kLarge = 1'000'000;
    int value = 0;
    for (const char digit : digits)
        value = std::min(value * 10 + (digit - '0'), kLarge);
    return value;
}

bool IsValidMonthDay(std::string_view month, std::string_view day, bool hasLongMonth, bool hasLongDay)
{
    const auto fits = [](std::string_view digits, bool isLong) {
        return IsDigitString(digits) && (isLong ? digits.size() == 2 : digits.size() <= 2);
    };
    if (!fits(month, hasLongMonth) || !fits(day, hasLongDay))
        return false;
    const int m = ValueOf(month), d = ValueOf(day);
    return IsMonth(m) && d >= 1 && d <= Date_Limit[m];
}

bool IsDate3(std::string_view a, std::string_view b, std::string_view c)
{
    if (!IsDigitString(a) || !IsDigitString(b) || !IsDigitString(c))
        return false;
    const int A = ValueOf(a), B = ValueOf(b), C = ValueOf(c);
    const bool areShort = b.size() <= 2 && (IsYear(a) ? c : a).size() <= 2;
    if (IsYear(a) && areShort && IsMonth(B) && C >= 1 && C <= Date_Limit[B])
        return true;
    if (IsYear(c) && areShort && IsMonth(A) && B >= 1 && B <= Date_Limit[A])
        return true;
    const bool endsWithYear = c.size() == 4, beginsWithYear = a.size() == 4 && IsMonth(B) && IsDay(C);
    if (!IsDay(A))
        return beginsWithYear;
    if (!IsMonth(B) && !(IsMonth(A) && IsDay(B)))
        return false;
    return endsWithYear || beginsWithYear;
}

bool IsTime(std::string_view hour, std::string_view minute)
{
    return IsDigitString(hour) && IsDigitString(minute) && hour.size() <= 2 && minute.size() == 2 &&
           ValueOf(hour) <= 24 && ValueOf(minute) < 60;
}

bool IsTime3(std::string_view hour, std::string_view minute, std::string_view second)
{
    return IsTime(hour, minute) && IsTime("0", second);
}

bool IsFirstCallNum(std::string_view digits) { return IsListed(digits, DDDNUM) || IsListed(digits, HANDPHONE); }

bool IsPhonenum(std::string_view exchange, std::string_view line)
{
    return IsDigitString(exchange) && IsDigitString(line) && ValueOf(exchange) <= 9999 && line.size() == 4;
}

}
