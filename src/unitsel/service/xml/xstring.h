// Names, attributes and numbers as the unit-selection engine reads them. Comparisons go byte
// by byte, and "ignoring case" folds A to Z only. A null text differs from every text.
#pragma once

#include <cstdint>

namespace qlv::unitsel::utils::xstring {

// Ignoring case: the difference of the first bytes that differ, 0 for equal texts.
int compareIString(const char* a, const char* b);
int compareNIString(const char* a, const char* b, std::uint32_t n);  // n bytes at most; 0 sets no limit

int compareString(const char* a, const char* b);
int compareNString(const char* a, const char* b, std::uint32_t n);
bool equals(const char* a, const char* b);

// "true" in any letter case, or "1"; null isn't.
bool isTrue(const char* text);

std::uint32_t stringLen(const char* text);  // 0 for null

// Tab, line feed, carriage return and blank are white space.
bool isWhiteSpace(char c);
bool isAllWhiteSpace(const char* text, std::uint32_t n);  // of the first n bytes; `text` must not be null
bool isAllWhiteSpace(const char* text);

// The number at the very start, with or without a sign, modulo 2^32; 0 when there is none.
int parseSignedInt(const char* text);

// A copy that the caller frees with release, which also clears the pointer.
char* transcode(const char* text);
void release(char** text);

}
