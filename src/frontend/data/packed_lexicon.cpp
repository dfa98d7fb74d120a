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

constexpr std::uint32_t kHasFormerBits = 4;  // of files from before; they tell too little to be asked

bool HasPos(const char* entry) { return (static_cast<std::uint8_t>(*entry) & CPackedLexicon::kHasPos) != 0; }
const char* TextOf(const char* entry) { return entry + (HasPos(entry) ? 2 : 1); }

// As strcmp and STRICMP; `end` is where the first character of the second text ends that differs.
int Compare(bool mindsCase, const char* a, const char* b, std::size_t& end)
{
    std::size_t same = 0;
    int order = 0;
    if (mindsCase)
    {
        while (a[same] == b[same] && a[same] != '\0')
            ++same;
        order = static_cast<std::uint8_t>(a[same]) - static_cast<std::uint8_t>(b[same]);
    }
    else
        order = util::CompareInAnyCase(a, b, same);
    end = same + (mindsCase ? 1 : std::max<std::size_t>(util::SizeOfCharacter(b[same]), 1));
    return order;
}

}

std::size_t CPackedLexicon::BeginOfGroup(std::uint32_t group) const
{
    return group < m_groups ? util::Load<std::uint32_t>(&m_block[m_offsets + group * std::size_t{4}]) : m_block.size();
}

bool CPackedLexicon::Load(CBlock block)
{
    util::CByteReader in(block.Bytes());
    CPackedLexicon loaded;
    std::uint32_t flags = 0;
    if (!in.Read(loaded.m_groups) || !in.Read(flags) || flags > kMostFlags)
        return false;
    if (std::uint32_t bytes = 0; (flags & (kHasBits | kHasFormerBits)) != 0 && (!in.Read(bytes) || !in.Take(bytes, loaded.m_bits)))
        return false;
    if ((flags & kHasBits) == 0)
        loaded.m_bits = {};
    if (!loaded.m_letters.Load(in) || !loaded.m_phonemes.Load(in) || loaded.m_groups > in.Remaining() / 4)
        return false;
    loaded.m_offsets = block.size() - in.Remaining();
    loaded.m_block = std::move(block);
    const bool isSound = std::ranges::all_of(std::views::iota(std::uint32_t{0}, loaded.m_groups), [&](std::uint32_t group) {
        const std::size_t begin = loaded.BeginOfGroup(group), end = loaded.BeginOfGroup(group + 1);
        return begin < end && end <= loaded.m_block.size() && end - begin <= kLongestGroup;
    });
    if (isSound)
        *this = std::move(loaded);
    return isSound;
}

const char* CPackedLexicon::Find(const WantedWord& wanted, std::uint8_t pos) const
{
    if (!MayHave(wanted.Hash()))
        return nullptr;
    const char* const word = wanted.text;
    const bool mindsCase = (util::Load<std::uint32_t>(&m_block[4]) & 1) != 0;
    const auto compare = mindsCase ? std::strcmp : STRICMP;

    // The last group that doesn't begin behind the word.
    const auto groups = std::views::iota(std::uint32_t{0}, m_groups);
    const auto behind = std::ranges::partition_point(groups, [&](std::uint32_t group) { return compare(word, TextOf(&m_block[BeginOfGroup(group)])) >= 0; });
    if (behind == groups.begin())
        return nullptr;
    const std::uint32_t group = *std::ranges::prev(behind);

    const char* next = &m_block[BeginOfGroup(group)];
    const char* const end = m_block.Text().data() + BeginOfGroup(group + 1);
    std::string read;
    const char* found = nullptr;
    std::uint8_t foundPos = 0;
    std::size_t differs = std::string::npos;  // the last word read stands before the wanted one, by its bytes up to here
    for (bool isFirst = true; next < end; isFirst = false)
    {
        const auto entryPos = HasPos(next) ? static_cast<std::uint8_t>(next[1]) : kAnyPartOfSpeech;
        const std::size_t shared = static_cast<std::uint8_t>(*next) & ~std::size_t{kHasPos};
        read.resize(std::min(shared, read.size()));
        const char* phonemes = TextOf(next);
        if (!isFirst && read.size() >= differs)
        {
            next = m_phonemes.EndOf(m_letters.EndOf(phonemes));  // so does this one, which begins with them
            continue;
        }
        if (isFirst)
        {
            read = phonemes;
            phonemes += read.size() + 1;
        }
        else
            phonemes = m_letters.Append(phonemes, read);
        next = m_phonemes.EndOf(phonemes);

        const int order = Compare(mindsCase, word, read.c_str(), differs);
        if (order < 0)
            break;
        if (order > 0)
            continue;
        differs = std::string::npos;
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

}
