// Decides how one number is said, by what it counts and what else stands around it: 스무 in 20살, 이십 in 20원, digit by
// digit in a code. Works on the number's morpheme (part of speech NN, reading class '0' to '3').
#pragma once

#include "korean/text/pronunciation/morphemes.h"
#include "korean/text/types/elist.h"

#include <string>
#include <string_view>

namespace qlv::korean {

// Modes that only expressions of several numbers ask for; reading_modes.h has the others.
enum : char
{
    kInExpression = 'n',
    kAsDigits = 'd',
    kNative = 'k',
};

// The neighbours are those next to the number. Both may be null.
std::string ReadNumber(int speaker, ElistMorph& number, ElistMorph* before, ElistMorph* behind, char mode);

// With a text in front; for units such as 시속.
std::string ReadNumberSimple(int speaker, const ElistMorph& number, std::string_view prefix);

// ---- What is counted ----

// How numbers are counted before a word, by the dictionary of counters.
enum : int
{
    kNativeCounter = 1,
    kEnglishCounter = 2,
    kDigitCounter = 3,
    kChineseCounter = 4,
    kNativeCounterTo99 = 5,
};

// What a counter asks for; looked up when first needed.
void FindCounterFeature(const ElistMorph& number, const ElistMorph* before, ElistMorph& counter);

inline bool IsNativeCounter(const ElistMorph& counter)
{
    return counter.pronunciationFeature == kNativeCounter || counter.pronunciationFeature == kNativeCounterTo99;
}

// 세 개, but 삼 원.
bool IsKoreanNumber(const ElistMorph* before, const ElistMorph* behind, std::string_view digits);

// By what it counts.
std::string ReadBefore(int speaker, const ElistMorph& number, const std::string& digits, const ElistMorph* before, ElistMorph& counter);

// ---- What stands around numbers ----

// Has neither a comma nor a point.
inline bool IsPlain(const ElistMorph* m) { return IsClass(m, '0'); }

inline std::string WithoutCommas(std::string text)
{
    std::erase(text, ',');
    return text;
}

bool IsTilde(const ElistMorph* m);

// 8/5(월), 8.5(월)
bool IsBeforeWeekday(const ElistMorph& day);

// The noun that something is said of: 확률은, or 확률 by itself.
const ElistMorph* TopicOf(const ElistMorph* before);

}
