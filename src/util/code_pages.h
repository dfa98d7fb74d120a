// From UTF-8 to the code pages of the Korean and Mandarin engines. Characters
// without a code are dropped; the output is never longer than the input.
#pragma once

#include <qlv/export.h>

#include <cstdint>

QLV_C_BEGIN

// To GB18030's one- and two-byte codes; traditional characters come out
// simplified.
void ConvertUtf8ToGb18030(const char* text, char* output);

void ConvertUtf8ToEuckr(const char* text, char* output);

// Appends one character of 1 to 3 bytes to `output` and answers `size`.
std::int32_t ConvertUtf8CharToEuckr(const char* character, char* output, std::int32_t size);

// One character's other form; itself if it has none.
unsigned int Simplified_to_Traditional(unsigned int codePoint);
unsigned int Traditional_to_Simplified(unsigned int codePoint);

QLV_C_END
