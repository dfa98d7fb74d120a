// Tells which patterns may fit some tokens, so that few of them are tried.
//
// Most can't by the types and the first letters of the first few tokens, nor by the last letter of the first one. For
// each of these there is a row with one bit for each pattern, and 64 of them are passed over at a time. It takes long to
// fill the rows, so a language's file brings them.
#pragma once

#include "frontend/data/block.h"
#include "frontend/text/pattern_tables.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace qlv::frontend {

// A token and the rows of its text, which are found once, as patterns look at each token many times. The text must stay.
class CIndexedToken
{
public:
    CIndexedToken(const CToken* token);
    operator const CToken*() const { return m_token; }
    const CToken* operator->() const { return m_token; }

    std::size_t TextRow() const { return m_text_row; }
    std::size_t EndRow() const { return m_end_row; }

private:
    const CToken* m_token;
    std::uint8_t m_text_row, m_end_row;
};
using Tokens = std::span<const CIndexedToken>;

class CPatternIndex
{
public:
    // What the constructor reads.
    static std::vector<std::byte> Make(const PatternTables& tables);

    // Without a block that belongs to so many patterns, each of them may fit anything.
    CPatternIndex() = default;
    CPatternIndex(const CBlock& block, std::size_t patterns);

    using Rows = std::array<const char*, 6>;
    Rows RowsOf(Tokens tokens) const;

    // Of the patterns from 64 * `group` on, a bit for each.
    static std::uint64_t MayFit(const Rows& rows, std::size_t group);

private:
    CBlock m_block;
    std::size_t m_row_bytes = 0;
};

}
