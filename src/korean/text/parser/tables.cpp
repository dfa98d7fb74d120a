/*
 * Reads four tables from data files and answers the parser's questions from them. LoadParserEngine
 * fills a whole new set and puts it in g_tables if all parts loaded; the Get functions and
 * GrammarRules look there and answer with nothing when it is empty. Offsets and counts from the
 * files are checked either while loading or at the question. Spans and views that are handed out
 * point into the set, so they end with the next load or with EndParserEngine.
 */
#include "korean/text/parser/tables.h"

#include "korean/text/codes/stored_dictionary.h"
#include "korean/text/parser/categories.h"
#include "util/byte_reader.h"

#include <algorithm>
#include <cstddef>
#include <iterator>
#include <memory>
#include <numeric>
#include <utility>
#include <vector>

namespace qlv::korean {

namespace {

// The text of a field that is filled up with NULs.
template<std::size_t N>
std::string TextIn(const std::array<char, N>& field)
{
    // A field that is full has no NUL and is taken whole.
    return {field.begin(), std::ranges::find(field, '\0')};
}

class CBigrams
{
public:
    bool Load(const DataFiles& files)
    {
        const std::optional<CFileBytes> bytes = files("bigram.idx");
        if (!bytes)
            return false;
        util::CByteReader in(*bytes);
        // The index has 61 * 61 = 3721 bytes, and the rest of the file is pairs. The order of the
        // reads matters, as Remaining() must be asked after the first. Numbers past the last pair
        // fail the load, so Find needn't test them.
        return in.Read(kRows * kRows, m_index) && in.Read(static_cast<std::uint32_t>(in.Remaining() / sizeof(Categories)), m_pairs) &&
               std::ranges::all_of(m_index, [this](std::uint8_t pair) { return pair == 0 || pair < m_pairs.size(); });
    }

    std::optional<Categories> Find(int first, int second) const
    {
        const auto isRow = [](int pos) { return pos >= 0 && pos < static_cast<int>(kRows); };
        // The row test keeps a category outside the table from reading another row's cell.
        // Categories 2 and 5 look at cell 2 * 61 + 5 = 127.
        if (m_index.empty() || !isRow(first) || !isRow(second))
            return {};
        const std::uint8_t pair = m_index[static_cast<std::size_t>(first) * kRows + static_cast<std::size_t>(second)];
        return pair == 0 ? std::nullopt : std::optional(m_pairs[pair]);
    }

private:
    static constexpr std::uint32_t kRows = 61;
    std::vector<std::uint8_t> m_index;  // 0 for no pair
    std::vector<Categories> m_pairs;
};

// Words with a few strings each, which many share.
template<class Entry, std::size_t kStringSize>
class CSharedStrings
{
public:
    bool Load(const DataFiles& files, const std::string& name)
    {
        std::optional<StoredDictionary> found = ReadDictionary(files, name);
        if (!found)
            return false;
        // Moved into the member before reading, because `entries` points into stored.data and must
        // not outlive it.
        stored = std::move(*found);
        util::CByteReader in(stored.data);
        std::span<const std::array<char, kStringSize>> strings;
        if (!in.Take(stored.keys.GetNumberOfEntry(), entries) ||
            !in.Take(static_cast<std::uint32_t>(in.Remaining() / kStringSize), strings))
            return false;
        // As many strings as fit into what follows the entries; a remainder shorter than a string
        // is ignored.
        texts.reserve(strings.size());
        std::ranges::transform(strings, std::back_inserter(texts), TextIn<kStringSize>);
        return true;
    }

    StoredDictionary stored;
    std::span<const Entry> entries;  // in it: checked when somebody asks
    std::vector<std::string> texts;
};

// Laid straight over the bytes of the file, so the fields must stay bytes in this order. A code is
// a position in the texts.
struct MeaningEntry
{
    std::uint8_t count;
    std::array<std::uint8_t, 9> codes;
};

struct FrameEntry
{
    std::array<std::uint8_t, 2> first;
    std::uint8_t count;

    // Low byte first: 44 and 1 give 44 + 256 = 300.
    std::size_t First() const { return first[0] + 256u * first[1]; }
};

class CGrammar
{
public:
    bool Load(const DataFiles& files)
    {
        const std::optional<CFileBytes> bytes = files("grammar.idx");
        if (!bytes)
            return false;
        util::CByteReader in(*bytes);
        std::uint32_t count = 0, size = 0;
        std::vector<StoredRule> rules;
        std::vector<std::uint32_t> counts;
        // The last text must end in NUL, since Add makes views that run to the next NUL and would
        // otherwise leave the buffer.
        if (!in.Read(count) || !in.Read(count, rules) || !in.Read(size) || !in.Read(size, m_texts) || !in.Read(kRuleGroups, counts) ||
            (size > 0 && m_texts.back() != '\0'))
            return false;
        std::size_t number = 0;
        for (std::size_t group = 0; group < counts.size(); ++group)
        {
            // `number` is at most rules.size(), so the subtraction can't wrap.
            if (counts[group] > rules.size() - number)
                return false;
            groups[group].reserve(counts[group]);
            // A rule that names another group than the one it is counted in is skipped, but still
            // uses up its number.
            for (const std::size_t end = number + counts[group]; number < end; ++number)
                if (rules[number].group == group && !Add(rules[number], number))
                    return false;
        }
        return true;
    }

