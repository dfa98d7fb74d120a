/*
 * Tests CSyllabicScript with a small invented script. Load takes a text of rules and answers 0 or
 * the number of the wrong line; Read then turns a word into names of sounds, with a dot between
 * syllables. One set of rules serves for the words, for the reload after a failure and as raw
 * material for the damaged files.
 */
#include "frontend/words/syllabic_script.h"

#include "datakit/hostile.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::frontend;

namespace {

// Latin letters stand for a small script: k and t are of the class "high", n and m may take it
// over; ' is the mark of a tone.
constexpr std::string_view kRules =
    "[sounds]\nshort = A E\nlong = AA\nstops = K T\nleading = high\nled = soft\n"
    "[consonants]\nk = high K K\nt = high T T\nn = soft N N\nm = soft M -\n"
    "[beginnings]\nkn = K N 0.05\n"
    "[ends]\ntn = T 0.1\n"
    "[silent]\nC* xx\n"
    "[parts]\nmatt = ma-ta\nnek+ = N e9\n"
    "[tones]\nhigh = 1 2 3\nhigh ' = 4 4 4\nsoft = 5 6 7\n- = 0 0 0\n"
    "[syllables]\nM:' = E\nCa = A\nCaF = A\nC: = AA\nC:F = AA\neC = E\neCF = E\nu = A\nC+ = A 1.5\n=+ = A 2\n";

}

TEST(SyllabicScript, ReadWords)
{
    CSyllabicScript rules;
    ASSERT_EQ(rules.Load(kRules), 0u);
    struct Case { const char* why; const char* word; const char* names; };
    // The digit behind a vowel comes from the [tones] line of its class. With high = 1 2 3, kak:
    // has 2 in its short open syllable and 1 in the long one; with soft = 5 6 7, n:k has 7, for a
    // long vowel before a stop.
    constexpr Case kCases[] = {
        {"nothing", "", ""},
        {"open and short, open and long", "kak:", "K A2 . K AA1"},
        {"a sonorous end", "kan", "K A1 N"},
        {"an abrupt one behind a long vowel", "n:k", "N AA7 K"},
        {"a vowel written first", "naen", "N A6 . N E6"},
        {"the mark of a tone behind the consonant", "k'a", "K A4"},
        {"two consonants together", "kna", "K N A2"},
        {"one alone lends its class to the next", "tna", "T A2 . N A2"},
        {"... but not to every one", "kta", "K A2 . T A2"},
        {"a vowel written before the first sounds behind the second", "etm", "T A2 . M E2"},
        {"an end of several letters", "natn", "N A6 T"},
        {"only for this class", "k:'", "K E4"},
        {"without a consonant", "u", "A0"},
        {"silent letters", "kaxxk*", "K A2"},
        {"letters that fit nowhere", "ka?a", "K A2"},
        {"a known part, written as it sounds", "mattka", "M A6 . T A2 . K A2"},
        {"by names, when the word goes on", "nekka", "N e9 . K A2"},
        {"... it ends here", "nek", "N A6 . K E2"},
        {"an end that is forced", "ka-nka", "K A2 . N A6 . K A2"},
        {"no word at all", "--??", ""},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(rules.Read(c.word), c.names) << c.why;
    // The rules have no pattern for an a without a consonant, so even a very long run of them has
    // to give nothing.
    EXPECT_EQ(rules.Read(std::string(4000, 'a')), "");
}

TEST(SyllabicScript, TellWhichLineIsWrong)
{
    struct Case { const char* text; std::uint32_t line; };
    constexpr Case kCases[] = {
        {"", 0}, {"[consonants]\nk = high K\n", 2}, {"[consonants]\nkk = high K K\n", 2}, {"[tones]\nhigh = 1 2\n", 2}, {"[tones]\nhigh '' = 1 2 3\n", 2},
        {"[sounds]\nshort = A\n[syllables]\nCa = A\nCb = B\n", 5}, {"[other]\na = b\n", 2}, {"a = b\n", 1},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(CSyllabicScript().Load(c.text), c.line) << c.text;

    CSyllabicScript rules;
    rules.Load(kRules);
    // This load fails on an object that already holds rules: Load must take over a text as a whole
    // or not at all.
    rules.Load("nonsense");
    EXPECT_EQ(rules.Read("ka"), "K A2") << "they stay as they were";
}

TEST(SyllabicScript, SurviveDamage)
{
    datakit::AttackLoader(std::as_bytes(std::span(kRules)), [](std::span<const std::byte> file) {
        CSyllabicScript rules;
        // Read runs only on rules that Load accepted. Its result isn't compared, because altered
        // rules may well give other sounds.
        if (rules.Load({reinterpret_cast<const char*>(file.data()), file.size()}) == 0)
            rules.Read("mattknak:'n+=etnu");
    });
}
