/*
 * Reads words by small sets of rules in two ways, directly and with the trees compiled from them,
 * and expects the same phonemes from both. The rules go from text through CLetterRules to trees,
 * which are written out and loaded into the engine's reader as it would get them. Other tests
 * expect the exact message for each mistake in the rules, and check where syllables end by rules
 * of the same notation.
 */
#include "langkit/letter_rules.h"

#include "frontend/data/letter_to_sound.h"
#include "langkit/syllables.h"

#include <gtest/gtest.h>

#include <string>

using namespace qlv;
using namespace qlv::langkit;

namespace {

const std::set<std::string> kPhonemes = {"a", "a1", "a2", "e", "e1", "E", "E1", "k", "s", "tS", "p", "r", "rr", "t"};

std::string Read(const char* rules, const char* word, const std::set<std::string>& phonemes = kPhonemes)
{
    const CLetterRules read(ReadSource(rules), phonemes);
    frontend::CCART reader;
    EXPECT_EQ(reader.Load(0xAB000405, datakit::WriteLetterTrees(read.Compile())), 0u);
    // Compares the two ways of reading for every word of the tests, so a difference shows up even
    // where the expected sounds are wrong.
    EXPECT_EQ(reader.Process(word, 0), read.Read(word)) << word;
    return reader.Process(word, 0);
}

}

TEST(LetterRules, ReadWords)
{
    // In "tkxa", no rule is about k, so it is silent and only counts for "CxV" behind t; the k
    // that is heard comes from x. In "txa", the same list fails, as no second x follows.
    constexpr const char* kRules =
        "[classes]\nFRONT = e é\nV = a FRONT\nC = c h k p r s t x\nROWS = CxV|xx\n"
        "[letters]\nsch = tS\nch(!_) = tS\nc(FRONT) = s\nc = k\nx = k s\nh =\n(_)r (p|t)r = rr\nr = r\n"
        "a(C+e_) = e\na = a\ne é = e\n(s(pa|ta)*)t = k\nt(ROWS_) = p\nt = t\np = p\ns = s\n";
    struct Case { const char* word; const char* sounds; const char* why; };
    constexpr Case kCases[] = {
        {"cache", "k e tS e", "before letters at any distance"},
        {"ce", "s e", "before a class"},
        {"CÉ", "s e", "capitals"},
        {"chch", "tS k", "letters are used once; not at the edge"},
        {"schax", "tS a k s", "three letters, and two phonemes for one"},
        {"rar", "rr a r", "behind the edge"},
        {"pra", "p rr a", "behind one of two"},
        {"spatapat", "s p a k a p a k", "behind a row that repeats"},
        {"tkxa", "p k s a", "before one of a list of rows"},
        {"txa", "t k s a", "... and not"},
        {"ha?a", "a a", "silent and unknown letters"},
        {"", "", "nothing"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Read(kRules, c.word), c.sounds) << c.word << ": " << c.why;
    // 500 sounds and the 499 blanks between them.
    EXPECT_EQ(Read(kRules, std::string(500, 'a').c_str()).size(), 999u);
}

TEST(LetterRules, KnowStress)
{
    // In "papapa", the second a is stressed, as one consonant, a vowel and the edge follow. The
    // first a sees this stress ahead and becomes "a t". In "épapa", the line with 0 comes first
    // and keeps the same pattern from giving a second stress.
    constexpr const char* kRules =
        "[classes]\nV = a e é\nC = k p t\n"
        "[stress]\né = 1\nV(.*é) (é.*)V = 0\nV(C+V_) = 1\n(V.*)a(C_) = 2\n"
        "[letters]\nee = e\ne' = E\ne é = e\na(C*V') = a t\na = a\nk = k\np = p\nt = t\n";
    struct Case { const char* word; const char* sounds; };
    constexpr Case kCases[] = {
        {"papa", "p a1 p a"},          {"papapa", "p a t p a1 p a"}, {"peka", "p E1 k a"},  {"papé", "p a t p e1"},
        {"épapa", "e1 p a p a"}, {"pékee", "p e1 k e"},            {"kapap", "k a t p a2 p"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Read(kRules, c.word), c.sounds) << c.word;
}

TEST(LetterRules, TellMistakes)
{
    // Line numbers count from 1 and include the title of the section.
    struct Case { const char* rules; const char* error; };
    constexpr Case kCases[] = {
        {"[letters]\na = q", "line 2: there is no phoneme q"},
        {"[letters]\na(B) = a", "line 2: there is no class \"B\""},
        {"[letters]\na(b = a", "line 2: a \")\" is missing"},
        {"[letters]\n(a) = a", "line 2: expected letters, with what stands around them in brackets"},
        {"[letters]\na(*) = a", "line 2: \"*\" can't stand here"},
        {"[letters]\na = a\nas = s", "line 3: line 2 always reads these letters first: put it below"},
        {"[letters]\na", "line 2: expected \"letters = phonemes\""},
        {"[classes]\nA = B\nB = A\n", "line 3: there is no class \"A\""},
        {"[classes]\na = b\n", "line 2: the name of a class has capitals from A to Z only"},
        {"[stress]\nab = 1\n", "line 2: stress is decided for one letter"},
        {"[stress]\na = yes\n", "line 2: expected one digit"},
        {"[rules]\n", "line 1: expected [classes], [stress] or [letters]"},
    };
    for (const Case& c : kCases)
        try
        {
            CLetterRules(ReadSource(c.rules), kPhonemes);
            // Reached only if nothing was thrown.
            ADD_FAILURE() << c.rules;
        }
        catch (const SourceError& error)
        {
            EXPECT_STREQ(error.what(), c.error);
        }
}

TEST(LetterRules, MarkVowelsThatAlwaysHaveADigit)
{
    // Here "a" is known only as a0 and a1. The first a has another behind it and gets no stress,
    // so "ax" gives a0 and k; the last one gets a1.
    EXPECT_EQ(Read("[stress]\na(.*a) = 0\na = 1\n[letters]\nax = a k\na = a\nk = k\n", "axka", {"a0", "a1", "k"}), "a0 k k a1");
}

// 1 stands behind the last sound of a syllable.
TEST(Syllables, EndWhereRulesWant)
{
    const datakit::Bytes trees = datakit::WriteLetterTrees(CompileSyllables(
        ReadSource("[classes]\nLIQUID = r\n[syllables]\nV(V)\nV(CV)\nV(CLIQUIDV)\n(V)C(!LIQUIDV)(CV|CLIQUIDV)\n"), {"a0", "a1", "oe0", "tS", "k", "r"}));
    frontend::CCART reader;
    ASSERT_EQ(reader.Load(0xAB000406, trees), 0u);
    // Vowels are given as V with their digit. In "V0 k r V1" the syllable ends before k, as k and
    // a liquid begin the next one together; in "V0 r k V1" they stand the other way round, so it
    // ends behind r.
    struct Case { const char* sounds; const char* ends; };
    constexpr Case kCases[] = {
        {"k V1 tS V0 V0 k", "0 1 0 1 0 0"}, {"V0 k r V1", "1 0 0 0"}, {"V0 r k V1", "0 1 0 0"}, {"V0 k k r V1", "0 1 0 0 0"}, {"k r V0 k", "0 0 0 0"}, {"", ""},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(reader.Syllabify(c.sounds), c.ends) << c.sounds;
    // Lines about syllables have no right side.
    EXPECT_THROW(CompileSyllables(ReadSource("[syllables]\nV(V) = 1\n"), {"a0"}), SourceError);
}
