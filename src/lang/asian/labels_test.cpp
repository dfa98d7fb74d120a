#include "lang/asian/labels.h"

#include "frontend/labels/test_labels.h"

using namespace qlv::asian;
using namespace qlv::frontend;

TEST(TurkishLabels, SplitPairsOfTags)
{
    LabelledFrontEnd shortest;
    shortest.Add({a});
    shortest.MakePhrases();
    EXPECT_EQ(shortest.Write(kTurkishLabels).at(1),
              "x^pau-a+pau=x@1_1/A:0_0_0/B:0-0-1@1-1&1-1#1-1$1-1!0-0;0-0|a/C:0+0+0/D:0_0/E:NN+1@1+1&1+1#0+0/F:0_0/G:0_0/H:1=1^1=1|S/I:0=0/J:1+1-1");

    LabelledFrontEnd front;
    front.Add({a}, kNoun, BREAK_minor);
    front.Add({t, t}, kPair);
    front.Add({a}, kOtherPair);
    front.MakePhrases();
    const std::vector<std::string> labels = front.Write(kTurkishLabels);
    EXPECT_EQ(labels[2], "pau^a-sp+t=t@x_x/A:x_x_x/B:x-x-x@x-x&x-x#x-x$x-x!x-x;x-x|novowel/C:x+x+x/D:x_x/E:x+x@x+x&x+x#x+x/F:x_x/G:x_x/H:x=x^x=x|x/I:x=x/J:x+x-x");
    EXPECT_EQ(labels[3], "a^sp-t+t=a@1_2/A:0_0_1/B:0-0-2@1-1&1-2#1-1$1-1!0-0;0-0|novowel/C:0+0+1/D:A_1/E:B+1@1+2&1+1#0+0/F:C_1/G:1_1/H:2=2^2=1|S/I:0=0/J:3+3-2");
}

TEST(IndonesianLabels, TellNothingFromUntold)
{
    LabelledFrontEnd front;
    front.Add({a}, kNoun, BREAK_minor);
    front.Add({t, t});
    front.MakePhrases();
    front.utterance.m_syllables.m_first->m_stress = '0';  // counts as stress here
    const std::vector<std::string> labels = front.Write(kIndonesianLabels);
    EXPECT_EQ(labels[1], "x^pau-a+sp=t@1_1/A:x_x_x/B:1-0-1@1-1&1-1#1-1$1-1!0-0;0-0|a/C:0+0+2/D:X_x/E:X+1@1+1&1+1#0+0/F:X_1/G:x_x/H:1=1^1=2|P/I:1=1/J:2+2-2");
    EXPECT_EQ(labels[2], "pau^a-sp+t=t@x_x/A:X_X_X/B:x-x-x@x-x&x-x#x-x$x-x!x-x;x-x|x/C:X+X+X/D:X_X/E:X+x@x+x&x+x#x+x/F:X_X/G:X_X/H:x=x^x=x|X/I:X=X/J:X+X-X");
    EXPECT_EQ(Between(labels[3], "|", "/C:"), "x") << "no vowel";
}

TEST(MalayLabels, KnowPausesByTheirNames)
{
    LabelledFrontEnd front;
    front.Add({t, A}, kNoun, BREAK_minor);
    front.Add({t, t});
    front.MakePhrases();
    front.utterance.m_syllables.m_last->m_stress = '0';
    const std::vector<std::string> labels = front.Write(kMalayLabels);
    EXPECT_EQ(labels[0], "x^x-pau+t=a@x_x/A:x_x_x/B:x-x-x@x-x&x-x#x-x$x-x!x-x;x-x|x/C:x+x+x/D:x_x/E:x+x@x+x&x+x#x+x/F:x_x/G:x_x/H:x=x^x=x|x/I:x=x/J:x+x-x");
    EXPECT_EQ(labels[2], "pau^t-a+sp=t@2_1/A:0_0_0/B:1-0-2@1-1&1-1#1-1$1-1!0-0;0-0|a/C:0+0+2/D:x_0/E:x+1@1+1&1+1#0+0/F:x_1/G:0_0/H:1=1^1=2|P/I:1=1/J:2+2-2");
    EXPECT_EQ(labels[3], "t^a-sp+t=t@x_0/A:0_0_0/B:0-0-0@0-0&0-0#0-0$0-0!0-0;0-0|x/C:x+0+0/D:x_0/E:x+0@0+0&x+x#x+x/F:x_0/G:0_0/H:0=0^0=0|x/I:0=0/J:0+0-0");
    EXPECT_EQ(Between(labels[4], "/A:", "@"), "1_0_2/B:0-0-2");
}

