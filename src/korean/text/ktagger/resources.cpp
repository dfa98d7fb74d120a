/*
 * Keeps the analyser's dictionaries in one global set and answers lookups from it. A set is built
 * aside and put in place only when all its dictionaries have loaded. Until then lookups find
 * nothing, and nothing may connect. Morpheme records are decoded at each lookup, while ready
 * analyses are checked and copied at loading. There is no lock, so loading and unloading must not
 * overlap with lookups.
 */
#include "korean/text/ktagger/resources.h"

#include "korean/text/codes/stored_dictionary.h"
#include "util/byte_reader.h"

#include <cstring>
#include <vector>

namespace qlv::korean {

namespace {

// Entries are read and checked when somebody asks for them: a text needs few of them.
class CMorphemes
{
public:
    struct Entry
    {
        PosSet pos = 0;
        Features features = 0;
        // Points into the loaded data, so it is valid only as long as the dictionary is.
        std::span<const std::byte> probabilities;
    };

    bool Load(const DataFiles& files)
    {
        std::optional<StoredDictionary> stored = ReadDictionary(files, "quib");
        if (!stored)
            return false;
        util::CByteReader in(stored->data);
        // One more offset than entries is stored, so that the last has an end too: 3 entries take
        // 4 offsets, or 16 bytes. The product is formed in 64 bits so that a large count can't
        // wrap.
        if (!in.Take((std::uint64_t{stored->keys.GetNumberOfEntry()} + 1) * sizeof(std::uint32_t), m_offsets) || !in.Take(in.Remaining(), m_records))
            return false;
        // Both spans point into the stored data, so its bytes must stay in place when this object
        // is moved.
        m_stored = std::move(*stored);
        return true;
    }

    // Nothing for a damaged entry, either.
    std::optional<Entry> Find(std::initializer_list<std::string_view> key) const
    {
        const std::uint32_t entry = m_stored.keys.String2Hash(key);
        if (entry == kNoEntry)
            return {};
        const std::uint32_t begin = OffsetOf(entry), end = OffsetOf(entry + 1);
        // Loading doesn't look at the offsets, so the range is checked here before it is cut out.
        return begin <= end && end <= m_records.size() ? Read(m_records.subspan(begin, end - begin)) : std::nullopt;
    }

    static std::optional<double> ProbabilityOf(const Entry& entry, int tag)
    {
        util::CByteReader in(entry.probabilities);
        std::int8_t negatedTag = 0;
        double value = 0;
        // Reads pairs of a tag and a value; tag 5 is stored as -5. An incomplete pair at the end
        // stops the loop, and the tag then has no probability.
        while (in.Read(negatedTag) && in.Read(value))
            if (-negatedTag == tag)
                return value;
        return {};
    }

private:
    // Also called with the number behind the last entry, for which the additional offset is there.
    std::uint32_t OffsetOf(std::uint32_t entry) const { return util::Load<std::uint32_t>(&m_offsets[std::size_t{entry} * sizeof entry]); }

    // Ids below 64 are tags, the next 32 are features.
    static std::optional<Entry> Read(std::span<const std::byte> record)
    {
        util::CByteReader in(record);
        std::uint8_t classes = 0;
        std::span<const std::byte> ids;
        Entry entry;
        // A record is a count, that many ids, and the probabilities in all that is left. One too
        // short for its ids gives no entry.
        if (!in.Read(classes) || !in.Take(classes, ids) || !in.Take(in.Remaining(), entry.probabilities))
            return {};
        for (const std::byte id : ids)
        {
            const auto bit = std::to_integer<unsigned>(id);
            // The 1 has the type of the set, since a plain int couldn't be shifted by up to 63. Id
            // 66 sets feature bit 2, and ids from 96 on are ignored.
            if (bit < 64)
                entry.pos |= PosSet{1} << bit;
            else if (bit < 96)
                entry.features |= Features{1} << (bit - 64);
        }
        return entry;
    }

    StoredDictionary m_stored;
    std::span<const std::byte> m_offsets, m_records;  // in it
};

class CPreAnalyses
{
public:
    bool Load(const DataFiles& files)
    {
        std::optional<StoredDictionary> stored = ReadDictionary(files, "pre");
        if (!stored)
            return false;
        util::CByteReader in(stored->data);
        const std::uint32_t count = stored->keys.GetNumberOfEntry();
        // Checked before the resize, so that a wrong count in the file can't ask for a huge amount
        // of memory.
        if (std::uint64_t{count} * kEntrySize > in.Remaining())
            return false;
        m_entries.resize(count);
        std::size_t partsNeeded = 0;
        for (Entry& entry : m_entries)
        {
            if (!in.Read(entry.isFree) || !in.Read(entry.length) || !in.Read(entry.parts) || !in.Read(entry.firstPart))
                return false;
            // The highest end of all entries: one that starts at part 10 and has 3 needs 13 parts.
            // Thus Find can cut out its span without a test.
            partsNeeded = std::max<std::size_t>(partsNeeded, entry.firstPart + entry.parts);
        }
        // The number of parts follows from the bytes left; a remainder too small for a part is
        // ignored.
        if (!in.Read(static_cast<std::uint32_t>(in.Remaining() / sizeof(PrePart)), m_parts) || m_parts.size() < partsNeeded)
            return false;
        // Each text must end within its array, and each tag must be below Count.
        for (const PrePart& part : m_parts)
            if (!std::memchr(part.text, 0, sizeof part.text) || part.tag >= tag::Count)
                return false;
        // A failure above leaves the object partly filled. That does no harm, as KomaRsc_Load
        // drops the whole set then.
        m_keys = std::move(stored->keys);
        return true;
    }

