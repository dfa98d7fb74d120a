#include "voicebuild/tones.h"

#include "voicebuild/test_trees.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace qlv;
using namespace qlv::voicebuild;

namespace {

Tones ReadTones(const char* source)
{
    Tones tones;
    for (const langkit::SourceSection& section : langkit::ReadSource(source))
        for (const langkit::SourceLine& line : section.lines)
            ReadTone(line, tones);
    return tones;
}

}

TEST(Tones, AreHeardInThePitch)
{
    const Tones tones = ReadTones("[tones]\n1 = 4 4 4 4 4\n2 before pause = -2 -2 -2 -2 0\n2 = -2 -1 0 1 2\n5 after 2 = 1 1 1 1 1\n5 = -5 -5 -5 -5 -5\n");
    const datakit::VoiceStream stream = MakeToneTrees(tones, {.vowels = {"a?"}, .other_voiced = {"m", "n"}});
    struct Case { const char* why; std::size_t state; const char* label; double semitones; };
    constexpr Case kCases[] = {
        {"the third fifth of a vowel", 2, "x^m-a1+m=a1@2_1/A:X_/B:1-@&1-/C:2+", 4},
        {"the last one", 4, "x^m-a2+m=a1@2_1/A:X_/B:2-@&1-/C:1+", 2},
        {"the last before a pause", 4, "x^m-a2+pau=x@2_1/A:X_/B:2-@&1-/C:X+", 0},
        {"a vowel before a coda has less of the contour", 4, "x^m-a2+n=m@2_2/A:X_/B:2-@&1-/C:1+", 0.425},
        {"the coda has the rest", 4, "m^a2-n+m=a1@3_1/A:X_/B:2-@&1-/C:1+", 2},
        {"and one behind it stays there", 0, "a1^n-m+pau=x@4_1/A:X_/B:1-@&1-/C:X+", 4},
        {"behind another tone, which pulls", 0, "x^m-a5+m=a1@2_1/A:2_/B:5-@&2-/C:1+", 1 - 0.4 + 0.12},
        {"behind any other tone", 2, "x^m-a5+m=a1@2_1/A:1_/B:5-@&2-/C:1+", -5.4},
        {"an onset comes from the tone before", 2, "x^x-m+a1=m@1_2/A:5_/B:1-@&1-/C:1+", 4},
        {"and goes to this one", 2, "x^x-m+a1=m@1_2/A:5_/B:1-@&2-/C:1+", -0.9},
        {"phrases sink", 2, "x^m-a1+m=a1@2_1/A:1_/B:1-@&12-/C:2+", 2.6},
        {"without a tone", 2, "x^m-a0+m=a1@2_1/A:X_/B:X-@&1-/C:2+", 0},
    };
    for (const Case& c : kCases)
        EXPECT_NEAR((ValueFor(stream, c.state, c.label) - std::log(185)) / 0.05776, c.semitones, 0.051) << c.why;
    for (const datakit::VoiceTree& tree : stream.trees)
        EXPECT_LT(tree.nodes.size(), 3000u) << "nodes are shared";
}

TEST(Tones, TellMistakes)
{
    for (const char* const wrong : {"[t]\n1 = 1 2 3", "[t]\n1 2 = 1 2 3 4 5", "[t]\n1 before = 1 2 3 4 5", "[t]\n = 1 2 3 4 5", "[t]\n1 = 1 2 3 4 x"})
        EXPECT_THROW(ReadTones(wrong), langkit::SourceError) << wrong;
    Tones blind;
    blind.before = "";
    EXPECT_THROW(ReadTone({1, "1 after 2", "1 2 3 4 5", true}, blind), langkit::SourceError);
}

TEST(Tones, CountAsStress)
{
    Tones tones = ReadTones("[tones]\n1 = 1 1 1 1 1\n3 = 1 1 1 1 1\n5 = 0 0 0 0 0\n");
    tones.unstressed = {"5"};
    datakit::VoiceStream stream{.questions = {{"stress", {"*/B:1-*"}}, {"light", {"*/C:0+*"}}, {"edge", {"*_x/B:*"}}, {"phone", {"*-xa+*"}}}, .trees = {}};
    KnowTones(stream, tones);
    using Patterns = std::vector<std::string>;
    EXPECT_EQ(stream.questions[0].patterns, (Patterns{"*/B:1-*", "*/B:3-*"}));
    EXPECT_EQ(stream.questions[1].patterns, (Patterns{"*/C:0+*", "*/C:5+*"}));
    EXPECT_EQ(stream.questions[2].patterns, (Patterns{"*_0/B:*", "*_X/B:*", "*_x/B:*"}));
    EXPECT_EQ(stream.questions[3].patterns, (Patterns{"*-xa+*"}));

    Tones apart = ReadTones("[tones]\n1 = 1 1 1 1 1\n");
    apart.here = "*|*T/C:*";
    datakit::VoiceStream other{.questions = {{"stress", {"*/B:1-*"}}, {"light", {"*/C:0+*", "*-a+*"}}}, .trees = {}};
    KnowTones(other, apart);
    EXPECT_EQ(other.questions[0].patterns, (Patterns{"*/B:0-*", "*/B:1-*"})) << "all syllables are full where the label shows no tone";
    EXPECT_EQ(other.questions[1].patterns, (Patterns{"*-a+*"}));
}
