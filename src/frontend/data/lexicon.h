// Tables of words with a text for each, by number: the abbreviations that end no
// sentence, and what token patterns look up.
#pragma once

#include "frontend/data/block.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace qlv::frontend {

class CLexicon
{
public:
    // False for damaged tables; then it stays as it was.
    bool Load(CBlock block);
    bool IsLoaded() const { return !m_block.empty(); }

    std::uint32_t GetNumberOfTables() const { return m_tables; }

    // What the table has for the word; nothing if it lacks the word, or isn't there.
    std::optional<std::string_view> Find(std::uint32_t table, const std::string& word) const;

private:
    CBlock m_block;
    std::uint32_t m_tables = 0;
};

}
