// Tells which patterns may fit some tokens, so that few of them are tried.
//
// Most can't by the types and the first letters of the first few tokens, nor by the last letter of the first one. For
// each of these there is a row with one bit for each pattern, and 64 of them are passed over at a time. Patterns also ask
// for long lists of words, and most words are in none of them: a filter tells so at once. It takes long to fill all this,
// so a language's file brings it.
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
    std::uint32_t Hash() const;  // of the whole text, in any case

private:
    const CToken* m_token;
    std::uint8_t m_text_row, m_end_row;
    mutable std::uint32_t m_hash = 0;  // found when it is first asked for
};
using Tokens = std::span<const CIndexedToken>;

class CPatternIndex
{
public:
    // What the constructor reads.
    static std::vector<std::byte> Make(const PatternTables& tables);

    // Without a block that belongs to these patterns, each of them may fit anything.
    CPatternIndex() = default;
    CPatternIndex(const CBlock& block, const StoredPatterns& patterns);

    using Rows = std::array<const char*, 6>;  // those that tell most first
    Rows RowsOf(Tokens tokens) const;

    // Of the patterns from 64 * `group` on, a bit for each.
    static std::uint64_t MayFit(const Rows& rows, std::size_t group);

    // Whether a token may be in the list of texts that begins there. Only long lists tell.
    bool MayBeIn(TokenCondition::Kind kind, std::uint32_t first, const CIndexedToken& token) const;

private:
    CBlock m_block;
    std::size_t m_row_bytes = 0;
    std::array<std::span<const std::byte>, 2> m_lists;  // a bit for each text that begins a list of the filter, by kind
    std::span<const std::byte> m_filter;
};

}
