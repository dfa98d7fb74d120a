// A morpheme, a word or a head of one: a text that lies in its record, so that an analysis
// with hundreds of them allocates nothing.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <string_view>

namespace qlv::korean {

class CShortText
{
public:
    static constexpr std::size_t kLimit = 64;

    CShortText() = default;

    // False, and no change, for a text beyond the limit.
    [[nodiscard]] bool Assign(std::string_view text)
    {
        if (text.size() > kLimit)
            return false;
        std::memcpy(m_bytes, text.data(), text.size());
        m_size = static_cast<std::uint8_t>(text.size());
        return true;
    }
    [[nodiscard]] bool Append(std::string_view text)
    {
        if (text.size() > kLimit - m_size)
            return false;
        std::memcpy(m_bytes + m_size, text.data(), text.size());
        m_size = static_cast<std::uint8_t>(m_size + text.size());
        return true;
    }

    std::size_t size() const { return m_size; }
    bool empty() const { return m_size == 0; }
    char* data() { return m_bytes; }
    const char* data() const { return m_bytes; }
    operator std::string_view() const { return {m_bytes, m_size}; }

private:
    std::uint8_t m_size = 0;
    char m_bytes[kLimit];
};

}
