#include "datakit/files.h"
#include "langkit/numbers.h"

#include "frontend/data/automaton.h"
#include "langkit/source.h"

#include <gtest/gtest.h>

#include <string>

using namespace qlv;

namespace {

class Reader
{
public:
    explicit Reader(std::string_view source)
    {
        langkit::NumberReader numbers = langkit::CompileNumbers(langkit::ReadSource(source));
        m_automaton.Load(datakit::WriteAutomaton(numbers.states));
        m_rules = std::move(numbers.rules);
    }

    // The words, with one blank between them.
    std::string Read(const std::string& rule, std::string_view number) const
    {
        std::uint16_t state = m_rules.at(rule);
        std::string text, words;
        EXPECT_TRUE(m_automaton.Rewrite(number, state, text));
        for (const std::string& word : langkit::SplitWords(text))
            words += (words.empty() ? "" : " ") + word;
        return words;
    }

private:
    frontend::CDFA m_automaton;
    std::map<std::string, std::uint16_t> m_rules;
};

}

TEST(Numbers, English)
{
    const Reader reader(datakit::LoadFile(QLV_DATA "/en_US/numbers.txt"));
    struct Case { const char* rule; const char* number; const char* words; };
    constexpr Case kCases[] = {
        {"cardinal", "0", "zero"},
        {"cardinal", "42", "forty two"},
        {"cardinal", "100000", "one hundred thousand"},
        {"cardinal", "12019", "twelve thousand nineteen"},
        {"cardinal", "007", "zero zero seven"},
        {"cardinal", "1000000", "one million"},
        {"cardinal", "20000000300", "twenty billion three hundred"},
        {"cardinal", "1234567890123456", "one two three four five six seven eight nine zero one two three four five six"},
        {"ordinal", "25", "twenty fifth"},
        {"ordinal", "100", "one hundredth"},
        {"ordinal", "1012", "one thousand twelfth"},
        {"ordinal", "3000000", "three millionth"},
        {"year", "1999", "nineteen ninety nine"},
        {"year", "1900", "nineteen hundred"},
        {"year", "1905", "nineteen oh five"},
        {"year", "2000", "two thousand"},
        {"year", "2009", "two thousand nine"},
        {"year", "2024", "twenty twenty four"},
        {"minutes", "05", "oh five"},
        {"digits", "314", "three one four"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(reader.Read(c.rule, c.number), c.words) << c.rule << " " << c.number;
}

TEST(Numbers, ReadDigitsInAnyOrder)
{
    const Reader german("[einer]\n0 = null\n1 = ein\n2 = zwei\n[ziffer]\n0 = null\n1 = eins\n2 = zwei\n3 = drei\n4 = vier\n5 = fünf\n"
                        "6 = sechs\n7 = sieben\n8 = acht\n9 = neun\n[zehner]\n2 = zwanzig\n3 = dreißig\n"
                        "[zahl]\na = {ziffer a}\na0 = {zehner a}\nab = {einer b}und{zehner a}\n* = {each ziffer}\n");
    EXPECT_EQ(german.Read("zahl", "21"), "einundzwanzig");
    EXPECT_EQ(german.Read("zahl", "32"), "zweiunddreißig");
    EXPECT_EQ(german.Read("zahl", "30"), "dreißig");
    EXPECT_EQ(german.Read("zahl", "1"), "eins");
    EXPECT_EQ(german.Read("zahl", "99"), "neun neun") << "what no line knows is read digit by digit";
    EXPECT_EQ(german.Read("zahl", "211"), "zwei eins eins");
}

TEST(Numbers, JoinDigitsWithoutBlanks)
{
    const Reader chinese("[digit]\n0 = 零\n1 = 一\n2 = 二\n3 = 三\n4 = 四\n5 = 五\n6 = 六\n7 = 七\n8 = 八\n9 = 九\n[digits]\n1* = {joined digit}\n* = {joined digit}\n");
    EXPECT_EQ(chinese.Read("digits", "2024"), "二零二四");
    EXPECT_EQ(chinese.Read("digits", "110"), "一一零");
}

TEST(Numbers, ReadLettersToo)
{
    langkit::NumberReader numbers = langkit::CompileNumbers(langkit::ReadSource(
        "[one]\n1 = one\n* = {each x}\n[x]\na = x\n[letters]\na A = ay\n[letters kana]\nか カ = ka\nき = ki\nÄ = ae\n"));
    frontend::CDFA automaton;
    automaton.Load(datakit::WriteAutomaton(numbers.states));
    const auto read = [&](std::uint16_t state, std::string_view text) {
        std::string output;
        return automaton.Rewrite(text, state, output) ? output : "none";
    };
    constexpr std::uint16_t kSpelling = 1;
    EXPECT_EQ(read(kSpelling, "aA"), "ayay");
    EXPECT_EQ(read(kSpelling, "b"), "none");
    EXPECT_EQ(read(numbers.rules.at("kana"), "カき1くÄ."), "kaki1くae.");
    EXPECT_EQ(read(numbers.rules.at("one"), "1"), "one");
}

TEST(Numbers, TellMistakes)
{
    struct Case { const char* why; const char* source; const char* message; };
    constexpr Case kCases[] = {
        {"no section", "1 = one", "line 1: a section"},
        {"unknown rule", "[a]\nx = {b x}\n* = {each a}", "line 2: there is no rule [b]"},
        {"unknown letter", "[a]\nx = {a y}", "line 2: \"y\" is no letter"},
        {"a circle", "[a]\nx = {a x}\n* = {each a}", "[a] needs itself"},
        {"a digit is missing", "[d]\n1 = one\n[a]\n* = {each d}", "line 4: [d] must know every digit"},
        {"a rule lacks a number", "[d]\n0 = a\n1 = b\n2 = c\n3 = d\n4 = e\n5 = f\n6 = g\n7 = h\n8 = i\n9 = j\n[e]\n1 = x\n"
                                  "[a]\nabcdefgh = {d a}-{d b}-{d c}-{d d}-{d e}-{d f}-{d g}-{e h}\n* = {each d}", "line 14: [a] has too many cases"},
        {"no number", "[a]\n1.5 = x", "line 2: a number is written with"},
    };
    for (const Case& c : kCases)
        try
        {
            langkit::CompileNumbers(langkit::ReadSource(c.source));
            ADD_FAILURE() << c.why;
        }
        catch (const langkit::SourceError& error)
        {
            EXPECT_NE(std::string(error.what()).find(c.message), std::string::npos) << c.why << ": " << error.what();
        }
}
