/*
 * Walks a trie whose cells are used where they lie in the file's bytes. A lookup starts at state 0
 * and adds up the counts of the cells it passes; if it ends in a final state, the sum is the key's
 * rank. Hash2String undoes these sums to get from a rank to its key. The number of entries is
 * counted once, on construction, and bounds the ranks that lookups answer, even for a damaged
 * file.
 */
#include "korean/text/codes/fst.h"

#include <utility>

namespace qlv::korean {

namespace {

std::uint8_t Label(const FstCell& cell) { return static_cast<std::uint8_t>(cell.labelAndCount); }
// The upper 24 bits, with their sign: 0x262 is the label 'b' with the count 2.
std::int32_t Count(const FstCell& cell) { return static_cast<std::int32_t>(cell.labelAndCount) >> 8; }

}

// CountEntries() reads m_file, so that member must stay declared before m_entries.
CFst::CFst(CFileBytes file) : m_file(std::move(file)), m_entries(CountEntries())
{
}

const FstCell* CFst::Step(std::uint32_t state, std::uint8_t byte) const
{
    const std::size_t index = std::size_t{state} + byte;
    const std::span<const FstCell> cells = Cells();
    if (index >= cells.size())
        return nullptr;
    const FstCell& cell = cells[index];
    // States overlap in the array, so the cell in reach may belong to another state; only a
    // matching label shows that it is this one's.
    return Label(cell) == byte && cell.base != 0 && cell.base != kNoEntry ? &cell : nullptr;
}

bool CFst::IsFinal(std::uint32_t state) const
{
    return state < Cells().size() && Cells()[state].base == kNoEntry;
}

std::uint32_t CFst::String2Hash(std::initializer_list<std::string_view> pieces) const
{
    std::uint32_t state = 0, sum = 0;
    for (const std::string_view piece : pieces)
        for (const char c : piece)
        {
            const FstCell* cell = c ? Step(state, static_cast<std::uint8_t>(c)) : nullptr;
            if (!cell)
                return kNoEntry;
            sum += static_cast<std::uint32_t>(Count(*cell));
            state = cell->base;
        }
    return IsFinal(state) && sum < m_entries ? sum : kNoEntry;
}

std::uint32_t CFst::String2LongestMatchedHash(std::string_view text) const
{
    std::uint32_t state = 0, sum = 0, best = kNoEntry;
    for (const char c : text)
    {
        const FstCell* cell = c ? Step(state, static_cast<std::uint8_t>(c)) : nullptr;
        if (!cell)
            break;
        sum += static_cast<std::uint32_t>(Count(*cell));
        state = cell->base;
        if (IsFinal(state) && sum < m_entries)
            best = sum;
    }
    return best;
}

// Follows the last key. A damaged file may lead in a circle: no sound way is longer than
// there are cells.
std::uint32_t CFst::CountEntries() const
{
    std::uint32_t state = 0, sum = 0;
    for (std::size_t steps = 0; steps <= Cells().size(); ++steps)
    {
        const FstCell* last = nullptr;
        for (int byte = 255; byte > 0 && !last; --byte)
            last = Step(state, static_cast<std::uint8_t>(byte));
        // In a final cell the label is the number of entries that end there. With "ab", "abcd" and
        // "b", the way to "b" adds 2, and 2 + 1 = 3.
        if (!last)
            return IsFinal(state) ? sum + Label(Cells()[state]) : 0;
        sum += static_cast<std::uint32_t>(Count(*last));
        state = last->base;
    }
    return 0;
}

std::optional<std::string> CFst::Hash2String(std::uint32_t entry) const
{
    if (entry >= m_entries)
        return {};
    std::string key;
    std::uint32_t state = 0;
    while (key.size() < Cells().size())
    {
        if (IsFinal(state) && entry < Label(Cells()[state]))
            return key;
        const FstCell* way = nullptr;
        for (int byte = 1; byte < 256; ++byte)
            if (const FstCell* cell = Step(state, static_cast<std::uint8_t>(byte)))
            {
                // Counts ascend with the byte, so the last way whose count isn't above the entry
                // leads to it.
                if (Count(*cell) > static_cast<std::int64_t>(entry))
                    break;
                way = cell;
            }
        if (!way)
            return {};
        key += static_cast<char>(Label(*way));
        entry -= static_cast<std::uint32_t>(Count(*way));
        state = way->base;
    }
    return {};
}

std::optional<CFst> ReadFST(CFileBytes file)
{
    return file.size() < sizeof(FstCell) ? std::nullopt : std::optional(CFst(std::move(file)));
}

std::optional<CFst> LoadFST(const DataFiles& files, const std::string& name)
{
    std::optional<CFileBytes> file = files(name);
    return file ? ReadFST(std::move(*file)) : std::nullopt;
}

}
