#include "lang/european/labels.h"

#include "frontend/labels/test_labels.h"

using namespace qlv::european;
using namespace qlv::frontend;

namespace {

constexpr const char* kSilence = "/A:0_0_0/B:x-x-x@x-x&x-x#x-x$x-x!x-x;x-x|x/C:0+0+0/D:0_0/E:x+x@x+x&x+x#x+x/F:0_0/G:0_0/H:x=x@x=x|0/I:0=0/J:0+0-0";

}

TEST(RuleLabels, TellOfOnePhoneme)
{
    LabelledFrontEnd front;
    front.Add({A});
    front.MakePhrases();
    EXPECT_EQ(front.Write(kRuleLabels), (std::vector<std::string>{
        "x^x-pau+a=x@x_x/A:0_0_0/B:x-x-x@x-x&x-x#x-x$x-x!x-x;x-x|x/C:1+0+1/D:0_0/E:x+x@x+x&x+x#x+x/F:0_1/G:0_0/H:x=x@x=x|0/I:1=1/J:1+1-1",
        "x^pau-a+pau=x@1_1/A:0_0_0/B:1-0-1@1-1&1-1#1-1$1-1!0-0;0-0|a/C:0+0+0/D:0_0/E:0+1@1+1&1+1#0+0/F:0_0/G:0_0/H:1=1@1=1|S/I:0=0/J:1+1-1",
        "x^a-pau+x=x@x_x/A:1_0_1/B:x-x-x@x-x&x-x#x-x$x-x!x-x;x-x|x/C:0+0+0/D:0_1/E:x+x@x+x&x+x#x+x/F:0_0/G:1_1/H:x=x@x=x|0/I:0=0/J:1+1-1"}));

    LabelledFrontEnd silent;
    EXPECT_EQ(silent.Write(kRuleLabels), std::vector<std::string>(2, std::string("x^x-pau+x=x@x_x") + kSilence));
}

TEST(RuleLabels, CountWhatIsAround)
{
    LabelledFrontEnd front;
    front.Add({A}, kNoun, BREAK_minor);
    front.Add({});
    front.Add({t, a, t, A, k, a});
    front.Add({t, t});
    front.utterance.m_sentence_type = SENTENCE_question;
    front.MakePhrases();
    const std::vector<std::string> labels = front.Write(kRuleLabels);
    ASSERT_EQ(labels.size(), 12u);
    EXPECT_EQ(labels[0].substr(0, 16), "x^x-pau+a=t@x_x/") << "overlooks the pause";
    EXPECT_EQ(labels[2], "pau^a-sp+t=a@x_x/A:0_0_0/B:x-x-x@x-x&x-x#x-x$x-x!x-x;x-x|x/C:0+0+0/D:0_0/E:x+x@x+x&x+x#x+x/F:0_3/G:0_0/H:x=x@x=x|0/I:0=0/J:5+4-2");
    EXPECT_EQ(labels[7], "t^a-k+a=t@1_2/A:1_0_2/B:0-0-2@3-1&3-2#2-1$1-1!1-0;0-0|a/C:0+0+2/D:0_0/E:0+3@2+2&1+1#0+0/F:0_1/G:1_1/H:4=3@2=1|Q/I:0=0/J:5+4-2");
    EXPECT_EQ(Between(labels[9], "|", "/C:"), "novowel");
}

