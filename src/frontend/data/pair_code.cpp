#include "frontend/data/pair_code.h"

#include <algorithm>

namespace qlv::frontend {

bool CPairCode::Load(util::CByteReader& in)
{
    std::uint8_t singles = 0, count = 0;
    std::vector<std::uint16_t> table;
    if (!in.Read(singles) || !in.Read(count) || singles > count || !in.Read(std::uint32_t{count}, table))
        return false;

    m_numbers.clear();
    m_begins.fill(0);
    m_ends_row.fill(false);
    m_ends_row[0] = true;
    for (std::size_t code = 1; code <= count; ++code)
    {
        const std::uint16_t stored = table[code - 1];
        if (code <= singles)
            m_numbers.push_back(stored);
        else
            for (const std::size_t part : {std::size_t{stored} & 0xFF, std::size_t{stored} >> 8})
            {
                if (part == 0 || part >= code)
                    return false;
                for (std::size_t i = m_begins[part]; i < m_begins[part + 1]; ++i)
                    m_numbers.push_back(m_numbers[i]);
            }
        if (m_numbers.size() - m_begins[code] > kLongest)
            return false;
        m_begins[code + 1] = static_cast<std::uint16_t>(m_numbers.size());
        m_ends_row[code] = m_numbers.back() == 0;
    }
    std::fill(m_begins.begin() + count + 1, m_begins.end(), static_cast<std::uint16_t>(m_numbers.size()));
    return true;
}

}
