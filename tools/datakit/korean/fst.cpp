#include "datakit/korean/fst.h"

#include <algorithm>
#include <cstdint>
#include <stdexcept>

namespace qlv::datakit {

namespace {

constexpr std::uint32_t kEnd = 0xFFFFFFFF;

// A state with base s has its transition on byte c in cell s + c, and its mark in cell s if
// a key ends there. No two states share a base, so a cell's label tells whose it is.
class CFstWriter
{
public:
    explicit CFstWriter(const std::vector<std::string>& keys) : m_keys(keys)
    {
        Reserve(0);
        m_isBase[0] = true;
        Place(0, 0, static_cast<std::uint32_t>(keys.size()), 0);
        m_cells.resize(m_last + 1);
    }

    Bytes Take() const
    {
        CByteWriter out;
        for (const Cell& cell : m_cells)
        {
            out.U32(cell.labelAndCount);
            out.U32(cell.base);
        }
        return out.Take();
    }

private:
    struct Cell
    {
        std::uint32_t labelAndCount = 0, base = 0;
    };

    // Grows so that all transitions of a state with this base have a cell.
    void Reserve(std::uint32_t base)
    {
        if (base + 256 < m_isUsed.size())
            return;
        const std::size_t size = (base + 256) * 2;
        m_cells.resize(size);
        m_isUsed.resize(size);
        m_isBase.resize(size);
    }

    void Use(std::uint32_t cell)
    {
        m_isUsed[cell] = true;
        m_last = std::max(m_last, cell);
    }

    std::uint8_t Byte(std::uint32_t key, std::size_t depth) const { return static_cast<std::uint8_t>(m_keys[key][depth]); }

    std::uint32_t FindBase(const std::vector<std::uint8_t>& labels, bool isFinal)
    {
        // States of one kind search on where the last one found a place; those that join
        // many transitions seldom fit into old gaps.
        std::uint32_t& start = m_start[std::min<std::size_t>(labels.size(), kKinds - 1)];
        std::uint32_t tries = 0;
        for (std::uint32_t base = start;; ++base)
        {
            Reserve(base);
            const bool fits = !m_isBase[base] && !(isFinal && m_isUsed[base]) &&
                              std::none_of(labels.begin(), labels.end(), [&](std::uint8_t c) { return m_isUsed[base + c]; });
            if (fits)
            {
                if (tries > kManyTries)
                    start = base;
                return base;
            }
            ++tries;
        }
    }

    // The state that the keys from `first` to before `last` have in common.
    void Place(std::uint32_t base, std::uint32_t first, std::uint32_t last, std::size_t depth)
    {
        const std::uint32_t begin = first;
        if (first < last && m_keys[first].size() == depth)
        {
            m_cells[base] = {1, kEnd};
            Use(base);
            ++first;
        }
        struct Way
        {
            std::uint8_t label;
            std::uint32_t first, last;
        };
        std::vector<Way> ways;
        while (first < last)
        {
            std::uint32_t end = first + 1;
            while (end < last && Byte(end, depth) == Byte(first, depth))
                ++end;
            ways.push_back({Byte(first, depth), first, end});
            Use(base + ways.back().label);
            first = end;
        }
        for (const Way& way : ways)
        {
            std::vector<std::uint8_t> labels;
            const bool isFinal = m_keys[way.first].size() == depth + 1;
            for (std::uint32_t key = way.first + isFinal; key < way.last; ++key)
                if (labels.empty() || labels.back() != Byte(key, depth + 1))
                    labels.push_back(Byte(key, depth + 1));
            const std::uint32_t next = FindBase(labels, isFinal);
            m_isBase[next] = true;
            m_cells[base + way.label] = {way.label | (way.first - begin) << 8, next};
            Place(next, way.first, way.last, depth + 1);
        }
    }

    static constexpr std::size_t kKinds = 8;
    static constexpr std::uint32_t kManyTries = 64;

    const std::vector<std::string>& m_keys;
    std::vector<Cell> m_cells;
    std::vector<bool> m_isUsed, m_isBase;
    std::uint32_t m_start[kKinds] = {1, 1, 1, 1, 1, 1, 1, 1};
    std::uint32_t m_last = 0;
};

}

Bytes WriteFst(const std::vector<std::string>& keys)
{
    for (std::size_t i = 0; i < keys.size(); ++i)
        if ((i > 0 && keys[i - 1] >= keys[i]) || keys[i].find('\0') != std::string::npos)
            throw std::invalid_argument("the keys of a dictionary must ascend: \"" + keys[i] + "\"");
    if (keys.size() >= 1u << 23)
        throw std::invalid_argument("too many keys for a dictionary");
    return CFstWriter(keys).Take();
}

}
