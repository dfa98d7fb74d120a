// Reads digits as phones: 12 as 십이, 열두, 일 이 or twelve. Speakers differ in where they
// pause and what they slur. Which reading a number gets is decided in counted_numbers.h.
#pragma once

#include "korean/text/pronunciation/junctions.h"

#include <string>
#include <string_view>

namespace qlv::korean {

// 0 is 영 in numbers and 공 in codes.
enum class Zero { Yeong, Gong };

// Sino-Korean, with units up to 해; longer numbers digit by digit. The second style slurs
// more: 십육 is 심뉵.
enum class ChineseStyle { Careful = 0, Slurred = 1 };
std::string ReadChineseNumber1(int speaker, std::string_view digits, ChineseStyle style = ChineseStyle::Careful);

// Native: before a counter (스무 살) up to 29 or 99, and by itself (스물) up to 99; then
// Sino-Korean.
enum class NativeUpTo { TwentyNine, NinetyNine };
std::string ReadKoreanNumber(int speaker, std::string_view digits, NativeUpTo most = NativeUpTo::TwentyNine);
std::string ReadKoreanNumber2(int speaker, std::string_view digits);

// One by one, in the speaker's own way.
std::string ReadNumber_OneByOne(int speaker, std::string_view digits, Zero zero);

// One by one in groups, for long codes.
std::string ReadChineseNumber3(std::string_view digits, Zero zero);

std::string ReadEnglishCardinal1(std::string_view digits);

}
