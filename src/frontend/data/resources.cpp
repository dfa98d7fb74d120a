#include "frontend/data/resources.h"

#include "util/bisect.h"
#include "util/byte_reader.h"
#include "util/unicode.h"

#include <cstring>
#include <optional>
#include <string_view>

namespace qlv::frontend {

namespace {

using util::Load;

// Texts and lists of phonemes need only begin inside: see CBlock.
bool Begins(const CBlock& block, std::uint64_t offset) { return offset < block.size(); }

// The sets of phonemes and labels: a number of entries, then two numbers for each, one
// of them the offset of a name.
constexpr std::size_t kSetBase = 2;
constexpr std::size_t kSetEntry = 4;

std::uint16_t SetField(const CBlock& block, std::uint32_t entry, std::size_t field)
{
    return Load<std::uint16_t>(&block[kSetBase + entry * kSetEntry + field * 2]);
}

bool IsSoundSet(const CBlock& block, std::size_t nameField)
{
    if (block.size() < kSetBase)
        return false;
    const auto count = Load<std::uint16_t>(&block[0]);
    if (kSetBase + count * kSetEntry > block.size())
        return false;
    for (std::uint32_t i = 0; i < count; ++i)
        if (!Begins(block, kSetBase + SetField(block, i, nameField)))
            return false;
    return true;
}

// Tables of parts of speech, by 32-bit offsets of their entries.
bool HoldsEntries(const CBlock& block, std::size_t offsets, std::size_t base, std::size_t textAt)
{
    if (block.size() < offsets)
        return false;
    const auto count = Load<std::uint32_t>(&block[0]);
    if (count > (block.size() - offsets) / 4)
        return false;
    for (std::uint32_t i = 0; i < count; ++i)
        if (!Begins(block, base + std::uint64_t{Load<std::uint32_t>(&block[offsets + i * std::size_t{4}])} + textAt))
            return false;
    return true;
}

}

// ---- Phonemes: offset of the name, id; by name ----

bool CPhonemeSet::Load(CBlock block)
{
    if (!IsSoundSet(block, 0))
        return false;
    std::vector<util::CNumberMap::Entry> names, ids;
    for (std::uint32_t i = 0; i < util::Load<std::uint16_t>(&block[0]); ++i)
    {
        names.emplace_back(SetField(block, i, 1), SetField(block, i, 0));
        if (const std::optional<std::uint64_t> key = KeyOf(&block[kSetBase + SetField(block, i, 0)]))
            ids.emplace_back(*key, SetField(block, i, 1));
    }
    m_names = util::CNumberMap(names);
    m_ids = util::CNumberMap(ids);
    m_block = std::move(block);
    return true;
}

std::optional<std::uint64_t> CPhonemeSet::KeyOf(std::string_view name)
{
    std::uint64_t key = 0;
    if (name.size() > sizeof key)
        return {};
    for (const char letter : name)
        key = key << 8 | static_cast<std::uint8_t>(letter);
    return key;
}

std::uint16_t CPhonemeSet::Find(std::string_view name) const
{
    if (!IsLoaded())
        return 0;
    if (const std::optional<std::uint64_t> key = KeyOf(name))
    {
        const std::uint16_t* const id = m_ids.Find(*key);
        return id ? *id : std::uint16_t{0};
    }
    const auto entry = util::Bisect(util::Load<std::uint16_t>(&m_block[0]), [&](std::uint32_t i) {
        return name.compare(&m_block[kSetBase + SetField(m_block, i, 0)]);
    });
    return entry ? SetField(m_block, *entry, 1) : std::uint16_t{0};
}

const char* CPhonemeSet::FindName(std::uint16_t id) const
{
    const std::uint16_t* const name = m_names.Find(id);
    return name ? &m_block[kSetBase + *name] : nullptr;
}

std::vector<std::uint16_t> CPhonemeSet::FindAll(std::string_view names) const
{
    std::vector<std::uint16_t> ids;
    ids.reserve(names.size() / 2 + 1);
    ForEachName(names, [&](std::string_view name) {
        if (const std::uint16_t id = Find(name))
            ids.push_back(id);
    });
    return ids;
}

std::string CPhonemeSet::FindNames(std::span<const std::uint16_t> ids) const
{
    std::string names;
    for (const std::uint16_t id : ids)
        if (const char* const name = FindName(id))
            names.append(names.empty() ? "" : " ").append(name);
    return names;
}

// ---- Labels: id, offset of the name or 0; by id ----

bool CLabelSet::Load(CBlock block)
{
    if (!IsSoundSet(block, 1))
        return false;
    std::vector<util::CNumberMap::Entry> names;
    for (std::uint32_t i = 0; i < util::Load<std::uint16_t>(&block[0]); ++i)
        if (const std::uint16_t name = SetField(block, i, 1))
            names.emplace_back(SetField(block, i, 0), name);
    m_names = util::CNumberMap(names);
    m_block = std::move(block);
    return true;
}

const char* CLabelSet::Find(std::uint16_t id) const
{
    const std::uint16_t* const name = m_names.Find(id);
    return name ? &m_block[kSetBase + *name] : nullptr;
}

// ---- Names of parts of speech: four bytes, the code, the name; by code ----

namespace {
constexpr std::size_t kTagCode = 4;
}

bool CPoSTagSet::Load(CBlock block)
{
    if (!HoldsEntries(block, 4, 0, kTagCode + 1))
        return false;
    m_names.fill(0);
    for (std::uint32_t i = 0; i < util::Load<std::uint32_t>(&block[0]); ++i)
    {
        const std::size_t code = util::Load<std::uint32_t>(&block[4 + i * std::size_t{4}]) + kTagCode;
        m_names[static_cast<std::uint8_t>(block[code])] = code + 1;
    }
    m_block = std::move(block);
    return true;
}

const char* CPoSTagSet::Find(std::uint8_t pos) const
{
    return m_names[pos] != 0 ? &m_block[m_names[pos]] : nullptr;
}

// ---- Parts of speech of words: the code, the word; by word ----

namespace {
constexpr std::size_t kDefaultPos = 4;
constexpr std::size_t kCaseFlag = 5;
constexpr std::size_t kWords = 8;
}

bool CGPoS::Load(CBlock block)
{
    if (!HoldsEntries(block, kWords, kWords, 1))
        return false;
    m_block = std::move(block);
    return true;
}

std::uint8_t CGPoS::Find(const char* word) const
{
    if (!IsLoaded())
        return 0;
    const auto compare = m_block[kCaseFlag] ? std::strcmp : STRICMP;
    const auto at = [&](std::uint32_t i) { return &m_block[kWords + util::Load<std::uint32_t>(&m_block[kWords + i * std::size_t{4}])]; };
    const auto entry = util::Bisect(util::Load<std::uint32_t>(&m_block[0]), [&](std::uint32_t i) { return compare(word, at(i) + 1); });
    return static_cast<std::uint8_t>(entry ? *at(*entry) : m_block[kDefaultPos]);
}

// ---- Pronunciations: offsets of the word and its phonemes, part of speech; by word ----

namespace {

constexpr std::size_t kPronunciations = 8;  // behind the number of entries and the case flag
constexpr std::size_t kPronunciationEntry = 12;

// A damaged list may go on through the whole table.
constexpr int kMostPhonemes = 1000;

void AppendPhonemes(const char* stored, std::vector<std::uint16_t>& ids)
{
    for (int i = 0; i < kMostPhonemes; ++i, stored += 2)
    {
        const auto id = Load<std::uint16_t>(stored);
        if (id == 0)
            return;
        ids.push_back(id);
    }
}

}

bool CG2PLexicon::Load(CBlock block)
{
    if (block.size() < kPronunciations)
        return false;
    if ((util::Load<std::uint32_t>(&block[4]) & CPackedLexicon::kFlag) != 0)
        return m_packed.Load(std::move(block));
    const auto count = util::Load<std::uint32_t>(&block[0]);
    if (count > (block.size() - kPronunciations) / kPronunciationEntry)
        return false;
    for (std::uint32_t i = 0; i < count; ++i)
    {
        const char* entry = &block[kPronunciations + i * kPronunciationEntry];
        if (!Begins(block, kPronunciations + std::uint64_t{util::Load<std::uint32_t>(entry)}) ||
            !Begins(block, kPronunciations + std::uint64_t{util::Load<std::uint32_t>(entry + 4)}))
            return false;
    }
    m_block = std::move(block);
    return true;
}

const char* CG2PLexicon::FindPhonemes(const char* word, std::uint8_t pos) const
{
    constexpr std::uint8_t kAnyPos = 1;
    if (!IsLoaded())
        return nullptr;
    const auto count = util::Load<std::uint32_t>(&m_block[0]);
    const auto compare = util::Load<std::uint32_t>(&m_block[4]) ? std::strcmp : STRICMP;
    const auto at = [&](std::uint32_t i) { return &m_block[kPronunciations + i * kPronunciationEntry]; };
    const auto orderOf = [&](std::uint32_t i) { return compare(word, &m_block[kPronunciations + util::Load<std::uint32_t>(at(i))]); };
    const auto posOf = [&](std::uint32_t i) { return static_cast<std::uint8_t>(at(i)[8]); };

    const std::optional<std::uint32_t> met = util::Bisect(count, orderOf);
    if (!met)
        return nullptr;

    // Words of one spelling stand side by side, and the search met any of them.
    const auto findPos = [&](std::uint8_t wanted) -> std::optional<std::uint32_t> {
        for (std::uint32_t i = *met + 1; i > 0 && orderOf(i - 1) == 0; --i)
            if (posOf(i - 1) == wanted)
                return i - 1;
        for (std::uint32_t i = *met + 1; i < count && orderOf(i) == 0; ++i)
            if (posOf(i) == wanted)
                return i;
        return {};
    };
    std::optional<std::uint32_t> found = findPos(pos);
    if (!found)
        found = findPos(kAnyPos);
    if (!found && pos == kAnyPos)
        found = met;
    return found ? &m_block[kPronunciations + util::Load<std::uint32_t>(at(*found) + 4)] : nullptr;
}

bool CG2PLexicon::Find(const WantedWord& word, std::uint8_t pos, std::vector<std::uint16_t>& ids) const
{
    if (m_packed.IsLoaded())
    {
        const char* const phonemes = m_packed.Find(word, pos);
        if (phonemes)
        {
            ids.clear();
            m_packed.AppendPhonemes(phonemes, ids);
        }
        return phonemes != nullptr;
    }
    const char* const phonemes = FindPhonemes(word.text, pos);
    if (!phonemes)
        return false;
    ids.clear();
    AppendPhonemes(phonemes, ids);
    return true;
}

// ---- Names of characters: offset of the phonemes, 16-bit offset of the character ----

namespace {
constexpr std::size_t kReadings = 4;
constexpr std::size_t kReadingEntry = 8;
}

bool CG2PCharReading::Load(CBlock block)
{
    if (block.size() < kReadings)
        return false;
    const auto count = util::Load<std::uint32_t>(&block[0]);
    if (count > (block.size() - kReadings) / kReadingEntry)
        return false;
    for (std::uint32_t i = 0; i < count; ++i)
    {
        const char* entry = &block[kReadings + i * kReadingEntry];
        if (!Begins(block, kReadings + std::uint64_t{util::Load<std::uint32_t>(entry)}) ||
            !Begins(block, kReadings + util::Load<std::uint16_t>(entry + 4)))
            return false;
    }
    m_block = std::move(block);
    return true;
}

bool CG2PCharReading::Find(std::string_view character, std::vector<std::uint16_t>& ids) const
{
    if (!IsLoaded())
        return false;
    const auto at = [&](std::uint32_t i) { return &m_block[kReadings + i * kReadingEntry]; };
    const auto entry = util::Bisect(util::Load<std::uint32_t>(&m_block[0]), [&](std::uint32_t i) {
        return character.compare(&m_block[kReadings + util::Load<std::uint16_t>(at(i) + 4)]);
    });
    if (entry)
        AppendPhonemes(&m_block[kReadings + util::Load<std::uint32_t>(at(*entry))], ids);
    return entry.has_value();
}

}
