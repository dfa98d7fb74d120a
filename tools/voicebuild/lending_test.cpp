/*
 * Checks the notation of recipes, the search for them by IPA, and the rewriting of a voice's
 * streams. The lending tests build tiny streams by hand and let a lending function change them in
 * place. What comes out is read from the leaves, from the patterns of the questions, or by asking
 * the trees for a label's value, where the number tells which leaf was reached.
 */
#include "voicebuild/lending.h"
#include "voicebuild/test_trees.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <vector>

using namespace qlv;
using namespace qlv::voicebuild;

TEST(Recipes, AreReadAsPeopleWriteThem)
{
    struct Case { const char* text; Recipes recipes; };
    const Case cases[] = {
        {"a", {{.phone = "a"}}},
        {"a1 x0.85 | a1", {{.phone = "a1", .length = 0.85f}, {.phone = "a1"}}},
        {"o~n 40%", {{.phone = "o", .other = "n", .join = Recipe::Join::Blend, .share = 0.4f}}},
        {"t+s", {{.phone = "t", .other = "s", .join = Recipe::Join::Row}}},
        {"y+eh+n", {{.phone = "y", .other = "eh", .last = "n", .join = Recipe::Join::Row}}},
        {"i 2600>1900", {{.phone = "i", .formant = 2600, .goal = 1900}}},
        {"ax~f:f -8dB", {{.phone = "ax", .other = "f", .join = Recipe::Join::Blend, .prosody = "f", .level = -8}}},
        {"(a1)b(a1)", {{.phone = "b", .before = "a1", .after = "a1"}}},
    };
    for (const Case& c : cases)
        EXPECT_EQ(ParseRecipes(c.text), c.recipes) << c.text;
    // Empty text, a missing alternative, an unknown word and numbers that are absent or unreadable
    // have to throw, not give a half-read recipe.
    for (const char* const wrong : {"", "a |", "a loud", "a xlong", "a 5>"})
        EXPECT_THROW(ParseRecipes(wrong), std::runtime_error) << wrong;
}

