/*
 * Compares, tests and converts zero-terminated texts. The comparisons check for null first and
 * then scan; equals and isTrue build on them, so a null text is never equal or true.
 */
#include "unitsel/service/xml/xstring.h"

#include "util/ascii.h"

#include <algorithm>
#include <cstring>
#include <limits>

namespace qlv::unitsel::utils::xstring {
namespace {

constexpr std::uint32_t kNoLimit = std::numeric_limits<std::uint32_t>::max();

// Bytes from 0x80 up must count as 128 to 255, also where char is signed.
int Fold(char c) { return util::AsciiSmall(static_cast<unsigned char>(c)); }

}

int compareIString(const char* a, const char* b)
{
    return compareNIString(a, b, 0);
}

int compareNIString(const char* a, const char* b, std::uint32_t n)
{
    if (!a || !b)
        return 1;
    // The loop stops at a difference or at the zero that both texts share; without the second test
    // equal texts would be read past their end.
    for (std::uint64_t i = 0; n == 0 || i < n; ++i)
        if (const int difference = Fold(a[i]) - Fold(b[i]); difference != 0 || a[i] == 0)
            return difference;
    return 0;
}

int compareString(const char* a, const char* b)
{
    return a && b ? std::strcmp(a, b) : 1;
}

int compareNString(const char* a, const char* b, std::uint32_t n)
{
    return a && b ? std::strncmp(a, b, n) : 1;
}

bool equals(const char* a, const char* b)
{
    return compareString(a, b) == 0;
}

bool isTrue(const char* text)
{
    return compareIString(text, "true") == 0 || equals(text, "1");
}

std::uint32_t stringLen(const char* text)
{
    return text ? static_cast<std::uint32_t>(std::strlen(text)) : 0;
}

bool isWhiteSpace(char c)
{
    return c == '\t' || c == '\n' || c == '\r' || c == ' ';
}

bool isAllWhiteSpace(const char* text, std::uint32_t n)
{
    for (std::uint32_t i = 0; i < n && text[i]; ++i)
        if (!isWhiteSpace(text[i]))
            return false;
    return true;
}

bool isAllWhiteSpace(const char* text)
{
    return isAllWhiteSpace(text, kNoLimit);
}

int parseSignedInt(const char* text)
{
    const bool negative = *text == '-';
    text += negative || *text == '+';
    // Unsigned, so that long numbers wrap instead of overflowing: 4294967297 ends as 1.
    std::uint32_t number = 0;
    for (; *text >= '0' && *text <= '9'; ++text)
        number = number * 10 + static_cast<std::uint32_t>(*text - '0');
    return static_cast<int>(negative ? 0 - number : number);
}

char* transcode(const char* text)
{
    if (!text)
        return nullptr;
    const std::size_t size = std::strlen(text) + 1;
    // copy_n answers the end of the copy; going back by size, which counts the zero, gives its
    // start.
    return std::copy_n(text, size, new char[size]) - size;
}

void release(char** text)
{
    delete[] *text;
    *text = nullptr;
}

}
