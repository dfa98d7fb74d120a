#include "util/numbers.h"

#include "util/ascii.h"

#include <algorithm>
#include <array>
#include <bit>
#include <charconv>
#include <cmath>
#include <cstring>

namespace {

constexpr int kMostDigits = 10;  // of 32 bits

// The mask of every stored token set. Files in use depend on it.
constexpr std::uint8_t kScrambleMask = 0xA5;

constexpr auto kSmallNumbers = [] {
    std::array<std::array<char, 3>, 100> texts{};
    for (int n = 0; n < 100; ++n)
    {
        char* digit = texts[n].data();
        if (n >= 10)
            *digit++ = static_cast<char>('0' + n / 10);
        *digit = static_cast<char>('0' + n % 10);
    }
    return texts;
}();

}

const char* GetNumericalString(std::uint32_t value, std::uint32_t* length)
{
    static char digits[kMostDigits + 1];
    const char* text = nullptr;
    if (value < kSmallNumbers.size())
        text = kSmallNumbers[value].data();
    else
    {
        char* first = digits + kMostDigits;
        for (std::uint32_t rest = value; rest > 0; rest /= 10)
            *--first = static_cast<char>('0' + rest % 10);
        text = first;
    }
    if (length)
        *length = static_cast<std::uint32_t>(std::strlen(text));
    return text;
}

std::uint32_t SetDecimal(char* buffer, std::uint32_t value)
{
    char* const end = std::to_chars(buffer, buffer + kMostDigits, value).ptr;
    *end = 0;
    return static_cast<std::uint32_t>(end - buffer);
}

std::uint32_t SetToString_UINT(char* buffer, std::uint32_t capacity, std::uint32_t value)
{
    if (capacity == 0)
        return 0;
    char digits[kMostDigits + 1];
    const std::uint32_t length = SetDecimal(digits, value);
    if (length >= capacity)
    {
        buffer[0] = 0;
        return 0;
    }
    std::memcpy(buffer, digits, length + 1);
    return length;
}

char* ITOA(std::int32_t value, char* buffer, std::int32_t radix)
{
    // 32 digits and a sign are the longest text, in radix 2.
    *std::to_chars(buffer, buffer + 33, value, std::clamp(radix, 2, 36)).ptr = 0;
    return buffer;
}

std::uint32_t SetToUINT_String(std::uint32_t* value, const char* text)
{
    *value = 0;
    std::uint32_t digits = 0;
    for (; digits < kMostDigits && qlv::util::IsAsciiDigit(text[digits]); ++digits)
        *value = *value * 10 + static_cast<std::uint32_t>(text[digits] - '0');
    return digits;
}

float Inverse(float x)
{
    if (x <= -1e19f || x >= 1e19f)
        return 0;
    if (x >= 0 && x < 1e-19f)
        return 1e38f;
    if (x < 0 && x > -1e-19f)
        return -1e38f;
    return 1 / x;
}

std::uint32_t Hash32(std::uint32_t seed, const void* bytes, std::int32_t length)
{
    const auto* byte = static_cast<const std::uint8_t*>(bytes);
    std::uint32_t hash = seed;
    for (std::int32_t i = 0; i < length; ++i)
        hash = hash * 31 + byte[i];
    return hash;
}

void Set_WordToFloatInfo(WordToFloatInfo* info)
{
    const unsigned count = info->m_table_count == 0 ? 255 : info->m_table_count;
    const int indexBits = std::bit_width(count);  // two entries take two bits: stored files rely on it
    const int mantissaBits = 15 - indexBits;
    info->m_index_bits = static_cast<std::uint8_t>(indexBits);
    info->m_mantissa_bits = static_cast<std::uint8_t>(mantissaBits);
    info->m_index_mask = static_cast<std::uint16_t>(0xFFFF << (16 - indexBits));
    info->m_sign_mask = static_cast<std::uint16_t>(1 << mantissaBits);
    info->m_mantissa_mask = static_cast<std::uint16_t>(info->m_sign_mask - 1);
}

void WordToFloat(const WordToFloatInfo* info, std::uint16_t code, float* value)
{
    *value = qlv::util::Unpack(*info, code);
}

void* XOR_MASK(void* block, std::uint32_t length)
{
    auto* byte = static_cast<std::uint8_t*>(block);
    if (byte)
        std::for_each_n(byte, length, [](std::uint8_t& b) { b ^= kScrambleMask; });
    return block;
}

namespace qlv::util {
namespace {

template<class Number>
Number Read(std::string_view text)
{
    text.remove_prefix(std::min(text.find_first_not_of(" \t\n\v\f\r"), text.size()));
    if (text.size() > 1 && text[0] == '+' && text[1] != '-')
        text.remove_prefix(1);
    Number value = 0;
    std::from_chars(text.data(), text.data() + text.size(), value);  // which leaves 0 when it fails
    return value;
}

template<class... Format>
std::string Write(Format... format)
{
    char text[64];  // holds the largest float
    return {text, std::to_chars(std::begin(text), std::end(text), format...).ptr};
}

}

std::int32_t ReadInteger(std::string_view text) { return Read<std::int32_t>(text); }

float ReadFloat(std::string_view text)
{
    const auto value = Read<float>(text);
    return std::isfinite(value) ? value : 0;
}

std::string WriteFixed(float value, int decimals) { return Write(value, std::chars_format::fixed, decimals); }
std::string WriteShort(double value) { return Write(value, std::chars_format::general, 6); }

}