TEST(Recipes, AreFoundForSoundsInIpa)
{
    const CIpaRecipes ipa({{"a", ParseRecipes("a x0.8 | a1")}, {"i", ParseRecipes("i")}, {"t", ParseRecipes("t")}, {"t͡s", ParseRecipes("t+s")}});
    struct Case { const char* ipa; const char* recipe; };
    // A tie bar may be missing, and "ʲ" is passed over. A long "t" is stretched by 1.7, a long "i"
    // by 1.5. In a row "a" gives its second recipe, so "ai" is "a1+i" without the x0.8.
    constexpr Case kCases[] = {
        {"t", "t"},    {"tʲ", "t"},          {"tː", "t x1.7"},       {"ts", "t+s"},
        {"iː", "i x1.5"}, {"ĩ", "i~n 40%"}, {"ai", "a1+i"}, {"tai", "t+a1+i"}, {"ai̯", "a1+i"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(ipa.Find(c.ipa), ParseRecipes(c.recipe)) << c.ipa;
    // "aiai" would take four phones, but a row has room for three: phone, other and last.
    for (const char* const wrong : {"q", "aiai", "ʲ"})
        EXPECT_THROW(ipa.Find(wrong), std::runtime_error) << wrong;
}

TEST(Lending, LongVowelsDrawlLessBeforePauses)
{
    const auto frames = [](float each) { return std::vector<float>{each, each, each, each, each, 1, 1, 1, 1, 1}; };
    // Leaves count from 1: "no" leads to 3 frames per state, "yes" to 8.
    datakit::VoiceStream stream{.questions = {{"last", {"*-1#*"}}},
                                .trees = {{.state = 2, .nodes = {{.id = 0, .question = 0, .no = 1, .yes = 2}}, .pdfs = {frames(3), frames(8)}}}};
    LendDurations(stream, {{"aa", ParseRecipes("a x1.5")}});
    std::vector<float> lengths;
    // The five states are equally long, so five times the first is the whole phone.
    for (const std::vector<float>& pdf : stream.trees[0].pdfs)
        lengths.push_back(std::round(5 * pdf[0]));
    // Sorted, so that the order in which new leaves are stored does not matter.
    std::ranges::sort(lengths);
    // 15 frames become 22.5, rounded to 23, by the full 1.5; the 40 before a pause become only 46,
    // not 60.
    EXPECT_EQ(lengths, (std::vector<float>{15, 23, 40, 46}));  // of any phone, and of this one
}

TEST(Lending, FindsStressInTheNamesOfVowels)
{
    datakit::VoiceStream stream{.questions = {{"1", {"*/B:1-*"}}, {"0", {"*/C:0+*", "*/H:0=*"}}, {"sounds", {"*-e0+*/B:1-*"}}}, .trees = {}};
    AskVowelsForStress(stream, {{"a0", {}}, {"a1", {}}, {"e1", {}}, {"aa1", {}}, {"t", {}}});
    // One "?" for each letter before the digit: "a1" and "e1" share a pattern, "aa1" needs the
    // longer one.
    EXPECT_EQ(stream.questions[0].patterns, (std::vector<std::string>{"*/B:?1-*", "*/B:??1-*"}));
    // Only "a0" ends in 0, so a single width is enough.
    EXPECT_EQ(stream.questions[1].patterns, (std::vector<std::string>{"*/C:?0+*", "*/C:no+*", "*/H:0=*"}));
    // The "e0" names a phone, so it stays while the stress behind it changes.
    EXPECT_EQ(stream.questions[2].patterns, (std::vector<std::string>{"*-e0+*/B:?1-*", "*-e0+*/B:??1-*"}));
}

// Phones "s", "t" and others have the values 10, 20 and 30, behind an "s" one more.
TEST(Lending, LetsPhonemesAskForTheirPhones)
{
    datakit::VoiceStream stream{.questions = {{"s", {"*-s+*"}}, {"t", {"*-t+*"}}, {"after s", {"*^s-*"}}}, .trees = {}};
    const auto pdf = [](float value) { return std::vector<float>(10, value); };
    // The root asks "after s", then both sides ask for "s" and "t". The cases count these states
    // from 0.
    for (int state = 2; state <= 6; ++state)
        stream.trees.push_back({.state = state,
                                .nodes = {{0, 2, -2, -1}, {-1, 0, -3, 1}, {-2, 0, -4, 2}, {-3, 1, 3, 4}, {-4, 1, 5, 6}},
                                .pdfs = {pdf(11), pdf(10), pdf(31), pdf(21), pdf(30), pdf(20)}});
    const std::vector<LentSound> sounds = {
        {"S", ParseRecipes("s")}, {"T", ParseRecipes("t")}, {"TS", ParseRecipes("t+s")}, {"TH", ParseRecipes("s~t")}, {"D", ParseRecipes("(s)t")}, {"O", ParseRecipes("t | s")}};
    LendLogF0(stream, sounds);

    struct Case { const char* why; std::size_t state; const char* label; float value; };
    // In its last state "TS" has reached its "s", which stands behind its own "t" and not behind
    // the label's "S": 10, not 11.
    constexpr Case kCases[] = {
        {"its own phone", 0, "x^x-S+x=x", 10},
        {"behind one that sounds like s", 0, "x^S-T+x=x", 21},
        {"behind one that ends like s", 0, "x^TS-T+x=x", 21},
        {"the first of two", 0, "x^x-TS+x=x", 20},
        {"the second of two stands behind the first", 4, "x^S-TS+x=x", 10},
        {"pretends to stand behind s", 0, "x^x-D+x=x", 21},
        {"without stress", 0, "x^x-O+x=x/B:0-", 20},
        {"with stress", 0, "x^x-O+x=x/B:1-", 10},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(ValueFor(stream, c.state, c.label), c.value) << c.why;
}
