// What digits could be by themselves: a date, a time, a phone number.
#pragma once

#include <string_view>

namespace qlv::korean {

bool IsDigitString(std::string_view text);

// The digits' value; a large one for those that are too long to matter.
int ValueOf(std::string_view digits);

// At most two digits each; exactly two for those that must have them.
bool IsValidMonthDay(std::string_view month, std::string_view day, bool hasLongMonth = false, bool hasLongDay = false);

// A year with month and day, in any usual order.
bool IsDate3(std::string_view a, std::string_view b, std::string_view c);

bool IsTime(std::string_view hour, std::string_view minute);
bool IsTime3(std::string_view hour, std::string_view minute, std::string_view second);

// An area code, or what a mobile number begins with.
bool IsFirstCallNum(std::string_view digits);

// Exchange and line of a phone number.
bool IsPhonenum(std::string_view exchange, std::string_view line);

}
