#include "frontend/data/lexicon.h"

#include "util/bisect.h"
#include "util/byte_reader.h"
#include "util/unicode.h"

#include <algorithm>
#include <cstring>

namespace qlv::frontend {

namespace {

constexpr std::size_t kBase = 4;  // offsets count from here, behind the number of tables

// The heads of the tables, which come first, and their words are three numbers each.
struct Triple
{
    std::uint32_t a, b, c;
};

struct Table
{
    explicit Table(const Triple& r) : first(r.a), count(r.b), caseSensitive(r.c != 0) {}
    std::uint32_t first, count;
    bool caseSensitive;
};

struct Entry
{
    explicit Entry(const Triple& r) : key(r.a), value(r.b), length(r.c) {}
    std::uint32_t key, value, length;
};

Triple TripleAt(const CBlock& block, std::uint64_t index)
{
    return util::Load<Triple>(&block[kBase + index * sizeof(Triple)]);
}

bool IsSound(const CBlock& block, std::uint32_t tables)
{
    const std::uint64_t size = block.size() - kBase;
    if (tables > size / sizeof(Triple))
        return false;
    for (std::uint32_t t = 0; t < tables; ++t)
        if (const Table table(TripleAt(block, t)); (std::uint64_t{table.first} + table.count) * sizeof(Triple) > size)
            return false;
    return true;
}

}

bool CLexicon::Load(CBlock block)
{
    if (block.size() < kBase)
        return false;
    const auto tables = util::Load<std::uint32_t>(&block[0]);
    if (!IsSound(block, tables))
        return false;
    m_block = std::move(block);
    m_tables = tables;
    return true;
}

std::optional<std::string_view> CLexicon::Find(std::uint32_t number, const std::string& word) const
{
    if (number >= m_tables)
        return {};
    // Words are many, so they are checked when somebody asks for them: what a damaged file lacks is empty.
    const Table table(TripleAt(m_block, number));
    const std::string_view texts = m_block.Text().substr(kBase);
    const auto at = [&](std::uint32_t i) { return Entry(TripleAt(m_block, std::uint64_t{table.first} + i)); };
    const auto keyAt = [&](std::uint32_t i) { return texts.data() + std::min<std::size_t>(at(i).key, texts.size()); };
    const auto compare = table.caseSensitive ? std::strcmp : util::CompareInList;
    const auto found = util::Bisect(table.count, [&](std::uint32_t i) { return compare(word.c_str(), keyAt(i)); });
    if (!found)
        return {};
    const Entry entry = at(*found);
    return texts.substr(std::min<std::size_t>(entry.value, texts.size()), entry.length);
}

}
