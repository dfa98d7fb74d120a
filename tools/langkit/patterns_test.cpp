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
        {"two ways to read in one word", "LATIN = a{spell 1}", "a blank is missing"},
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
