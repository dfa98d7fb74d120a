/*
 * Checks the alignment of written syllables with morphemes, and the decision trees that are
 * learned from examples. The first test writes the answer bytes as numbers to compare them with a
 * table of eojeols; the second learns a small tree, loads it into the engine's class and asks it
 * about known and unknown values.
 */
#include "koreankit/syllable_tags.h"

#include "frontend/data/decision_tree.h"
#include "korean/text/codes/hangul_codes.h"
#include "koreankit/hangul_text.h"
#include "koreankit/memory_tree.h"
#include "langkit/source.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::koreankit;

// "학교/NCN 에/JCD": a number for each syllable that ends a morpheme, "-" for others. The numbers
// are those of data/ko_KR/tags.txt.
TEST(SyllableTags, FollowTheMorphemes)
{
    // The last case can't be aligned: its morphemes have seven syllables, and two written ones
    // take in six at most. So the answer is empty.
    struct Case { const char* eojeol; const char* morphemes; const char* tags; };
    constexpr Case kCases[] = {
        {"학교에서", "학교/NCN 에서/JCD", "- 49 - 81"},
        {"국제학교", "국제/NCN 학교/NCN", "- - - 49"},
        {"갑니다", "가/PVG ㅂ니다/EF", "- - 35"},
        {"갔다", "가/PVG 았/EP 다/EF", "37 97"},
        {"먹을", "먹/PVG 을/ETM", "33 98"},
        {"할", "하/PVG ㄹ/ETM", "34"},
        {"보였다", "보이/PVG 었/EP 다/EF", "- 37 97"},
        {"도와서", "돕/PVG 아서/ECS", "33 - 103"},
        {"난", "나/NPP ㄴ/JX", "20"},
        {"학교", "에서/JCD 를/JCO 은/JX 만/JX 도/JX 의/JCM", ""},
    };
    for (const Case& c : kCases)
    {
        std::vector<korean::TaggedMorph> morphs;
        const std::vector<std::string> all = langkit::SplitWords(c.morphemes);
        for (const std::string& one : all)
        {
            korean::TaggedMorph& morph = morphs.emplace_back();
            morph.text = korean::Ks(one.substr(0, one.find('/')));
            morph.tag = std::string_view(one).substr(one.find('/') + 1);
        }
        std::string tags;
        // Takes off the bit 0x80 that marks an end, which leaves the number of the part of speech.
        for (const char answer : TagSyllables(Characters(c.eojeol), morphs))
            tags.append(tags.empty() ? "" : " ").append(answer == 1 ? "-" : std::to_string(static_cast<std::uint8_t>(answer) & 0x7F));
        EXPECT_EQ(tags, c.tags) << c.eojeol;
    }
}

TEST(MemoryTree, KeepsWhatDiffers)
{
    const std::vector<std::string> texts = {"a", "b", "c"};
    std::vector<TreeExample> examples = {{{0, 7}, 'x', 5}, {{0, 8}, 'y'}, {{1, 7}, 'z', 2}, {{2, 7}, 'q', 0.5f}};
    frontend::CDecisionTree tree;
    ASSERT_TRUE(tree.Load(LearnTree({{1, true}, {0, false}}, texts, examples, 1)));
    const auto ask = [&](const char* text, std::uint32_t number) {
        std::string_view answer;
        EXPECT_EQ(tree.Do(answer, std::vector<frontend::TreeFeature>{number, text}), 0u);
        return std::string(answer);
    };
    // The number 9 is in no example, so "b" alone has to decide and gives z.
    EXPECT_EQ(ask("a", 7) + ask("a", 8) + ask("b", 7) + ask("b", 9), "xyzz");
    EXPECT_EQ(ask("c", 7), "x") << "too seldom to learn from";
    // For a text that no example has, the answer with the greatest weight is expected, the x with
    // 5.
    EXPECT_EQ(ask("new", 7), "x");
}
