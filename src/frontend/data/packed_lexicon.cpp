#include "frontend/data/packed_lexicon.h"

#include "frontend/records.h"
#include "util/byte_reader.h"
#include "util/unicode.h"

#include <algorithm>
#include <cstring>
#include <ranges>
#include <string>

namespace qlv::frontend {

namespace {

bool HasPos(const char* entry) { return (static_cast<std::uint8_t>(*entry) & CPackedLexicon::kHasPos) != 0; }
const char* TextOf(const char* entry) { return entry + (HasPos(entry) ? 2 : 1); }

}

std::size_t CPackedLexicon::BeginOfGroup(std::uint32_t group) const
{
    return group < util::Load<std::uint32_t>(&m_block[0]) ? util::Load<std::uint32_t>(&m_block[kGroups + group * std::size_t{4}]) : m_block.size();
}

bool CPackedLexicon::Load(CBlock block)
{
    if (block.size() < kGroups)
        return false;
    const auto groups = util::Load<std::uint32_t>(&block[0]);
    if (groups > (block.size() - kGroups) / 4)
        return false;
    m_block = std::move(block);
    const bool isSound = std::ranges::all_of(std::views::iota(std::uint32_t{0}, groups), [&](std::uint32_t group) {
        const std::size_t begin = BeginOfGroup(group), end = BeginOfGroup(group + 1);
        return begin < end && end <= m_block.size() && end - begin <= kLongestGroup;
    });
    if (!isSound)
        m_block = {};
    return isSound;
}

std::optional<std::string_view> CPackedLexicon::Find(const char* word, std::uint8_t pos) const
{
    const auto compare = (util::Load<std::uint32_t>(&m_block[4]) & 1) != 0 ? std::strcmp : STRICMP;

    // The last group that doesn't begin behind the word.
    const auto groups = std::views::iota(std::uint32_t{0}, util::Load<std::uint32_t>(&m_block[0]));
    const auto behind = std::ranges::partition_point(groups, [&](std::uint32_t group) { return compare(word, TextOf(&m_block[BeginOfGroup(group)])) >= 0; });
    if (behind == groups.begin())
        return {};
    const std::uint32_t group = *std::ranges::prev(behind);

    std::string read;
    std::optional<std::string_view> found;
    std::uint8_t foundPos = 0;
    for (const char *next = &m_block[BeginOfGroup(group)], *const end = m_block.Text().data() + BeginOfGroup(group + 1); next < end;)
    {
        const auto entryPos = HasPos(next) ? static_cast<std::uint8_t>(next[1]) : kAnyPartOfSpeech;
        const std::size_t shared = static_cast<std::uint8_t>(*next) & ~std::size_t{kHasPos};
        const std::string_view rest = TextOf(next);
        const std::string_view phonemes = rest.data() + rest.size() + 1;
        read.resize(std::min(shared, read.size()));
        read += rest;
        next = phonemes.data() + phonemes.size() + 1;

        const int order = compare(word, read.c_str());
        if (order < 0)
            break;
        if (order > 0)
            continue;
        if (entryPos == pos)
            return phonemes;
        if ((entryPos == kAnyPartOfSpeech && foundPos != kAnyPartOfSpeech) || (pos == kAnyPartOfSpeech && !found))
        {
            found = phonemes;
            foundPos = entryPos;
        }
    }
    return found;
}

void CPackedLexicon::AppendPhonemes(std::string_view stored, std::vector<std::uint16_t>& ids) const
{
    for (const char place : stored)
        ids.push_back(util::Load<std::uint16_t>(&m_block[kPhonemes + static_cast<std::uint8_t>(place) * sizeof(std::uint16_t)]));
}

}
