// Rules that rewrite a sentence before it is cut into tokens: a pattern, and what is done with its
// groups.
//
//     void ReadDate(Rewriter& date)     // 25/12/2019
//     {
//         date.doCheck(IsDay, 1);
//         date.doReplace(" of ", 2);    // not done if the check has failed
//     }
//     const Rule kRules[] = {{regex("(\\d+)(/)(\\d+)"), ReadDate}};
//     sentence = Rewrite(sentence, kRules);
#pragma once

#include "frontend/data/lexicon.h"
#include "frontend/text/regex.h"

#include <array>
#include <cstddef>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace qlv::frontend::tn {

// A match and its changes. A failed check, or a group that the pattern never came to, ends the
// changes; those before it stay.
class Rewriter
{
public:
    Rewriter(std::string_view text, const SubTracker& found, const CLexicon& tables) : m_text(text), m_found(found), m_tables(tables) {}

    // A check of more than a group.
    void Require(bool condition) { m_go_on = m_go_on && condition; }

    template<class Check>
    void doCheck(Check check, std::size_t group)
    {
        if (MayChange(group))
            m_go_on = check(Group(group));
    }
    void doReplace(std::string_view text, std::size_t group)
    {
        if (MayChange(group))
            m_edits[group] = text;
    }
    void doPushBack(std::string_view text, std::size_t group)
    {
        if (MayChange(group))
            m_edits[group] = m_edits[group].value_or(std::string(Group(group))).append(text);
    }
    void doRemove(std::size_t group) { doReplace({}, group); }

    // Reads a number of at most four digits, zeros before it aside; longer ones stay. `read` makes a
    // text of it.
    template<class Read>
    void doConvert(Read read, std::size_t group)
    {
        if (!MayChange(group))
            return;
        if (const std::optional<int> number = SmallNumber(Group(group)))
            m_edits[group] = read(*number);
    }

    // The group as it was; empty if it took no part.
    std::string_view Group(std::size_t group) const;
    // The whole text, and what stands around the match, as they were before this rule.
    std::string_view Sentence() const { return m_text; }
    std::string_view Before() const { return m_text.substr(0, m_found.places[0]); }
    std::string_view After() const { return m_text.substr(m_found.places[1]); }
    // The language's, for what only words around the match tell.
    const CLexicon& Tables() const { return m_tables; }

    void AppendResult(std::string& output) const { AppendGroup(0, output); }

private:
    bool MayChange(std::size_t group)
    {
        Require(group < m_found.groups);
        return m_go_on;
    }
    static std::optional<int> SmallNumber(std::string_view text);
    void AppendGroup(std::size_t group, std::string& output) const;

    std::string_view m_text;
    const SubTracker& m_found;
    const CLexicon& m_tables;
    bool m_go_on = true;
    std::array<std::optional<std::string>, SubTracker::kGroups> m_edits;
};

struct Rule
{
    regex pattern;
    void (*rewrite)(Rewriter& match);
};

// Runs each rule over the whole text, wherever its pattern matches; the next one sees the
// result. What a rule has looked at and left alone isn't searched by it again.
std::string Rewrite(std::string text, std::span<const Rule> rules, const CLexicon& tables = {});

}
