/*
 * Keeps the loaded dictionaries in one object behind g_data and answers lookups from it. Loading
 * fills a new object aside and publishes it at the end, so a lookup finds either a complete set or
 * none; with none it answers as for an unlisted word. Lookups take no lock, so loading and
 * unloading must not overlap with them.
 */
#include "korean/text/pronunciation/dictionaries.h"

#include "korean/phrasing/pause_rules.h"
#include "korean/text/codes/ks_text.h"
#include "korean/text/codes/stored_dictionary.h"
#include "korean/text/ktagger/tags.h"
#include "korean/text/pronunciation/letter_pairs.h"
#include "korean/text/types/engine_record.h"
#include "util/ascii.h"
#include "util/byte_reader.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <memory>
#include <vector>

namespace qlv::korean {

namespace {

// The part of speech is added by name: 활동 with pos::NCA becomes "활동_NCA". A pos outside the table
// leaves the bare word as key.
std::string Key(std::string_view word, int pos)
{
    std::string key(word);
    if (pos >= 0 && pos < pos::Count)
        key.append("_").append(PosName[pos]);
    return key;
}

class CPronunciations
{
public:
    // The data holds one offset for each key, one more number that is stepped over, then the
    // texts. The last byte must be zero, since Find builds a string from a bare pointer and would
    // otherwise run past the end. The spans point into the stored data, which must stay in place
    // when it moves into m_stored.
    bool Load(const DataFiles& files)
    {
        std::optional<StoredDictionary> stored = ReadDictionary(files, "pron_new");
        if (!stored)
            return false;
        util::CByteReader in(stored->data);
        std::uint32_t end = 0;
        if (!in.Take(stored->keys.GetNumberOfEntry(), m_offsets) || !in.Read(end) ||
            !in.Take(static_cast<std::uint32_t>(in.Remaining()), m_texts) || (!m_texts.empty() && m_texts.back() != '\0'))
            return false;
        m_stored = std::move(*stored);
        return true;
    }

    std::optional<std::string> Find(std::string_view key) const
    {
        const std::uint32_t entry = m_stored.keys.String2Hash(key);
        // kNoEntry must not index the offsets, so it is tested first. An offset beyond the texts
        // counts as not found.
        if (entry == kNoEntry || m_offsets[entry] >= m_texts.size())
            return {};
        return std::string(&m_texts[m_offsets[entry]]);
    }

private:
    StoredDictionary m_stored;
    std::span<const std::uint32_t> m_offsets;  // in it, as the texts: read and checked when somebody asks
    std::span<const char> m_texts;
};

// Where a speaker drops a ㅎ behind a final: for each final the phones around it.
class CDroppedH
{
public:
    bool Load(const DataFiles& files, int speaker)
    {
        const std::optional<CFileBytes> bytes = files(std::to_string(speaker) + "pronB.dat.new");
        if (!bytes)
            return false;
        util::CByteReader in(*bytes);
        std::uint32_t count = 0;
        std::vector<Context> contexts;
        std::vector<Group> groups;
        if (!in.Read(count) || !in.Read(count, contexts) || !in.Read(kGroups, groups))
            return false;
        // last is inclusive: with 3 contexts a group from 1 to 2 passes, one from 1 to 3 is
        // refused. Find turns back on empty groups before using their bounds.
        if (std::ranges::any_of(groups, [count](const Group& group) { return group.first <= group.last && group.last >= count; }))
            return false;
        m_contexts = std::move(contexts);
        m_groups = std::move(groups);
        return true;
    }

    // The right phone must match exactly; on the left a context may hold '*', which fits any
    // phone.
    char Find(char left, char middle, char right) const
    {
        const auto group = std::ranges::find(m_groups, middle, &Group::middle);
        if (group == m_groups.end() || group->first > group->last)
            return 0;
        const auto begin = m_contexts.begin() + group->first, end = m_contexts.begin() + group->last + 1;
        const auto has = [&](char other) {
            return std::any_of(begin, end, [&](const Context& c) { return c.left == other && c.right == right; });
        };
        return has(left) || has('*') ? group->result : '\0';
    }

private:
    struct Context
    {
        char left, right, end;
    };
    struct Group
    {
        char middle, result;
        std::uint8_t first, last;  // contexts; last below first for none
    };
    static constexpr std::uint32_t kGroups = 4;

    std::vector<Context> m_contexts;
    std::vector<Group> m_groups;
};

struct PronData
{
    CPronunciations words;
    CByteDictionary counters, insertedN;
    std::array<CDroppedH, kSpeakers> droppedH;
};
std::unique_ptr<const PronData> g_data;

}

int LoadPronData(const DataFiles& files)
{
    g_data.reset();
    auto data = std::make_unique<PronData>();
    if (!data->words.Load(files) || !data->counters.Load(files, "pronsd0") || !data->insertedN.Load(files, "pronsd1"))
        return 0;
    for (int speaker = 0; speaker < kSpeakers; ++speaker)
        if (valid_speaker[speaker])
            data->droppedH[static_cast<std::size_t>(speaker)].Load(files, speaker);  // a voice may do without
    LoadCDPData(files);
    LoadEnglishBigram(files);
    g_data = std::move(data);
    return 1;
}

void UnLoadPronData()
{
    g_data.reset();
    UnLoadCDPData();
}

// The refused words come first, so their callers must find another reading: US and LED in
// capitals, the three listed ones in any case, and cm as pos::F, though cm as a unit can still be
// found. The two signs answered here need no entry, but do need loaded data.
std::optional<std::string> GetPsymFromDict(std::string_view word, int pos)
{
    const std::string key = Key(word, pos);
    const std::string lower = util::WithSmallAscii(word);
    if (!g_data || word == "US" || word == "LED" || IsListed(lower, "direct,wallet,edu") || key == "cm_F")
        return {};
    if (key == std::string("°"_ks) + "_SY")
        return "/do/";
    if (key == "#_SY")
        return "syaP";
    if (std::optional<std::string> found = g_data->words.Find(key))
        return found;
    // Units and foreign words get a second try in small letters: "KBS_F" is missed, then "kbs_F"
    // is found.
    return pos == pos::SU || pos == pos::F ? g_data->words.Find(Key(lower, pos)) : std::nullopt;
}

int GetPronNBUFeature(std::string_view key)
{
    return g_data ? static_cast<std::int8_t>(g_data->counters.Find({key}).value_or(0)) : 0;
}

int GetPronInsNdata(std::string_view word, int pos)
{
    // Stored bytes are signed, so 255 comes out as -1, like a missing word.
    const std::optional<std::uint8_t> value = g_data ? g_data->insertedN.Find({Key(word, pos)}) : std::nullopt;
    return value ? static_cast<std::int8_t>(*value) : -1;
}

char GetPronDelHdata(int speaker, std::string_view phones)
{
    if (!g_data || speaker < 0 || speaker >= kSpeakers || phones.size() != 3)
        return 0;
    return g_data->droppedH[static_cast<std::size_t>(speaker)].Find(phones[0], phones[1], phones[2]);
}

}
