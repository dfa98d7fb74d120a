// UTF-8 character by character, comparison without regard to case, and the type
// of each character. UTF-8 is read in its old, longer form: 1 to 6 bytes for 31
// bits. Invalid bytes never stop a walk; each function says how it passes them.
#pragma once

#include "util/ascii.h"

#include <qlv/export.h>

#include <cstdint>

QLV_C_BEGIN

// By the lead byte: 1 to 6, or 0 for a byte that can't lead.
std::int32_t UTF8_GetCharacterSize(const char* text);

// Decodes one character and answers its size, 0 for an invalid one. The
// terminator is a character of size 1 and value 0. `codePoint` may be null.
std::int32_t UTF8_to_UNICODE(std::uint32_t* codePoint, const char* text);

// Writes the character and a terminator (up to 7 bytes) and answers its size.
// `buffer` may be null.
std::int32_t UNICODE_to_UTF8(char* buffer, std::uint32_t codePoint);

std::int32_t UTF8_GetNumberOfUnicodes(const char* text);

// The size of each character of the first `length` bytes; answers their number,
// 0 if anything there is invalid or cut off.
std::int32_t UTF8_GetSizesOfCharacters(std::int32_t* sizes, const char* text, std::int32_t length);

// Where each character starts and how long it is. The caller frees both arrays.
typedef struct UTF8StringInfo
{
    std::int32_t m_count;
    const char** m_starts;
    std::int32_t* m_sizes;
} UTF8StringInfo;

// `sizes` is scratch with room for `length` numbers. Answers 0, 1000001 without
// memory or 1000002 without a valid character.
std::uint32_t UTF8_GetStringInfo(UTF8StringInfo* info, std::int32_t* sizes, const char* text, std::uint32_t length);

// Copy one character and a terminator into 7 bytes, the one at `text` or the one
// that ends before `position`, and answer its size, 0 if there is none.
std::int32_t UTF8_CopyCharacter_Forward(char* buffer, const char* text);
std::int32_t UTF8_CopyCharacter_Backward(char* buffer, const char* position, std::int32_t available);

// Reads one letter, in lower case, as the single byte that letter-to-sound rules
// know it by, and moves the cursor on. 0 for a letter without such a byte.
std::uint8_t UTF8_GetLowerCase_ISO8859(const char** text, std::uint32_t language);

// -1, 0 or 1, without regard to case; null comes first. STRNICMP looks at n
// bytes of each text.
int STRICMP(const char* a, const char* b);
int STRNICMP(const char* a, const char* b, std::int32_t n);

// 1 when the text is longer than the suffix (STRIRSTR) or prefix (STRILSTR) and
// has it, without regard to case.
int STRIRSTR(const char* text, std::uint32_t length, const char* suffix, std::uint32_t suffixLength);
int STRILSTR(const char* text, std::uint32_t length, const char* prefix, std::uint32_t prefixLength);

int UNICODE_STRCMP(const std::uint32_t* a, const std::uint32_t* b);

// Constant texts: "0" to "29", "A" to "Z", "a" to "z"; null for other numbers.
const char* UNICODE_GetUTF8_DIGIT(std::uint32_t number);
const char* UNICODE_GetUTF8_BASICLATIN_UpperCase(std::uint32_t letter);
const char* UNICODE_GetUTF8_BASICLATIN_LowerCase(std::uint32_t letter);

// What comparisons take the character for: lower case, katakana for hiragana,
// ordinary letters for full-width and mathematical ones.
std::uint32_t UNICODE_GetLowerCase(std::uint32_t codePoint);

// The type code of a character, 0 for one that has none. With bit 0 of `flags` a
// full-width, half-width or mathematical form is first replaced by the ordinary
// character, in place.
std::uint32_t UNICODE_GetType(std::uint32_t* codePoint, std::uint8_t flags);

typedef struct UnicodeComponents
{
    std::uint32_t m_others;
    std::uint32_t m_digits;
    std::uint32_t m_hangul;
    std::uint32_t m_latin;
    std::uint32_t m_cyrillic;
    std::uint32_t m_han;
    std::uint32_t m_kana;
    std::uint32_t m_devanagari;
    std::uint32_t m_greek;
    std::uint32_t m_arabic;
    std::uint32_t m_thai;
} UnicodeComponents;

// Counts the characters of a text by script; 0 for a null argument.
std::uint32_t UNICODE_AnalyzeComponents(const char* text, UnicodeComponents* components);

// Sorts what lies behind `context` through callbacks. Answers 0 without memory,
// for equal elements unless `allowEqual`, and, with `verify`, if the result is
// out of order.
typedef int (*SortCompare)(void* context, std::uint32_t i, std::uint32_t j, void* user);
typedef void (*SortSwap)(void* context, std::uint32_t i, std::uint32_t j);
std::uint32_t Sort_tree(void* context, std::uint32_t count, SortCompare compare, SortSwap swap, void* user,
                        std::uint32_t verify, std::uint32_t allowEqual);

QLV_C_END

namespace qlv::util {

// STRICMP, which also tells how many bytes of the second text stand before the first character that differs.
int CompareInAnyCase(const char* a, const char* b, std::size_t& same);

// STRICMP for a search in a list, where most texts differ in their first letter: that needs no call.
inline int CompareInList(const char* a, const char* b)
{
    const int x = AsciiSmall(*a), y = AsciiSmall(*b);
    return x > 0 && y > 0 && x != y ? x - y : STRICMP(a, b);
}

// The halves of a character above U+FFFF in UTF-16.
constexpr bool IsHighSurrogate(std::uint32_t unit) { return (unit & 0xFFFFFC00) == 0xD800; }
constexpr bool IsLowSurrogate(std::uint32_t unit) { return (unit & 0xFFFFFC00) == 0xDC00; }

}
