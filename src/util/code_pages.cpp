#include "util/code_pages.h"

#include "util/character_map.h"

#include <cstring>

using namespace qlv::util;

namespace {

constexpr std::uint8_t Byte(char c) { return static_cast<std::uint8_t>(c); }

char* WriteCode(char* out, std::uint16_t code)
{
    if (code == 0)
        return out;
    out[0] = static_cast<char>(code >> 8);
    out[1] = static_cast<char>(code);
    return out + 2;
}

// The value of a character of `size` 2 or 3; its lead byte tells which.
std::uint32_t Decode(const char* c, int size)
{
    return size == 2 ? (Byte(c[0]) & 0x1Fu) << 6 | (Byte(c[1]) & 0x3Fu)
                     : (Byte(c[0]) & 0x0Fu) << 12 | (Byte(c[1]) & 0x3Fu) << 6 | (Byte(c[2]) & 0x3Fu);
}

// Moves on by `size` bytes, but never past the terminator.
const char* Skip(const char* text, int size)
{
    while (size-- > 0 && *text)
        ++text;
    return text;
}

bool IsWhole(const char* text, int size)
{
    return text[1] && (size == 2 || text[2]);
}

std::uint16_t GbCode(std::uint32_t c)
{
    const std::uint16_t simplified = kGb2312OfTraditionalMap[c];
    return simplified ? simplified : kGb18030Map[c];
}

// 0 for a longer form than the character needs, and for bytes that don't continue it.
std::uint16_t EucKrCode(const char* character, int size)
{
    for (int i = 1; i < size; ++i)
        if ((Byte(character[i]) & 0xC0) != 0x80)
            return 0;
    const std::uint32_t c = Decode(character, size);
    return size == 3 && c < 0x800 ? 0 : kEucKrMap[c];
}

}

void ConvertUtf8ToGb18030(const char* text, char* output)
{
    while (*text)
    {
        const std::uint8_t lead = Byte(*text);
        if (lead < 0x80)
        {
            *output++ = *text++;
            continue;
        }
        const int size = lead >= 0xF8 || lead < 0xC0 ? 1 : lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : 2;
        if ((size == 2 || size == 3) && IsWhole(text, size))
            output = WriteCode(output, GbCode(Decode(text, size)));
        text = Skip(text, size);
    }
    *output = 0;
}

void ConvertUtf8ToEuckr(const char* text, char* output)
{
    while (*text)
    {
        const std::uint8_t lead = Byte(*text);
        if (lead < 0x80)
        {
            *output++ = *text++;
            continue;
        }
        // A stray byte takes the three after it along.
        const int size = (lead & 0xE0) == 0xC0 ? 2 : (lead & 0xF0) == 0xE0 ? 3 : 4;
        if (size < 4 && IsWhole(text, size))
            output = WriteCode(output, EucKrCode(text, size));
        text = Skip(text, size);
    }
    *output = 0;
}

std::int32_t ConvertUtf8CharToEuckr(const char* character, char* output, std::int32_t size)
{
    output += std::strlen(output);
    if (size == 1)
        *output++ = *character;
    else if ((size == 2 || size == 3) && character[0] && IsWhole(character, size))
        output = WriteCode(output, EucKrCode(character, size));
    *output = 0;
    return size;
}

unsigned int Simplified_to_Traditional(unsigned int codePoint)
{
    const std::uint16_t traditional = kTraditionalMap[codePoint];
    return traditional ? traditional : codePoint;
}

unsigned int Traditional_to_Simplified(unsigned int codePoint)
{
    const std::uint16_t simplified = kSimplifiedMap[codePoint];
    return simplified ? simplified : codePoint;
}
