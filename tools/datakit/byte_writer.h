// Collects little-endian numbers and texts for a file in memory.
#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace qlv::datakit {

using Bytes = std::vector<std::byte>;

// Of numbers in a row, or of a text.
Bytes ToBytes(const auto& range) requires requires { range.data(); }
{
    const auto bytes = std::as_bytes(std::span(range));
    return {bytes.begin(), bytes.end()};
}
inline Bytes ToBytes(const char* text) { return ToBytes(std::string_view(text)); }

// As files store it.
std::uint32_t Size32(const auto& container) { return static_cast<std::uint32_t>(container.size()); }

class CByteWriter
{
public:
    void U8(std::uint8_t value) { Number(value, 1); }
    void U16(std::uint16_t value) { Number(value, 2); }
    void U32(std::uint32_t value) { Number(value, 4); }
    void F32(float value) { U32(std::bit_cast<std::uint32_t>(value)); }
    void F64(double value) { Append(std::as_bytes(std::span(&value, 1))); }
    void Text(std::string_view text);         // without a terminator
    void TextZ(std::string_view text);        // with a terminator
    void Append(std::span<const std::byte> bytes);

    // Writes over four bytes written before, for sizes known only at the end.
    void PatchU32(std::size_t offset, std::uint32_t value);

    std::size_t Size() const { return m_bytes.size(); }
    const Bytes& Get() const { return m_bytes; }
    Bytes Take() { return std::move(m_bytes); }

private:
    void Number(std::uint32_t value, int size);

    Bytes m_bytes;
};

}
