#include "util/strings.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>

std::uint32_t STRCPY(char* destination, const char* source)
{
    if (!destination || !source)
        return 0;
    const std::size_t length = std::strlen(source);
    std::memmove(destination, source, length + 1);
    return static_cast<std::uint32_t>(length);
}

std::uint32_t WSTRCPY(std::uint16_t* destination, const std::uint16_t* source)
{
    if (!destination || !source)
        return 0;
    std::uint32_t length = 0;
    while ((destination[length] = source[length]) != 0)
        ++length;
    return length;
}

std::uint32_t STRNCPY(char* destination, const char* source, std::int32_t n)
{
    if (!destination || !source)
        return 0;
    const std::size_t length = n > 0 ? strnlen(source, n) : 0;
    std::memmove(destination, source, length);
    destination[length] = 0;
    return static_cast<std::uint32_t>(length);
}

void STRCAT(char* destination, const char* source)
{
    if (destination)
        STRCPY(destination + std::strlen(destination), source);
}

void STRNCAT(char* destination, const char* source, std::int32_t n)
{
    if (destination)
        STRNCPY(destination + std::strlen(destination), source, n);
}

char* STRLCHAR(const char* text, char byte)
{
    return text && byte ? const_cast<char*>(std::strchr(text, byte)) : nullptr;
}

int NSTRCMP(const char* a, std::uint32_t lengthA, const char* b, std::uint32_t lengthB)
{
    for (; lengthA > 0 && *a == '0'; --lengthA)
        ++a;
    for (; lengthB > 0 && *b == '0'; --lengthB)
        ++b;
    if (lengthA != lengthB)
        return lengthA > lengthB ? 1 : -1;
    for (; lengthA > 0 && *a && *b; --lengthA, ++a, ++b)
        if (*a != *b)
            return static_cast<unsigned char>(*a) - static_cast<unsigned char>(*b);
    return 0;
}

int MEMCMP(const void* a, std::uint32_t lengthA, const void* b, std::uint32_t lengthB)
{
    const auto* x = static_cast<const unsigned char*>(a);
    const auto* y = static_cast<const unsigned char*>(b);
    const auto [p, q] = std::mismatch(x, x + std::min(lengthA, lengthB), y);
    if (p != x + std::min(lengthA, lengthB))
        return *p - *q;
    return lengthA == lengthB ? 0 : lengthA > lengthB ? 1 : -1;
}

namespace {

// One step of a walk: answers the token at the cursor, or at `text` if given,
// and moves the cursor behind the delimiter that `find` answers. A delimiter that
// ends the text leaves no empty token behind.
template<class Find>
char* NextToken(char*& cursor, char* text, std::size_t delimiterLength, Find find)
{
    char* const token = text ? text : cursor;
    cursor = nullptr;
    if (!token || !*token)
        return nullptr;
    if (char* const end = find(token))
    {
        *end = 0;
        cursor = end + delimiterLength;
    }
    return token;
}

}

char* STRTOK(char* text, char delimiter)
{
    static char* cursor = nullptr;
    return NextToken(cursor, text, 1, [=](char* from) { return STRLCHAR(from, delimiter); });
}

char* STRTOKEX(char* text, std::uint32_t* length, char delimiter)
{
    static char* cursor = nullptr;
    char* const token = NextToken(cursor, text, 1, [=](char* from) { return STRLCHAR(from, delimiter); });
    *length = token ? static_cast<std::uint32_t>(std::strlen(token)) : 0;
    return token;
}

char* STRTOK2(char* text, char first, char second)
{
    static char* cursor = nullptr;
    return NextToken(cursor, text, 2, [=](char* from) {
        const char pair[] = {first, second, 0};
        return first && second ? std::strstr(from, pair) : nullptr;
    });
}

char* STRDUP(const char* text)
{
    return STRNDUP(text, static_cast<std::uint32_t>(std::strlen(text)));
}

char* STRNDUP(const char* text, std::uint32_t n)
{
    const std::size_t length = text ? strnlen(text, n) : 0;
    // The caller may count on n + 1 bytes, whatever the text's length.
    auto* copy = static_cast<char*>(std::calloc(std::size_t{n} + 1, 1));
    if (copy && length > 0)
        std::memcpy(copy, text, length);
    return copy;
}

std::uint16_t* WZNDUP(const std::uint16_t* text, std::uint32_t n)
{
    auto* copy = static_cast<std::uint16_t*>(std::calloc(std::size_t{n} + 1, sizeof *text));
    if (copy && text)
        std::copy_n(text, n, copy);
    return copy;
}

std::uint32_t SPRINTF(char* buffer, std::uint32_t size, const char* format, ...)
{
    if (size == 0)
        return 0;
    std::va_list arguments;
    va_start(arguments, format);
    const int length = std::vsnprintf(buffer, size, format, arguments);
    va_end(arguments);
    if (length < 0)
    {
        buffer[0] = 0;
        return 0;
    }
    return std::min(static_cast<std::uint32_t>(length), size - 1);
}
