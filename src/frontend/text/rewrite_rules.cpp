#include "frontend/text/rewrite_rules.h"

#include <algorithm>
#include <utility>

namespace qlv::frontend::tn {

std::string_view Rewriter::Group(std::size_t group) const
{
    const std::size_t begin = m_found.places[2 * group], end = m_found.places[2 * group + 1];
    return begin == SubTracker::kNowhere || end == SubTracker::kNowhere ? std::string_view() : m_text.substr(begin, end - begin);
}

std::optional<int> Rewriter::SmallNumber(std::string_view text)
{
    int number = 0;
    text.remove_prefix(std::min(text.find_first_not_of(" \t"), text.size()));
    for (const char digit : text)
    {
        if (digit < '0' || digit > '9')
            break;
        number = number * 10 + (digit - '0');
        if (number > 9999)
            return std::nullopt;
    }
    return number;
}

// A changed group hides the changes of those within it.
void Rewriter::AppendGroup(std::size_t group, std::string& output) const
{
    if (m_edits[group])
    {
        output += *m_edits[group];
        return;
    }
    std::size_t at = m_found.places[2 * group];
    const std::size_t end = m_found.places[2 * group + 1];
    for (std::size_t inner = group + 1; inner < m_found.groups; ++inner)
    {
        const std::size_t begin = m_found.places[2 * inner];
        if (begin == SubTracker::kNowhere || begin < at)
            continue;
        if (begin >= end)
            break;
        output += m_text.substr(at, begin - at);
        AppendGroup(inner, output);
        at = m_found.places[2 * inner + 1];
    }
    output += m_text.substr(at, end - at);
}

std::string Rewrite(std::string text, std::span<const Rule> rules, const CLexicon& tables)
{
    SubTracker found;
    std::string output;
    for (const Rule& rule : rules)
    {
        output.clear();
        std::size_t done = 0;
        for (std::size_t from = 0; from <= text.size() && rule.pattern.Search(text, from, found);)
        {
            Rewriter match(text, found, tables);
            rule.rewrite(match);
            output.append(text, done, found.places[0] - done);
            match.AppendResult(output);
            done = found.places[1];
            from = std::max(done, found.places[0] + 1);  // on, even from an empty match
        }
        if (output.empty())
            continue;
        output.append(text, done);
        std::swap(text, output);
    }
    return text;
}

}
