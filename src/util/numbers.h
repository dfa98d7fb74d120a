// Numbers to and from text, the guarded reciprocal, the hash of the voice
// configuration, and floats stored in 16 bits.
#pragma once

#include <qlv/export.h>

#include <bit>
#include <cstdint>
#include <string>
#include <string_view>

QLV_C_BEGIN

// The number in decimal. From 100 on it stands in a buffer that the next such
// call writes over. `length` may be null.
const char* GetNumericalString(std::uint32_t value, std::uint32_t* length);

std::uint32_t SetDecimal(char* buffer, std::uint32_t value);  // needs 11 bytes
std::uint32_t SetToString_UINT(char* buffer, std::uint32_t capacity, std::uint32_t value);  // empty if it doesn't fit
char* ITOA(std::int32_t value, char* buffer, std::int32_t radix);

// Reads up to 10 leading digits, modulo 2^32; answers how many.
std::uint32_t SetToUINT_String(std::uint32_t* value, const char* text);

// 1 / x that stays finite: 1e38 with x's sign near 0, and 0 for a huge x.
float Inverse(float x);

// hash = hash * 31 + byte. It finds damage and guards nothing.
std::uint32_t Hash32(std::uint32_t seed, const void* bytes, std::int32_t length);

// How the floats of one stored stream are packed: an index into a table of
// exponents, a sign bit and a mantissa.
typedef struct WordToFloatInfo
{
    std::uint16_t m_index_mask;
    std::uint16_t m_sign_mask;
    std::uint16_t m_mantissa_mask;
    std::uint8_t m_index_bits;
    std::uint8_t m_mantissa_bits;
    std::uint8_t m_table_count;   // 0 stands for 256
    std::uint32_t m_table_bytes;
    std::uint8_t m_exponents[256];
} WordToFloatInfo;

// Derives masks and bit counts from the table's count.
void Set_WordToFloatInfo(WordToFloatInfo* info);
void WordToFloat(const WordToFloatInfo* info, std::uint16_t code, float* value);

// Scrambles or restores the block in place and answers it.
void* XOR_MASK(void* block, std::uint32_t length);

QLV_C_END

// With a point as decimal separator, whatever the locale of the host.
namespace qlv::util {

// What WordToFloat answers, for loops over many.
inline float Unpack(const WordToFloatInfo& info, std::uint16_t code)
{
    const std::uint32_t sign = static_cast<std::uint32_t>((code & info.m_sign_mask) >> info.m_mantissa_bits) << 31;
    const std::uint32_t exponent = info.m_exponents[(code & info.m_index_mask) >> (16 - info.m_index_bits)];
    const std::uint32_t mantissa = static_cast<std::uint32_t>(code & info.m_mantissa_mask) << (23 - info.m_mantissa_bits);
    return std::bit_cast<float>(sign | exponent << 23 | mantissa);
}

// The number with which a text begins, blanks before it and a plus sign allowed. 0 if
// there is none or no such number can be held; ReadFloat knows no infinity.
std::int32_t ReadInteger(std::string_view text);
float ReadFloat(std::string_view text);

std::string WriteFixed(float value, int decimals);
std::string WriteShort(double value);  // with six digits at most: 0.5, 1.23457e+06

}
