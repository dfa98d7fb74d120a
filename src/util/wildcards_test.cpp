#include "util/wildcards.h"

#include <gtest/gtest.h>

#include <string>

using namespace qlv::util;

TEST(Wildcards, MatchWholeLabels)
{
    struct Case { const char* label; const char* pattern; bool matches; };
    constexpr Case kCases[] = {
        {"x^k-a+b=c", "*-a+*", true}, {"x^k-aa+b", "*-a+*", false}, {"a^k-b+c", "a^*", true}, {"a-b+c", "*+c", true},
        {"bc", "*abc", false},        {"abc", "abc", true},         {"xabc", "abc", false},   {"ab", "*?b*", true},
        {"xaby", "*?b*", true},       {"b", "*?b*", false},         {"anything", "**", true}, {"aXbXb", "a*b", true},
        {"", "*", true},              {"", "?", false},             {"a", "", false},         {"a", "a?", false},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(HTS_pattern_match(c.label, c.pattern), c.matches) << c.label << " " << c.pattern;
    EXPECT_FALSE(HTS_pattern_match(std::string(10000, 'a'), "*a*a*a*a*a*a*a*a*a*b")) << "in no time";
}
