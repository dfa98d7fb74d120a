#include "frontend/text/rewrite_rules.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace qlv::frontend::tn {
namespace {

// The groups of the first match, "-" for those that took no part.
std::vector<std::string> GroupsOf(const char* pattern, const std::string& text)
{
    SubTracker found;
    std::vector<std::string> groups;
    if (regex(pattern).Search(text, 0, found))
        for (std::size_t i = 0; i < found.groups; ++i)
            groups.push_back(found.places[2 * i] == SubTracker::kNowhere ? "-" : text.substr(found.places[2 * i], found.places[2 * i + 1] - found.places[2 * i]));
    return groups;
}

TEST(Regex, FindsTheLeftmostMatchAndItsGroups)
{
    struct Case { const char* pattern; const char* text; std::vector<std::string> groups; };
    const Case kCases[] = {
        {"\\d\\d?:\\d\\d(\\s*(~|-)\\s*)\\d\\d?:\\d\\d", "从9:30 - 10:00", {"9:30 - 10:00", " - ", "-"}},
        {"(\\d+)(\\.|/)(\\d+)", "3/15", {"3/15", "3", "/", "15"}},
        {"(\\d+\\.)?\\d+(MB|M)", "100MB", {"100MB", "-", "MB"}},
        {"(\\d+\\.)?\\d+(MB|M)", "x1.5M", {"1.5M", "1.", "M"}},
        {"a|ab|abc", "abc", {"a"}},            // the first that fits, not the longest
        {"(a|b)*c", "xabac", {"abac", "a"}},
        {"x(a*)*y", "xaay", {"xaay", "aa"}},    // loops of nothing end
        {"(\\d+)年", "2019年", {"2019年", "2019"}},
        {"[!-~]+", "你 ok! 好", {"ok!"}},
        {"[.]", "a.", {}},
        {"[\\.]", "a.", {"."}},
        {"[a\\-]+", "b-a-b", {"-a-"}},
        {"[-a]+", "b-a-b", {"-a-"}},
        {"\\s", "a\n　b", {}},
        {"a.b", "ab", {}},
        {"()", "", {"", ""}},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(GroupsOf(c.pattern, c.text), c.groups) << c.pattern << " in " << c.text;
}

// A long text must neither exhaust the stack nor take time by its square.
TEST(Regex, CopesWithLongTexts)
{
    const std::string blanks(100'000, ' ');
    EXPECT_EQ(GroupsOf("\\d*(\\s+)x", blanks).size(), 0u);
    EXPECT_EQ(GroupsOf("[!-~]*\\.(com|cn)", std::string(100'000, '.')).size(), 0u);
    EXPECT_EQ(GroupsOf("\\s*x", blanks + "x").at(0).size(), 100'001u);
}

bool IsSmall(std::string_view text) { return text.size() < 3; }
std::string InBrackets(int number) { return "<" + std::to_string(number) + ">"; }

TEST(RewriteRules, ChangeGroupsWhereverChecksHold)
{
    struct Case { const char* why; Rule rule; const char* text; const char* result; };
    const Case kCases[] = {
        {"no match", {regex("x"), [](Rewriter& match) { match.doRemove(0); }}, "abc", "abc"},
        {"all matches", {regex("(\\d)-(\\d)"), [](Rewriter& match) { match.doReplace("b", 2); match.doReplace("a", 1); }}, "x1-2, 3-4.", "xa-b, a-b."},
        {"a rejected match isn't searched from inside", {regex("(\\d+)/"), [](Rewriter& match) { match.doCheck(IsSmall, 1); match.doRemove(0); }}, "123/12/", "123/"},
        {"changes within changed groups don't count", {regex("(a(b))"), [](Rewriter& match) { match.doReplace("x", 2); match.doReplace("y", 1); }}, "ab", "y"},
        {"behind what was there", {regex("(\\d)(\\d)"), [](Rewriter& match) { match.doConvert(InBrackets, 1); match.doPushBack("!", 1); match.doPushBack("?", 2); }}, "12", "<1>!2?"},
        {"no such group: the rest is left", {regex("(a)|(b)"), [](Rewriter& match) { match.doPushBack("1", 0); match.doRemove(2); match.doRemove(0); }}, "a", "a1"},
        {"numbers", {regex("\\d+\\s*"), [](Rewriter& match) { match.doConvert(InBrackets, 0); }}, "9999 ,10000 ,0012,4294967299,0000000012345", "<9999>,10000 ,<12>,4294967299,0000000012345"},
        {"empty matches", {regex("a*"), [](Rewriter& match) { match.doPushBack("-", 0); }}, "baa", "-baa--"},
        {"nothing is left", {regex("a+"), [](Rewriter& match) { match.doRemove(0); }}, "aa", "aa"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Rewrite(c.text, {&c.rule, 1}), c.result) << c.why;

    const Rule kBothWays[] = {{regex("a"), [](Rewriter& match) { match.doReplace("b", 0); }}, {regex("b+"), [](Rewriter& match) { match.doReplace("c", 0); }}};
    EXPECT_EQ(Rewrite("aab", kBothWays), "c");
}

}
}
