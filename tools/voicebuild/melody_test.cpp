#include "voicebuild/melody.h"

#include "voicebuild/test_trees.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::voicebuild;

namespace {

constexpr float kOwn = kMiddle + kSemitone;  // the voice's own pitch

// In vowels; no voice elsewhere.
datakit::VoiceStream OwnPitch()
{
    datakit::VoiceStream pitch{.questions = {{"vowel", {"*-a+*"}}}, .trees = {}};
    for (int state = 2; state < 7; ++state)
        pitch.trees.push_back({.state = state, .nodes = {{.id = 0, .question = 0, .no = 2, .yes = 1}}, .pdfs = {{kOwn, 1, 0, 1, 0, 1, 1}, {0, 1, 0, 1, 0, 1, 0}}});
    return pitch;
}

}

TEST(Melody, ChangesTheSyllablesThatItNames)
{
    Melody melody;
    for (const auto& section : langkit::ReadSource("[melody]\nquestion last = 0 1 2 3 4\nexclamation|comma last = own x2 1\nexclamation = own 0 0 0 0 5\n"))
        for (const langkit::SourceLine& line : section.lines)
            melody.push_back(ReadMelody(line));
    datakit::VoiceStream pitch = OwnPitch();
    WriteMelody(pitch, melody, {.vowels = {"a"}, .other_voiced = {"n"}});
    struct Case { const char* why; std::size_t state; const char* label; double semitones; };
    constexpr Case kCases[] = {
        {"begins with the contour", 0, "x^t-a+pau=x@2_1/&1-1#|Q/I:", 0},
        {"and ends with it", 4, "x^t-a+pau=x@2_1/&1-1#|Q/I:", 4},
        {"a coda goes on after the vowel", 0, "t^a-t+pau=x@3_1/&1-1#|Q/I:", 3.15},
        {"before a coda that has a pitch", 4, "x^t-a+n=pau@2_2/&1-1#|Q/I:", 2.65},
        {"and one that has none", 4, "x^t-a+t=pau@2_2/&1-1#|Q/I:", 4},
        {"a statement", 4, "x^t-a+pau=x@2_1/&1-1#|S/I:", 1},
        {"another syllable", 4, "x^t-a+t=a@2_1/&1-2#|Q/I:", 1},
        {"wider and higher than the voice's own", 2, "x^t-a+pau=x@2_1/&1-1#|C/I:", 3},
        {"higher in the end", 4, "x^t-a+t=a@2_1/&1-2#|E/I:", 6},
    };
    for (const Case& c : kCases)
        EXPECT_NEAR((ValueFor(pitch, c.state, c.label) - kMiddle) / kSemitone, c.semitones, 0.01) << c.why;

    for (const char* const wrong : {"last = 1 2 3", "= own 1", "last = own", "lost = own 1", "last = own x 1"})
        EXPECT_THROW(ReadMelody(langkit::ReadSource(std::string("[melody]\n") + wrong).at(0).lines.at(0)), langkit::SourceError) << wrong;
}

TEST(Melody, GivesAllSoundsThePitchOfVowels)
{
    // In the middle, statements are lower and a voiced consonant jumps. Elsewhere all is higher.
    datakit::VoiceStream pitch = OwnPitch();
    pitch.questions.insert(pitch.questions.end(), {{"statement", {"*|S/I:*"}}, {"nasal", {"*-n+*"}}});
    const std::vector<float> jump = {kOwn + 7 * kSemitone, 1, 0, 1, 0, 1, 1};
    for (datakit::VoiceTree& tree : pitch.trees)
    {
        tree.nodes = {{.id = 0, .question = 0, .no = -1, .yes = 1}, {.id = -1, .question = 2, .no = 2, .yes = 3}};
        tree.pdfs = {jump, tree.pdfs[1], jump};
    }
    pitch.trees[2].nodes = {{.id = 0, .question = 0, .no = -1, .yes = -2}, {.id = -1, .question = 2, .no = 2, .yes = 3}, {.id = -2, .question = 1, .no = 1, .yes = 4}};
    pitch.trees[2].pdfs[0][0] = kOwn;
    pitch.trees[2].pdfs.push_back({kOwn - 4 * kSemitone, 1, 0, 1, 0, 1, 1});
    SteadyPitch(pitch, {.vowels = {"a"}, .other_voiced = {"n"}});

    for (std::size_t state = 0; state < 5; ++state)
        for (const char* const sound : {"-a+", "-n+"})
        {
            EXPECT_NEAR((ValueFor(pitch, state, std::string("x^t") + sound + "t=a|S/I:") - kOwn) / kSemitone, -4, 0.05) << sound << state;
            EXPECT_NEAR((ValueFor(pitch, state, std::string("x^t") + sound + "t=a|Q/I:") - kOwn) / kSemitone, 0, 0.05) << sound << state;
        }
    EXPECT_EQ(ValueFor(pitch, 2, "x^a-t+a=a|S/I:", 6), 0) << "no voice, as before";
}

TEST(Melody, StretchesThePitchAroundItsMean)
{
    datakit::VoiceStream pitch = OwnPitch();
    pitch.trees[0].pdfs[0][0] += 5;
    StretchPitch(pitch, 2);
    EXPECT_NEAR(ValueFor(pitch, 0, "x^t-a+t=a"), kOwn + 1 + 2 * 4, 1e-4);
    EXPECT_NEAR(ValueFor(pitch, 1, "x^t-a+t=a"), kOwn + 1 - 2, 1e-4);
}

TEST(Melody, PausesAsTheirSignsAsk)
{
    datakit::VoiceStream durations{.questions = {}, .trees = {{.state = 2, .nodes = {}, .pdfs = {{1, 1, 8, 1, 1, 1, 1, 1, 1, 1}}}}};
    Pauses pauses;
    ReadPause({1, "comma", "180", true}, pauses);
    ReadPause({1, "statement", "360", true}, pauses);
    WritePauses(durations, pauses);
    // The engine speaks 0.9 of what is stored, in frames of 5 ms; four of five states last one.
    EXPECT_FLOAT_EQ(ValueFor(durations, 0, "a^a-sp+a=a@x|C/I:x", 2), 180 / 5 / 0.9f - 4);
    EXPECT_FLOAT_EQ(ValueFor(durations, 0, "a^a-lp+a=a@x|S/I:x", 2), 360 / 5 / 0.9f - 4);
    EXPECT_EQ(ValueFor(durations, 0, "x^a-a+sp=a@1|C/I:x", 2), 8) << "a sound before it";
    EXPECT_THROW(ReadPause({1, "colon", "180", true}, pauses), langkit::SourceError);
}
