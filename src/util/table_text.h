// A short text of a constant table, which holds it without a pointer: each process must set all pointers of the library
// before it does anything, and copies the memory pages that they lie in.
#pragma once

#include <algorithm>
#include <array>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <string_view>

namespace qlv::util {

class CTableText
{
public:
    constexpr CTableText() = default;

    template<std::convertible_to<std::string_view> Text>
    constexpr CTableText(const Text& source)
    {
        const std::string_view text = source;
        m_size = static_cast<std::uint8_t>(text.size());
        std::ranges::copy(text, m_bytes.begin());
    }

    constexpr operator std::string_view() const { return {m_bytes.data(), m_size}; }
    constexpr std::size_t size() const { return m_size; }

private:
    std::uint8_t m_size = 0;
    std::array<char, 7> m_bytes{};  // a table with a longer text doesn't compile
};

}