TEST(GermanLabels, LimitCounts)
{
    LabelledFrontEnd front;
    for (int i = 0; i < 24; ++i)
        front.Add({A});
    front.MakePhrases();
    const std::vector<std::string> german = front.Write(kGermanLabels), castilian = front.Write(kCastilianLabels);
    struct Case { const char* why; std::size_t syllable; const char* begin; const char* end; const char* german; const char* castilian; };
    constexpr Case kCases[] = {
        {"place of the syllable", 20, "&", "-", "20", "19"},
        {"... one more", 21, "&", "-", "21", "20"},
        {"... and beyond", 22, "&", "-", "20", "20"},
        {"stressed syllables before", 22, "#", "-", "20", "20"},
        {"place of the word, from the end", 22, "@20+", "&", "2", "2"},
        {"syllables of the phrase", 1, "/H:", "=", "19", "19"},
    };
    for (const Case& c : kCases)
    {
        EXPECT_EQ(Between(german[c.syllable], c.begin, c.end), c.german) << c.why;
        EXPECT_EQ(Between(castilian[c.syllable], c.begin, c.end), c.castilian) << c.why;
    }
    EXPECT_EQ(castilian[0].substr(castilian[0].find("/A:")),
              "/A:0_0_0/B:x-x-x@x-x&x-x#x-x$x-x!x-x;x-x|x/C:1+0+1/D:0_0/E:x+x@x+x&x+x#x+x/F:NN_1/G:0_0/H:x=x@x=x|0/I:19=19/J:19+19-1");
}

namespace {

struct TaggedWord { const char* text; std::uint8_t pos; };

// What the labels of a question in one phrase say of its end.
std::string EndTone(const std::vector<TaggedWord>& words, const LabelLayout& layout)
{
    LabelledFrontEnd front;
    for (const TaggedWord& word : words)
        front.AddWord(word.text, {a}).m_pos = word.pos;
    front.utterance.m_sentence_type = SENTENCE_question;
    front.MakePhrases();
    return Between(front.Write(layout)[1], "@1=1|", "/");
}

}

TEST(GermanLabels, KnowQuestionsThatFall)
{
    struct Case { const char* why; std::vector<TaggedWord> words; const char* german; const char* castilian; };
    const Case kCases[] = {
        {"an ordinary one", {{"a", 2}, {"b", 2}, {"c", 2}}, "H", "H"},
        {"an alternative", {{"a", 2}, {"Oder", 2}, {"c", 2}}, "L", "H"},
        {"one in Spanish", {{"a", 2}, {"U", 2}, {"c", 2}}, "H", "L"},
        {"a question word", {{"wann", 19}, {"b", 2}}, "L", "L"},
        {"behind what may be passed", {{"a", 18}, {"b", 23}, {"tja", 2}, {"d", 19}, {"e", 2}}, "L", "H"},
        {"the fifth word", {{"a", 18}, {"b", 18}, {"c", 18}, {"d", 18}, {"e", 19}, {"f", 2}}, "L", "L"},
        {"the sixth", {{"a", 18}, {"b", 18}, {"c", 18}, {"d", 18}, {"e", 18}, {"f", 19}, {"g", 2}}, "H", "H"},
        {"the phrase's last word", {{"a", 18}, {"b", 19}}, "H", "H"},
        {"behind another word", {{"a", 2}, {"b", 19}, {"c", 2}}, "H", "H"},
    };
    for (const Case& c : kCases)
    {
        EXPECT_EQ(EndTone(c.words, kGermanLabels), c.german) << c.why;
        EXPECT_EQ(EndTone(c.words, kCastilianLabels), c.castilian) << c.why;
    }
}

