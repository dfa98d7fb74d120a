// Bounded copies, comparisons and tokenisers over 0-terminated texts. A null
// pointer is answered with 0 or null unless a function says otherwise.
#pragma once

#include <qlv/export.h>

#include <cstdarg>
#include <cstdint>

QLV_C_BEGIN

// Copy with the terminator and answer the length copied. The texts may overlap
// as long as `destination` lies in front.
std::uint32_t STRCPY(char* destination, const char* source);
std::uint32_t WSTRCPY(std::uint16_t* destination, const std::uint16_t* source);

// At most n bytes and a terminator: `destination` needs n + 1 bytes.
std::uint32_t STRNCPY(char* destination, const char* source, std::int32_t n);

void STRCAT(char* destination, const char* source);
void STRNCAT(char* destination, const char* source, std::int32_t n);

char* STRLCHAR(const char* text, char byte);

// Compares two runs of digits as numbers; leading zeros don't count.
int NSTRCMP(const char* a, std::uint32_t lengthA, const char* b, std::uint32_t lengthB);

// Compares the common length; then the longer range is the greater one.
int MEMCMP(const void* a, std::uint32_t lengthA, const void* b, std::uint32_t lengthB);

// Walk through a text: hand in the text first, then null. Each of the three
// keeps one cursor for the whole process and writes 0 over the delimiters, so
// code inside the library splits texts by itself and leaves these to hosts.
char* STRTOK(char* text, char delimiter);
char* STRTOKEX(char* text, std::uint32_t* length, char delimiter);
char* STRTOK2(char* text, char first, char second);

// Copies that the caller releases with free().
char* STRDUP(const char* text);                            // `text` must not be null
char* STRNDUP(const char* text, std::uint32_t n);          // null counts as empty
std::uint16_t* WZNDUP(const std::uint16_t* text, std::uint32_t n);  // exactly n units

// Formats into `size` bytes, terminator included, and answers the length
// written.
std::uint32_t SPRINTF(char* buffer, std::uint32_t size, const char* format, ...)
    __attribute__((format(printf, 3, 4)));

QLV_C_END
