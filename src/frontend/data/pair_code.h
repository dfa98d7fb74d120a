// Rows of numbers in few bytes: each number has a code, and so have two codes that often stand together. A 0 ends a
// row, and may be the end of such a pair.
#pragma once

#include "util/byte_reader.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace qlv::frontend {

class CPairCode
{
public:
    static constexpr std::size_t kLongest = 64;       // numbers behind one code
    static constexpr std::size_t kLongestRow = 1000;  // codes; more come from a damaged one

    // Reads how many codes stand for a number, how many there are, and for each code from 1 on its number or the two
    // codes before it that it joins. False for a damaged table.
    [[nodiscard]] bool Load(util::CByteReader& in);

    // Appends the numbers of a row, and answers where the next one begins.
    template<class Output>
    const char* Append(const char* row, Output& output) const
    {
        const char* const end = EndOf(row);
        for (; row < end; ++row)
            for (const std::uint16_t number : NumbersOf(*row))
                if (number != 0)
                    output.push_back(static_cast<typename Output::value_type>(number));
        return end;
    }

    const char* EndOf(const char* row) const
    {
        const char* end = row;
        while (!m_ends_row[static_cast<std::uint8_t>(*end)] && end < row + kLongestRow)
            ++end;
        return end + 1;
    }

private:
    std::span<const std::uint16_t> NumbersOf(char code) const
    {
        const std::size_t place = static_cast<std::uint8_t>(code);
        return std::span(m_numbers).subspan(m_begins[place], static_cast<std::size_t>(m_begins[place + 1] - m_begins[place]));
    }

    std::vector<std::uint16_t> m_numbers;       // of all codes, one after the other
    std::array<std::uint16_t, 257> m_begins{};  // where those of each code begin
    std::array<bool, 256> m_ends_row{};         // with 0, which no row has: zeros stand behind each block
};

}
