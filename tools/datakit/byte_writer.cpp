#include "datakit/byte_writer.h"

#include <cassert>

namespace qlv::datakit {

void CByteWriter::Text(std::string_view text)
{
    Append(std::as_bytes(std::span(text)));
}

void CByteWriter::TextZ(std::string_view text)
{
    Text(text);
    U8(0);
}

void CByteWriter::Append(std::span<const std::byte> bytes)
{
    m_bytes.insert(m_bytes.end(), bytes.begin(), bytes.end());
}

void CByteWriter::PatchU32(std::size_t offset, std::uint32_t value)
{
    assert(offset + 4 <= m_bytes.size());
    for (int i = 0; i < 4; ++i)
        m_bytes[offset + i] = static_cast<std::byte>(value >> (8 * i));
}

void CByteWriter::Number(std::uint32_t value, int size)
{
    for (int i = 0; i < size; ++i)
        m_bytes.push_back(static_cast<std::byte>(value >> (8 * i)));
}

}