TEST(HindiLabels, NameTheLastSyllable)
{
    LabelledFrontEnd front;
    front.Add({t, a, t, A}, kPair);
    front.utterance.m_words.m_last->m_morphemes.push_back({.m_text = "naa"});
    front.Add({t, t}, kVerb);
    front.MakePhrases();
    const std::vector<std::string> labels = front.Write(kHindiLabels);
    EXPECT_EQ(labels[0], "x^x-pau+t=a@x_x/A:0_0_0/B:x-x-x@x-x&x-x#x-x$x-x!x-x;x-x|x/C:0+0+2/D:0_0/E:x+x@x+x&x+x#x+x/F:A_2/G:0_0/H:x=x^1=1|0/I:0=2/J:3+2-1");
    EXPECT_EQ(Between(labels[1], "/H:", "/I"), "3=2^1=1|x");
    EXPECT_EQ(labels[3], "t^a-t+a=t@1_2/A:0_0_2/B:1-0-2@2-1&2-2#1-1$1-1!0-0;0-0|a/C:0+0+2/D:A_0/E:B+2@1+2&1+2#0+1/F:VB_1/G:0_0/H:3=2^1=1|naa/I:0=0/J:3+2-1");
}

TEST(VietnameseLabels, TellTonesAndCounts)
{
    constexpr const char* kPause = "@X_X/A:X_X_X/B:X-X-X@X-X&X-X#X-X$X-X!X-X;X-X|X/C:X+X+X/D:X_X/E:X+X@X+X&X+X#X+X/F:X_X/G:X_X/H:X=X^X=X|X/I:X=X/J:X+X-X";
    TonalFrontEnd front;
    const std::vector<std::string> vietnamese = front.Write(kVietnameseLabels);
    ASSERT_EQ(vietnamese.size(), 10u);
    EXPECT_EQ(vietnamese[0], std::string("X^X-pau+t=a") + kPause);
    EXPECT_EQ(vietnamese[1], "X^pau-t+a=t@1_2/A:X_X_X/B:3-X-2@1-2&1-2#1-1$1-1!0-0;0-0|a/C:4+X+2/D:X_X/E:VB+2@1+1&1+1#0+0/F:NN_1/G:X_X/H:2=1^1=2|P/I:2=2/J:4+3-2");
    EXPECT_EQ(vietnamese[4], "a^t-a+sp=a@2_1/A:3_X_2/B:4-X-2@2-1&2-1#1-1$1-1!0-0;0-0|a/C:1+X+1/D:X_X/E:VB+2@1+1&1+1#0+0/F:NN_1/G:X_X/H:2=1^1=2|P/I:2=2/J:4+3-2");
    EXPECT_EQ(vietnamese[5], std::string("t^a-sp+a=t") + kPause);
    EXPECT_EQ(vietnamese[6], "a^sp-a+t=k@1_1/A:4_X_X/B:1-X-1@1-1&1-2#1-1$1-1!0-0;0-0|a/C:X+X+X/D:VB_X/E:NN+1@1+2&1+1#0+0/F:NN_X/G:2_1/H:2=2^2=1|E/I:X=X/J:4+3-2");
    EXPECT_EQ(vietnamese[8], "a^t-k+pau=X@2_1/A:1_X_1/B:X-X-2@1-1&2-1#1-1$1-1!0-0;0-0|X/C:X+X+X/D:NN_1/E:NN+1@2+1&1+1#0+0/F:X_X/G:2_1/H:2=2^2=1|E/I:X=X/J:4+3-2");
    EXPECT_EQ(vietnamese[9], std::string("t^k-pau+X=X") + kPause);
}

TEST(ThaiLabels, TellWhatIsAround)
{
    constexpr const char* kThaiPause = "@0_0/A:0_0_0/B:0-0-0@0-0&0-0#1-1$1-1!0-0;0-0|X/C:0+0+0/D:X_0/E:X+0@0+0&1+1#0+0/F:X_0/G:0_0/H:0=0^0=0|0/I:0=0/J:0+0-0";
    TonalFrontEnd front;
    const std::vector<std::string> thai = front.Write(kThaiLabels);
    EXPECT_EQ(thai[0], std::string("X^X-pau+t=a") + kThaiPause);
    EXPECT_EQ(thai[1], "X^pau-t+a=t@1_2/A:0_0_X/B:3-0-2@1-2&1-2#1-1$1-1!0-0;6-1|a/C:4+0+2/D:X_1/E:X+2@1+1&1+1#0+0/F:X_1/G:0_0/H:2=1^1=1|2/I:2=2/J:4+3-2");
    EXPECT_EQ(thai[6], "a^sp-a+t=k@1_1/A:4_0_X/B:1-0-1@1-1&1-2#1-1$1-1!0-0;4-6|a/C:0+0+X/D:X_X/E:X+1@1+2&1+1#0+0/F:X_X/G:2_1/H:2=2^1=1|1/I:0=0/J:4+3-2");
}

TEST(ThaiLabels, NeedPhrases)
{
    LabelledFrontEnd front;
    front.Add({a});
    EXPECT_EQ(WriteLabels(front.context, kThaiLabels), kLabelNoSyllable);
    EXPECT_EQ(WriteLabels(front.context, kThaiLabels), kLabelNotEmpty) << "the pause before the error stays";
    front.labels.Finalize();
    front.steps.Syllabify();
    EXPECT_EQ(WriteLabels(front.context, kThaiLabels), kLabelNoSyllable) << "no phrase, but the only code there is";
}