TEST(FrenchLabels, KnowQuestionsThatFall)
{
    struct Case { const char* why; std::vector<TaggedWord> words; const char* tone; };
    const Case kCases[] = {
        {"an ordinary one", {{"a", 2}, {"b", 4}, {"c", 2}}, "H"},
        {"an alternative", {{"a", 2}, {"OU", 2}, {"c", 2}}, "L"},
        {"a question word, behind an article and \"dans\"", {{"a", 3}, {"b", 8}, {"c", 4}, {"d", 2}}, "L"},
        {"... as the second part of a word", {{"qu'où", 0x64}, {"b", 2}}, "L"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(EndTone(c.words, kFrenchLabels), c.tone) << c.why;
}

TEST(LatinAmericanLabels, TellWhatEndsAtAPhoneme)
{
    LabelledFrontEnd front;
    front.Add({a, t, A}, kNoun, BREAK_minor);
    front.Add({t, t});
    front.utterance.m_sentence_type = SENTENCE_exclamation;
    front.MakePhrases();
    EXPECT_EQ(front.Write(kLatinAmericanLabels), (std::vector<std::string>{
        "x^x-pau+a=t@x_x/A:x_x_x/B:x-x-x@x-x&x-x#x-x$x-x!x-x;x-x|x/C:x+x+x/D:x_x/E:x+x@x+x&x+x#x+x/F:x_x/G:x_x/H:x=x^x=x|x/I:x_x/J:x+x-x",
        "x^pau-a+t=a@1_1/A:0_0_0/B:0-0-1@1-2&0-1#0-1$0-0!0-1;4-0|a/C:1+0+2/D:x_0/E:NN+2@0+1&0+0#0+0/F:NN_1/G:0_0/H:2=1^1=1|2/I:1_1/J:3+2-2",
        "pau^a-t+a=sp@1_2/A:0_0_1/B:1-0-2@2-1&1-0#0-0$0-0!0-0;0-0|a/C:0+0+2/D:x_0/E:NN+2@0+1&0+0#0+0/F:NN_1/G:0_0/H:2=1^1=1|2/I:1_1/J:3+2-2",
        "a^t-a+sp=t@2_1/A:0_0_1/B:1-0-2@2-1&1-0#0-0$0-0!0-0;0-2|a/C:0+0+2/D:x_0/E:NN+2@0+1&0+0#0+0/F:NN_1/G:0_0/H:2=1^1=1|2/I:1_1/J:3+2-2",
        "t^a-sp+t=t@x_x/A:x_x_x/B:x-x-x@x-x&x-x#x-x$x-x!x-x;x-x|x/C:x+x+x/D:NN_x/E:x+x@x+x&x+x#x+x/F:x_x/G:x_x/H:x=x^x=x|x/I:x_x/J:x+x-x",
        "a^sp-t+t=pau@1_2/A:1_0_2/B:0-0-2@1-1&0-0#0-0$0-0!0-0;2-0|novowel/C:0+0+0/D:NN_2/E:NN+1@0+1&0+0#0+0/F:x_0/G:2_1/H:1=1^1=1|2/I:0_0/J:3+2-2",
        "sp^t-t+pau=x@2_1/A:1_0_2/B:0-0-2@1-1&0-0#0-0$0-0!0-0;0-4|novowel/C:0+0+0/D:NN_2/E:NN+1@0+1&0+0#0+0/F:x_0/G:2_1/H:1=1^1=1|2/I:0_0/J:3+2-2",
        "t^t-pau+x=x@x_x/A:x_x_x/B:x-x-x@x-x&x-x#x-x$x-x!x-x;x-x|x/C:x+x+x/D:NN_x/E:x+x@x+x&x+x#x+x/F:x_x/G:x_x/H:x=x^x=x|x/I:x_x/J:x+x-x"}));
}

// One vowel before a pause, a syllable without one behind it, and a word of two parts.
TEST(EuropeanLabels, DifferByLanguage)
{
    LabelledFrontEnd front;
    front.Add({t, A}, kNoun, BREAK_minor, 1);
    front.Add({t, t}, kVerb);
    front.Add({a}, kPair);
    front.utterance.m_sentence_type = SENTENCE_question;
    front.MakePhrases();
    struct Case { const char* why; const LabelLayout& layout; const char* begin; const char* pause; const char* phoneme; };
    const Case kCases[] = {
        {"French", kFrenchLabels,
         "x^x-pau+t=a@x_x/A:0_0_0/B:x-x-x@x-x&x-x#x-x$x-x!x-x;x-x|x/C:1+0+2/D:0_0/E:x+x@x+x&x+x#x+x/F:NN_1/G:0_0/H:x=x@x=x|0/I:1=1/J:3+3-2",
         "t^a-sp+t=t@x_x/A:1_0_2/B:x-x-x@x-x&x-x#x-x$x-x!x-x;x-x|novowel/C:0+0+2/D:NN_1/E:x+x@x+x&x+x#x+x/F:VB_1/G:1_1/H:x=x@x=x|0/I:2=2/J:3+3-2",
         "a^sp-t+t=a@1_2/A:1_1_2/B:0-0-2@1-1&0-1#1-1$1-1!0-0;0-0|novowel/C:0+0+1/D:NN_1/E:VB+1@0+1&1+1#0+0/F:A_1/G:1_1/H:2=2@2=1|H/I:0=0/J:3+3-2"},
        {"Portuguese", kPortugueseLabels,
         "x^x-pau+t=a@x_x/A:x_x/B:x-x-x@x-x|x/C:x+x/E:x@x+x/H:x/T:x",
         "t^a-sp+t=t@x_x/A:x_x/B:x-x-x@x-x|x/C:x+x/E:x@x+x/H:x/T:x",
         "a^sp-t+t=a@1_2/A:1_1/B:0-0-2@1-1|no/C:0+0/E:1@1+2/H:1/T:0"},
        {"Brazilian", kBrazilianLabels,
         "x^x-pau+t=a@x_x/A:x_x_x/B:x-x-x@x-x&x-x#x-x$x-x!x-x;x-x|x/C:x+x+x/D:x_x/E:x+x@x+x&x+x#x+x/F:x_x/G:x_x/H:x=x^x=x|x-x/I:x_x/J:x+x-x",
         "t^a-sp+t=t@x_x/A:x_x_x/B:x-x-x@x-x&x-x#x-x$x-x!x-x;x-x|x/C:x+x+x/D:x_x/E:x+x@x+x&x+x#x+x/F:x_x/G:x_x/H:x=x^x=x|x-x/I:x_x/J:x+x-x",
         "a^sp-t+t=a@0_1/A:1_0_2/B:0-0-2@1-1&2-2#0-0$0-0!1-0;1-0|novowel/C:0+0+1/D:NN_1/E:VB+1@2+2&x+x#x+x/F:A-B_1/G:0_0/H:3=3^1=1|0-1/I:x_x/J:3+3-1"},
        {"Italian", kItalianLabels,
         "x^x-pau+t=a@x_x/A:x_x_x/B:x-x@x|x-x&x-x/C:x+x+x/D:x/E:x/F:x=x=x/T:x",
         "t^a-sp+t=t@x_x/A:x_x_x/B:x-x@x|x-x&x-x/C:x+x+x/D:x/E:x/F:x=x=x/T:x",
         "a^sp-t+t=a@1_2/A:1_0_0/B:1-1@1|novowel-2&1-2/C:2+0+2/D:1/E:1/F:2=2=1/T:1"},
        {"Russian", kRussianLabels,
         "x^x-pau+t=a@x_x/A:x_x/B:x-x@x-x|x/C:x+x/D:x/E:x+x@x+x/F:x/H:x@x=x/T:x",
         "t^a-sp+t=t@x_x/A:x_x/B:x-x@x-x|x/C:x+x/D:x/E:x+x@x+x/F:x/H:x@x=x/T:x",
         "a^sp-t+t=a@1_2/A:1_2/B:0-2@1-1|nv/C:0+1/D:NN/E:VB+1@1+2/F:A-B/H:2@2=1/T:0"},
    };
    for (const Case& c : kCases)
    {
        const std::vector<std::string> labels = front.Write(c.layout);
        EXPECT_EQ(labels[0], c.begin) << c.why;
        EXPECT_EQ(labels[3], c.pause) << c.why;
        EXPECT_EQ(labels[4], c.phoneme) << c.why;
    }
    EXPECT_EQ(Between(front.Write(kBrazilianLabels)[6], "|", "/I"), "a/C:0+0+0/D:VB_1/E:A-B+1@3+1&x+x#x+x/F:x_0/G:0_0/H:3=3^1=1|0-3") << "a question's last word";
}
