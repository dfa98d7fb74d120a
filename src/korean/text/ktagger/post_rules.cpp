/*
 * Loads a table of rewriting rules and applies the first that fits to the analysis of an eojeol.
 * Load checks the offsets and index ranges once, so that the other methods can follow them without
 * tests. Apply looks up three keys in turn and walks through the rules of each key found. A rule
 * must pass the tests on both neighbours before Rewrite tries it on the analysis.
 */
#include "korean/text/ktagger/post_rules.h"

#include "util/bisect.h"
#include "util/byte_reader.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace qlv::korean {

namespace {

// Ends with `suffix` and has something before it.
bool EndsWith(std::string_view text, std::string_view suffix)
{
    return text.size() > suffix.size() && text.ends_with(suffix);
}

// Without the sign the whole text comes back, because substr takes npos as "to the end".
std::string_view Before(std::string_view text, char sign) { return text.substr(0, text.find(sign)); }

// Without an underscore, npos + 1 is 0 and the whole text counts as the tag.
std::string_view LastTag(std::string_view result) { return result.substr(result.rfind('_') + 1); }

bool IsAmong(std::string_view item, std::string_view list)
{
    // The list has a ^ around each item, so that a short item isn't found inside a longer one:
    // "^N^" doesn't occur in "^NP^".
    return list.find('^' + std::string(item) + '^') != list.npos;
}

}

bool CPostRules::Load(CFileBytes file)
{
    CPostRules loaded;
    // Moved in before reading, since the spans point into these bytes. They must also stay where
    // they are when the finished object is moved.
    loaded.m_file = std::move(file);
    util::CByteReader in(loaded.m_file);
    std::uint32_t keys = 0, rules = 0, size = 0;
    for (std::uint32_t& end : loaded.m_groupEnds)
        if (!in.Read(end))
            return false;
    if (!in.Read(keys) || !in.Take(keys, loaded.m_keys) || !in.Read(rules) || !in.Take(rules, loaded.m_rules) ||
        !in.Read(size) || !in.Take(size, loaded.m_strings))
        return false;

    const auto isText = [&](std::uint32_t offset) { return offset < size; };
    // A zero as the last byte ends each text that starts inside the table. Sorted group ends, the
    // last of them no more than the number of keys, keep each group within m_keys.
    if ((size > 0 && loaded.m_strings.back() != 0) || !std::is_sorted(loaded.m_groupEnds.begin(), loaded.m_groupEnds.end()) ||
        loaded.m_groupEnds.back() > keys)
        return false;
    // A key may have no rules, with its last index below its first; then the last isn't checked
    // against the table.
    for (const Key& key : loaded.m_keys)
        if (!isText(key.text) || key.first < 0 || (key.first <= key.last && static_cast<std::uint32_t>(key.last) >= rules))
            return false;
    for (const Rule& rule : loaded.m_rules)
        if (!isText(rule.match) || !isText(rule.previous) || !isText(rule.next) || !isText(rule.replacement))
            return false;
    *this = std::move(loaded);
    return true;
}

bool CPostRules::PreviousFits(const Rule& rule, const Neighbour& previous) const
{
    if (rule.previousTest == 'd')
        return true;
    // This comes before the negation, so without a neighbour a '!' changes nothing.
    if (!previous.exists)
        return rule.previousTest == 'n';
    const std::string_view operand = rule.previousOperand == 'l' ? previous.text : previous.result, wanted = Text(rule.previous);
    bool fits = false;
    switch (rule.previousTest)
    {
    case 'a': fits = operand == wanted; break;
    case 's': fits = operand.starts_with(wanted); break;
    case 'e': fits = EndsWith(operand, wanted); break;
    // Takes the tag from the analysis, whatever operand the rule names.
    case 'l': fits = IsAmong(LastTag(previous.result), wanted); break;
    }
    // Turns the outcome round if the rule is negated. A test that matched no case counts as not
    // fitting, so 'n' with '!' asks for a neighbour to exist.
    return fits != (rule.isNotPrevious == '!');
}

bool CPostRules::NextFits(const Rule& rule, const Neighbour& next) const
{
    if (rule.nextTest == 'd')
        return true;
    if (!next.exists)
        return rule.nextTest == 'n';
    const std::string_view operand = rule.nextOperand == 'l' ? next.text : next.result, wanted = Text(rule.next);
    bool fits = false;
    switch (rule.nextTest)
    {
    case 'a': fits = operand == wanted; break;
    // For "*_N" and the analysis "가_NP", the tag starts behind the underscore at "NP", which
    // begins with "N". The minimum keeps the start in range if there is no underscore, and "*"
    // alone fits nothing.
    case 's':
        // Behind "*" and another sign stands a tag: that of the first morpheme must begin so.
        if (wanted.starts_with('*'))
            fits = wanted.size() > 1 && operand.substr(std::min(Before(operand, '_').size() + 1, operand.size())).starts_with(wanted.substr(2));
        else
            fits = operand.starts_with(wanted);
        break;
    case 'e': fits = EndsWith(operand, wanted); break;
    // With 'y' the first morpheme is compared together with its tag, as in "가_NP", otherwise just
    // its text "가".
    case 'f': fits = IsAmong(Before(next.result, rule.nextOperand == 'y' ? '+' : '_'), wanted); break;
    }
    return fits != (rule.isNotNext == '!');
}

bool CPostRules::Rewrite(const Rule& rule, std::string& result) const
{
    const std::string_view match = Text(rule.match), replacement = Text(rule.replacement);
    switch (rule.kind)
    {
    // Replaces everything without looking at the match text.
    case 'a': result = replacement; return true;
    case 's':
        if (!result.starts_with(match))
            return false;
        result.replace(0, match.size(), replacement);
        return true;
    case 'e':
        // An analysis that equals the match is refused here, though the 's' case accepts it.
        if (!EndsWith(result, match))
            return false;
        result.replace(result.size() - match.size(), match.size(), replacement);
        return true;
    // An unknown kind changes nothing, and Apply goes on to the next rule.
    default: return false;
    }
}

void CPostRules::Apply(std::string_view text, std::string& result, const Neighbour& previous, const Neighbour& next) const
{
    const std::array<std::string, 3> keys = {std::string(text), std::string(Before(result, '_')), std::string(LastTag(result))};
    std::uint32_t begin = 0;
    // Each group begins where the one before ends: ends of 10, 15 and 40 give the keys 0-9, 10-14
    // and 15-39. The step also runs after a continue.
    for (std::size_t group = 0; group < keys.size(); begin = m_groupEnds[group++])
    {
        // Needs the keys of a group in ascending order.
        const std::optional<std::uint32_t> found = util::Bisect(m_groupEnds[group] - begin, [&](std::uint32_t i) {
            return keys[group].compare(Text(m_keys[begin + i].text));
        });
        if (!found)
            continue;
        const Key& key = m_keys[begin + *found];
        // The order of the rules is their priority. If none of them rewrites anything, the next
        // group still gets its turn.
        for (int r = key.first; r <= key.last; ++r)
        {
            const Rule& rule = m_rules[static_cast<std::size_t>(r)];
            if (PreviousFits(rule, previous) && NextFits(rule, next) && Rewrite(rule, result))
                return;
        }
    }
}

}