    std::optional<PreEntry> Find(std::string_view text) const
    {
        const std::uint32_t e = m_keys.String2LongestMatchedHash(text);
        // A length of 0 is refused because the caller moves on by it and would try the same place
        // forever. A longer one would reach past the text.
        if (e == kNoEntry || m_entries[e].length == 0 || m_entries[e].length > text.size())
            return {};
        const Entry& entry = m_entries[e];
        return PreEntry{entry.isFree != 0, entry.length, std::span(m_parts).subspan(entry.firstPart, entry.parts)};
    }

private:
    struct Entry
    {
        std::uint8_t isFree, length;
        std::uint16_t parts, firstPart;
    };
    // The sizes of the fields as they are read from the file: 1 + 1 + 2 + 2.
    static constexpr std::size_t kEntrySize = 6;

    CFst m_keys;
    std::vector<Entry> m_entries;
    std::vector<PrePart> m_parts;
};

class CConnections
{
public:
    bool Load(const DataFiles& files)
    {
        const std::optional<CFileBytes> table = files("Connect.idx");
        // A longer file is accepted, but only the bytes of the table are used.
        if (!table || table->size() < sizeof m_table)
            return false;
        std::memcpy(m_table, table->data(), sizeof m_table);
        return m_exceptions.Load(files, "Connect");
    }

    bool Allow(Connection mode, std::string_view prevText, int prevTag, std::string_view curText, int curTag) const
    {
        const std::string_view prevName = TagName[prevTag], curName = TagName[curTag];
        const std::string_view letter = mode == Connection::Strict ? "S" : "L";
        // Exceptions go before the table, and the most exact first: both texts, then the current
        // text alone, then the previous one. A stored 0 forbids the connection and any other value
        // allows it.
        if (const auto both = m_exceptions.Find({prevText, "_", prevName, curText, "_", curName, letter}))
            return *both != 0;
        if (const auto anyPrevious = m_exceptions.Find({prevName, curText, "_", curName, letter}))
            return *anyPrevious != 0;
        if (const auto anyCurrent = m_exceptions.Find({prevText, "_", prevName, curName, letter}))
            return *anyCurrent != 0;
        // Both bits of a mode must be set. A table value of 0b0111 allows Strict, but not the
        // other mode, as only one of its two bits is there. Both tags are used as indexes
        // unchecked and must be below Count.
        const int bits = mode == Connection::Strict ? 0b0011 : 0b1100;
        return (m_table[prevTag][curTag] & bits) == bits;
    }

private:
    std::uint8_t m_table[tag::Count][tag::Count];
    CByteDictionary m_exceptions;
};

struct KomaResources
{
    CMorphemes morphemes;
    CConnections connections;
    CPreAnalyses preAnalyses;
    CByteDictionary names;

    bool Load(const DataFiles& files)
    {
        return morphemes.Load(files) && connections.Load(files) && preAnalyses.Load(files) &&
               names.Load(files, "name");
    }
};

std::optional<KomaResources> g_KomaRsc;

}

int KomaRsc_Load(const DataFiles& files)
{
    // 0 doesn't mean that there are no resources: a set that is already loaded stays in use, and
    // the files aren't read.
    if (g_KomaRsc)
        return 0;
    KomaResources resources;
    if (!resources.Load(files))
        return 0;
    g_KomaRsc = std::move(resources);
    return 1;
}

int KomaRsc_UnLoad()
{
    const bool wasLoaded = g_KomaRsc.has_value();
    g_KomaRsc.reset();
    return wasLoaded;
}

int KomaRsc_ReLoad(const DataFiles& files)
{
    // Needed because loading does nothing while a set is there. The old set is gone before the new
    // one is read, so a failure leaves none.
    KomaRsc_UnLoad();
    return KomaRsc_Load(files);
}

int KomaRsc_IsValid()
{
    return g_KomaRsc.has_value();
}

int KomaRsc_GetPos3(std::initializer_list<std::string_view> key, PosSet& pos, Features& features)
{
    // The result tells only whether resources are loaded. An unknown key gives 1 with both sets
    // empty, while without resources the two outputs keep their values.
    if (!g_KomaRsc)
        return 0;
    const std::optional<CMorphemes::Entry> entry = g_KomaRsc->morphemes.Find(key);
    pos = entry ? entry->pos : 0;
    features = entry ? entry->features : 0;
    return 1;
}

std::optional<double> KomaRsc_GetProbability(std::string_view morph, int tag)
{
    const std::optional<CMorphemes::Entry> entry = g_KomaRsc ? g_KomaRsc->morphemes.Find({morph}) : std::nullopt;
    // Empty for an unknown morpheme as well as for a known one that has no value for this tag.
    return entry ? CMorphemes::ProbabilityOf(*entry, tag) : std::nullopt;
}

bool KomaRsc_IsConnectable(Connection mode, std::string_view prevText, int prevTag, std::string_view curText, int curTag)
{
    return g_KomaRsc && g_KomaRsc->connections.Allow(mode, prevText, prevTag, curText, curTag);
}

std::optional<PreEntry> KomaRsc_LookupPreData(std::string_view text)
{
    // The parts of the entry are a view into the loaded set, so they must not be used after
    // unloading.
    return g_KomaRsc ? g_KomaRsc->preAnalyses.Find(text) : std::nullopt;
}

std::uint8_t KomaRsc_GetName(std::string_view text)
{
    return g_KomaRsc ? g_KomaRsc->names.Find({text}).value_or(0) : std::uint8_t{0};
}

}
