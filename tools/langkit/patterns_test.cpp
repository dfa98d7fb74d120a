#include "langkit/patterns.h"

#include "langkit/source.h"

#include <gtest/gtest.h>

using namespace qlv;

// What patterns do when they are right, word_maker_test.cpp shows.
TEST(PatternSource, TellsMistakes)
{
    langkit::PatternNames names;
    names.lexicon = langkit::CompileLexicon(langkit::ReadSource("[units]\nkm = kilometers\n"));
    struct Case { const char* why; const char* rules; const char* message; };
    constexpr Case kCases[] = {
        {"no right side", "LATIN", "expected \"=\""},
        {"a word without quotation marks", "doctor = x", "needs quotation marks"},
        {"an unknown condition", "LATIN(nothing) = x", "no condition and no table"},
        {"no such word in the table", "NUMBER(units) = x", "has no such word"},
        {"an item that isn't there", "LATIN = {2}", "no item 2"},
        {"an unknown reading", "LATIN = {cardinal 1}", "no rule for numbers"},
        {"an open bracket", "LATIN = {1", "\"}\" must end"},
        {"nothing is read", "before LATIN = x", "between 1 and 255"},
        {"words that stay", "LATIN _ after NUMBER = x", "only patterns of [tokens]"},
        {"nothing behind what stays", "[tokens]\nLATIN after before NUMBER = x", "between 1 and 255"},
        {"two ways to read in one word", "LATIN = a{spell 1}", "a blank is missing"},
        {"an unknown text", "LATIN = {point}", "no text of [texts]"},
        {"an unknown text on the left", "LATIN {point} = x", "no text of [texts]"},
        {"a text that names itself", "LATIN = {a}\n[texts]\na = {b}\nb = {a}", "names itself"},
        {"an item that the pattern doesn't give", "LATIN = {a 1}\n[texts]\na = {1} {2}", "item 2"},
        {"a rule that never applies", "LATIN = {1}\nLATIN . = x", "line 3: never applies, as line 2"},
    };
    for (const Case& c : kCases)
        try
        {
            langkit::CompilePatterns(langkit::ReadSource("[words]\n" + std::string(c.rules)), names);
            ADD_FAILURE() << c.why;
        }
        catch (const langkit::SourceError& error)
        {
            EXPECT_NE(std::string(error.what()).find(c.message), std::string::npos) << c.why << ": " << error.what();
        }
}

TEST(PatternSource, MovesNoSignTwice)
{
    struct Case { const char* why; const char* rules; bool isSound; };
    constexpr Case kCases[] = {
        {"USD 50 USD 40", "CURRENCY _? NUMBER = NUMBER {3} | CURRENCY {1}", false},
        {"72 % 50 %", "NUMBER _? % = PERCENT % | NUMBER {1}", false},
        {"another kind of token", "CURRENCY _? NUMBER = NUMBER {3} | TOKEN_CURRENCY {1}", true},
        {"a line before it", "NUMBER before _? % _? NUMBER = {1}\nNUMBER _? % = PERCENT % | NUMBER {1}", true},
        {"joins, and moves nothing", "NUMBER , NUMBER(3 digits) = NUMBER {1}{3}\nSUPERSCRIPT SUPERSCRIPT = SUPERSCRIPT {1}{2}", true},
        {"texts that don't fit again", "\"No\" NUMBER = NUMBER {2} | LATIN number", true},
    };
    for (const Case& c : kCases)
        try
        {
            langkit::CompilePatterns(langkit::ReadSource("[tokens]\n" + std::string(c.rules)), {});
            EXPECT_TRUE(c.isSound) << c.why;
        }
        catch (const langkit::SourceError& error)
        {
            EXPECT_FALSE(c.isSound) << c.why;
            EXPECT_NE(std::string(error.what()).find("line 2: would move"), std::string::npos) << c.why << ": " << error.what();
        }
}

TEST(PatternSource, SharedLinesNeedNoWords)
{
    langkit::PatternNames names;
    constexpr const char* kOwn = "[words]\nLATIN = {1}\n";
    constexpr const char* kShared = "[words]\n$ = {dollar}\nNUMBER = {cardinal 1}\nLATIN(units) = x\n{way} = x\n[tokens]\n% = TOKEN_MEASURE(units) percent\n";
    const auto compile = [&] {
        return langkit::CompilePatterns(langkit::JoinSources(langkit::ReadSource(kOwn), langkit::ReadSource(kShared, 1)), names).patterns.size();
    };
    EXPECT_THROW(compile(), langkit::SourceError);
    names.shared_sources = {1};
    EXPECT_EQ(compile(), 1u);
}

TEST(PatternSource, StopsStandForTwoLines)
{
    constexpr const char* kSource = "[texts]\nnew-start = LATIN(capital)\n[words]\n\"etc\" .? = and so on.\n";
    const frontend::PatternTables tables = langkit::CompilePatterns(langkit::ReadSource(kSource), {});
    ASSERT_EQ(tables.patterns.size(), 3u);  // "etc. He", "etc." and "etc"
    EXPECT_EQ(tables.patterns[0].tokens, 4u);
    EXPECT_EQ(tables.patterns[0].advance, 2u);
    EXPECT_NE(tables.patterns[0].first_action, tables.patterns[1].first_action);
}

TEST(PatternSource, PatternsShareWhatIsAlike)
{
    // With and without the blank they say the same.
    const frontend::PatternTables tables = langkit::CompilePatterns(langkit::ReadSource("[words]\nNUMBER _? % = {1} percent\n"), {});
    EXPECT_EQ(tables.patterns.size(), 2u);
    EXPECT_EQ(tables.actions.size(), 2u);
}
