/*
 * Looks up words in a table of pause rules and sets a word's break by the first rule that fits.
 * LoadCDPData fills the shared g_rules from a data file; FindCDPEntry then gives the index that
 * MatchCDPRule takes. Loading again or unloading replaces the table, so an index must not be kept
 * across either. With no table loaded nothing is found and breaks stay as they are.
 */
#include "korean/phrasing/pause_rules.h"

#include "korean/phrasing/words.h"
#include "util/byte_reader.h"

#include <algorithm>
#include <string>
#include <vector>

namespace qlv::korean {

namespace {

struct Rule
{
    std::uint32_t pattern;        // in the texts
    // A level is stored as the number itself, not as a digit character.
    char value;                   // 'c' leaves the break, others are its level
    // In bytes, and used only by kind '-'.
    std::uint8_t suffixSize;
    char kind;
    char excluded;                // the context that it isn't for
};
struct Entry
{
    std::uint32_t word;           // in the texts
    // Both ends belong to the range.
    std::uint16_t first, last;    // rules
};
// The records are read in bulk, so their size has to match the data's layout.
static_assert(sizeof(Rule) == 8 && sizeof(Entry) == 8);

struct PauseRules
{
    std::vector<Rule> rules;
    std::vector<Entry> entries;   // sorted by their words
    std::vector<char> texts;

    bool Read(std::span<const std::byte> bytes)
    {
        util::CByteReader in(bytes);
        std::uint32_t count = 0;
        if (!in.Read(count) || !in.Read(count, rules) || !in.Read(count) || !in.Read(count, entries) || !in.Read(count) ||
            !in.Read(count, texts))
            return false;
        // Ends the last text even if the data doesn't, since TextAt reads up to a zero.
        texts.push_back('\0');
        // Checks every offset and range once, so that lookups can index without checks. The order
        // of the entries is not checked, though the binary search depends on it.
        return std::ranges::all_of(rules, [this](const Rule& rule) { return rule.pattern < texts.size(); }) &&
               std::ranges::all_of(entries, [this](const Entry& entry) {
                   return entry.word < texts.size() && entry.first <= entry.last && entry.last < rules.size();
               });
    }
    std::string_view TextAt(std::uint32_t offset) const { return &texts[offset]; }
};

PauseRules g_rules;

bool Fits(const Rule& rule, const EojeolNode& eojeol, std::string_view pattern)
{
    const std::string_view text = eojeol.text;
    const ElistMorph* const last = eojeol.morphs.empty() ? nullptr : &eojeol.morphs.back();
    // Stays empty without morphs or with a tag out of range, and then '_' and '^' can't fit.
    const std::string_view tag = last && last->pos >= 0 && last->pos < pos::Count ? PosName[last->pos] : "";
    switch (rule.kind)
    {
    case '*': return true;
    case 'a': return text == pattern || (text.starts_with("“"_ks) && text.substr("“"_ks.size()) == pattern);
    // The size is compared first, or the subtraction would wrap. A 15-byte text with suffixSize 6
    // is compared from byte 9.
    case '-': return text.size() >= rule.suffixSize && text.substr(text.size() - rule.suffixSize) == pattern;
    case '_': return !tag.empty() && tag == pattern;
    case '^': return !tag.empty() && last->text + "_" + std::string(tag) == pattern;
    default: return false;
    }
}

}

void LoadCDPData(const DataFiles& files)
{
    // Cleared first and replaced only after a complete read, so a missing or broken file leaves an
    // empty table, never half of one.
    g_rules = {};
    const auto bytes = files("cdp.dat.new");
    if (PauseRules rules; bytes && rules.Read(*bytes))
        g_rules = std::move(rules);
}

void UnLoadCDPData() { g_rules = {}; }
bool HasPauseRules() { return !g_rules.rules.empty(); }

std::optional<std::size_t> FindCDPEntry(std::string_view word)
{
    // Gives the first entry not below the word, which may be a different one, so the text is
    // compared again.
    const auto found = std::ranges::lower_bound(g_rules.entries, word, {}, [](const Entry& e) { return g_rules.TextAt(e.word); });
    if (found == g_rules.entries.end() || g_rules.TextAt(found->word) != word)
        return {};
    return static_cast<std::size_t>(found - g_rules.entries.begin());
}

PauseRule MatchCDPRule(EojeolNode& eojeol, std::size_t entry, PauseContext context)
{
    if (entry >= g_rules.entries.size())
        return PauseRule::None;
    // The order of the rules is their priority. The wide index also lets the loop end when `last`
    // is the highest 16-bit value.
    for (std::size_t i = g_rules.entries[entry].first; i <= g_rules.entries[entry].last; ++i)
    {
        const Rule& rule = g_rules.rules[i];
        if (rule.excluded == static_cast<char>(context) || !Fits(rule, eojeol, g_rules.TextAt(rule.pattern)))
            continue;
        if (rule.value == 'c')
            return PauseRule::Applied;
        eojeol.breakLevel = rule.value;
        // A pause counts as Applied, like a break left alone by 'c'; any weaker level is reported
        // as Settled.
        return rule.value == kIntonation ? PauseRule::Applied : PauseRule::Settled;
    }
    return PauseRule::None;
}

}
