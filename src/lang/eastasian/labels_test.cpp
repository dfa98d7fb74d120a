#include "lang/eastasian/labels.h"

#include "frontend/labels/test_labels.h"

using namespace qlv::eastasian;
using namespace qlv::frontend;

TEST(TaiwanLabels, TellTonesAndBoundaries)
{
    constexpr const char* kPause = "@X_X/A:X_X_X/B:X-X-X@X-X&X-X#X-X$X-X!X-X;X-X|X/C:X+X+X/D:X_X/E:X+X@X+X&X+X#X+X/F:X_X/G:X_X/H:X=X^X=X|X/I:X=X/J:X+X-X";
    TonalFrontEnd front;
    const std::vector<std::string> taiwan = front.Write(kTaiwanLabels);
    EXPECT_EQ(taiwan[0], std::string("X^X-pau+t=a") + kPause);
    EXPECT_EQ(taiwan[1], "x^pau-t+a=t@1_2/A:X_X_X/B:3-0-2@1-2&1-2#1-1$1-1!0-0;3-3|a/C:4+X+2/D:x_X/E:VB+2@1+1&1+1#0+0/F:NN_1/G:X_X/H:2=1^1=2|P/I:2=2/J:4+3-2");
    EXPECT_EQ(taiwan[4], "a^t-a+sp=a@2_1/A:3_X_2/B:4-0-2@2-1&2-1#1-1$1-1!0-0;0-0|a/C:1+X+1/D:x_X/E:VB+2@1+1&1+1#0+0/F:NN_1/G:X_X/H:1=1^1=2|P/I:2=2/J:4+3-2");
    EXPECT_EQ(taiwan[8], "a^t-k+pau=x@2_1/A:1_X_1/B:X-0-2@1-1&2-1#1-1$1-1!0-0;1-1|no/C:X+X+X/D:NN_1/E:NN+1@2+1&1+1#0+0/F:x_X/G:2_1/H:1=2^2=1|E/I:X=X/J:4+3-2");
}

TEST(MandarinLabels, HideWhatIsBehindPauses)
{
    LabelledFrontEnd question;
    question.Add({t, a, t, a}, kVerb);
    question.utterance.m_sentence_type = SENTENCE_question;
    question.MakePhrases();
    question.utterance.m_syllables.m_first->m_stress = '6';
    question.utterance.m_syllables.m_last->m_stress = '3';
    EXPECT_EQ(question.Write(kMandarinLabels).at(1),
              "X^pau-t+a=t@1_2/A:X_X_X/B:6-X-2@1-2&1-2#1-1$1-1!0-0;0-0|a/C:3+X+2/D:X_X/E:VB+2@1+1&1+1#0+0/F:X_X/G:X_X/H:2=1^1=1|Q/I:X=X/J:2+1-1");

    TonalFrontEnd front;
    front.utterance.m_syllables.m_first->m_next->m_rhythm_place = 3;
    front.utterance.m_syllables.m_first->m_next->m_rhythm_place_from_end = 5;
    const std::vector<std::string> labels = front.Write(kMandarinLabels);
    EXPECT_EQ(labels[4], "a^t-a+sp=a@2_1/A:3_X_2/B:4-X-2@3-5&2-1#1-1$1-1!0-0;0-0|a/C:X+X+X/D:X_X/E:VB+2@1+1&1+1#0+0/F:X_X/G:X_X/H:2=1^1=1|P/I:X=X/J:2+1-1");
    EXPECT_EQ(labels[6], "a^sp-a+t=k@1_1/A:X_X_X/B:1-X-3@1-1&1-2#1-1$1-1!0-0;0-0|a/C:X+X+2/D:X_X/E:NN+1@1+2&1+1#0+0/F:NN_1/G:X_X/H:2=2^1=1|E/I:X=X/J:2+2-1");
}

TEST(JapaneseLabels, TellPlacesInThePhrase)
{
    TonalFrontEnd front;
    const std::vector<std::string> labels = front.Write(kJapaneseLabels);
    EXPECT_EQ(labels[0], "x^x-sil+t=a/A:x_x_x@x_x&x/B:x-x-x/F:x-x/G:x+x/H:x=x=x/I:x");
    EXPECT_EQ(labels[3], "t^a-t+a=sp/A:2_2_1@2_1&0/B:1-0-1/F:0-1/G:1+1/H:2=1=1/I:0");
    EXPECT_EQ(labels[8], "a^t-k+sil=x/A:1_1_1@2_1&0/B:2-1-1/F:1-1/G:0+1/H:2=2=0/I:0");
}

TEST(KoreanLabels, TellPlacesOfWords)
{
    LabelledFrontEnd front;
    EXPECT_TRUE(front.data.m_labels.Load(qlv::datakit::WriteLabels({{0x131, "g"}, {0x6E, "u"}, {0x24E, "ng"}, {0x148, "m"}, {0x239, "l"}, {kPauseMinor, "#s"}})));
    const std::initializer_list<std::uint16_t> first = {0x131, 0x6E, 0x24E}, second = {0x148, 0x6E, 0x239};
    CWord& word = front.AddWord("국물", first);
    front.utterance.SetPhonemesToWord(word, second);
    CSyllable* syllable = nullptr;
    for (CPhoneme* phoneme = word.m_first_phoneme; phoneme; phoneme = phoneme->m_next)
    {
        if (phoneme->m_index_in_word % 3 == 1)
            Adopt(word, *(syllable = &front.utterance.m_syllables.Append()));
        Adopt(*syllable, *phoneme);
    }
    front.steps.PhraseBreak();
    const std::vector<std::string> labels = front.Write(kKoreanLabels);
    ASSERT_EQ(labels.size(), 8u);
    EXPECT_EQ(labels[0], "x^x-#e+g=u/S:x@x_x/U:x_x|x-x");
    EXPECT_EQ(labels[1], "x^#e-g+u=ng/S:1@2_2/U:2_3|0-0");
    EXPECT_EQ(labels[6], "m^u-l+#e=x/S:2@1_2/U:2_3|1-0");
    EXPECT_EQ(labels[7], "u^l-#e+x=x/S:x@x_x/U:x_x|x-x");
}

TEST(CantoneseLabels, CountAllWords)
{
    LabelledFrontEnd front;
    for (int i = 0; i < 25; ++i)
        front.Add({a});
    front.MakePhrases();
    EXPECT_EQ(Between(front.Write(kCantoneseLabels)[1], "/H:", "\n"), "19=19@1=1|S/I:0=0/J:25+25-1");
}