    std::array<std::vector<GrammarRule>, kRuleGroups> groups;

private:
    struct StoredTest
    {
        std::uint8_t category, kind;
        std::array<std::uint8_t, 2> text;
    };
    struct StoredRule
    {
        std::uint8_t group, relation, maxDistance, unused;
        std::array<StoredTest, 4> tests;
    };

    bool Add(const StoredRule& stored, std::size_t number)
    {
        // Counted over the whole file, skipped rules included: rules 0 to 5 may cross quotes.
        constexpr std::size_t kFirstBoundByQuotes = 6;
        GrammarRule rule{stored.relation, stored.maxDistance, number < kFirstBoundByQuotes, {}};
        for (std::size_t i = 0; i < rule.tests.size(); ++i)
        {
            const StoredTest& test = stored.tests[i];
            const std::size_t text = test.text[0] + 256u * test.text[1];
            // Kind 0 compares no text, so its offset may be anything. With another kind, an offset
            // past the texts fails the whole load.
            if (text >= m_texts.size() && test.kind != 0)
                return false;
            rule.tests[i] = {test.category, test.kind, test.kind != 0 ? &m_texts[text] : ""};
        }
        groups[stored.group].push_back(rule);
        return true;
    }

    // The rules' views point in here, so it must not change after loading.
    std::vector<char> m_texts;  // of the tests
};

struct ParserTables
{
    CBigrams bigrams;
    CSharedStrings<MeaningEntry, 16> meanings;
    CSharedStrings<FrameEntry, 6> frames;
    CGrammar grammar;

    bool Load(const DataFiles& files)
    {
        return bigrams.Load(files) && meanings.Load(files, "sm_dic") && frames.Load(files, "casef") && grammar.Load(files);
    }
};

std::unique_ptr<const ParserTables> g_tables;

}

int LoadParserEngine(const DataFiles& files)
{
    auto tables = std::make_unique<ParserTables>();
    // The former set stays until the new one is read, then goes even if the load failed.
    g_tables = tables->Load(files) ? std::move(tables) : nullptr;
    return g_tables != nullptr;
}

void EndParserEngine() { g_tables.reset(); }

std::optional<Categories> GetBigram(int first, int second)
{
    return g_tables ? g_tables->bigrams.Find(first, second) : std::nullopt;
}

bool GetSmDic(std::string_view form, int pos, FeatureList& features)
{
    // The key is the word, an underscore and the category's name. Without a match `features` is
    // left as it was; with one it is emptied first.
    const std::uint32_t found = g_tables ? g_tables->meanings.stored.keys.String2Hash({form, "_", CategoryName(pos)}) : kNoEntry;
    if (found == kNoEntry)
        return false;
    features = {};
    const MeaningEntry& entry = g_tables->meanings.entries[found];
    const auto& texts = g_tables->meanings.texts;
    // A count above 9 is cut to the nine codes there are, and codes without a text are passed
    // over.
    for (const std::uint8_t code : std::span(entry.codes).first(std::min<std::size_t>(entry.count, entry.codes.size())))
        if (code < texts.size())
            features.Add(texts[code]);
    return true;
}

std::span<const std::string> GetCaseFrame(std::string_view stem, int pos, char suffix)
{
    // This key has no separators, unlike that of GetSmDic.
    const std::uint32_t found = g_tables ? g_tables->frames.stored.keys.String2Hash({stem, CategoryName(pos), {&suffix, 1}}) : kNoEntry;
    if (found == kNoEntry)
        return {};
    const FrameEntry& entry = g_tables->frames.entries[found];
    const std::span<const std::string> texts = g_tables->frames.texts;
    // Entries that reach past the texts give no frames: 3 from position 10 need 13 texts.
    return entry.First() + entry.count <= texts.size() ? texts.subspan(entry.First(), entry.count) : std::span<const std::string>();
}

std::span<const GrammarRule> GrammarRules(int group)
{
    // With tables loaded, a group outside 0 to kRuleGroups - 1 makes at() throw; without them the
    // answer is empty for any group.
    return g_tables ? std::span(g_tables->grammar.groups.at(static_cast<std::size_t>(group))) : std::span<const GrammarRule>();
}

}
