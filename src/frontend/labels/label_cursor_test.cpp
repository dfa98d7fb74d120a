#include "frontend/labels/label_cursor.h"

#include "frontend/labels/test_labels.h"

namespace qlv::frontend {
namespace {

std::vector<std::string> FixedLabels(LabelledFrontEnd& front)
{
    front.MakePhrases();
    EXPECT_EQ(front.steps.GenerateLabel(), 0u);
    return front.Labels();
}

// The fields of all places, one after the other.
std::string Walk(LabelledFrontEnd& front, std::initializer_list<LabelField> fields, LabelPhrases phrases,
                 std::span<const std::uint8_t> contentTags = {})
{
    std::string line;
    const LabelSettings settings = {.content = contentTags, .phrases = phrases};
    for (CLabelCursor at(front.utterance, front.data, settings); at.Step(); line += ' ')
        for (const LabelField field : fields)
        {
            const LabelValue value = at[field];
            line += value.kind == LabelValue::None ? "x" : value.kind == LabelValue::Name ? std::string(value.Text()) : std::to_string(value.number);
        }
    return line;
}

TEST(FixedLabels, TellAPhonemesSurroundings)
{
    constexpr const char* kNothing = "/A:x_x_x/B:x-x-x@x-x&x-x#x-x$x-x!x-x;x-x|x/C:x+x+x/D:x_x/E:x+x@x+x&x+x#x+x/F:x_x/G:x_x/H:x=x@x=x|x/I:x=x/J:x+x-x";

    LabelledFrontEnd shortest;
    shortest.Add({a});
    EXPECT_EQ(FixedLabels(shortest), (std::vector<std::string>{
        std::string("x^x-pau+a=pau@x_x") + kNothing,
        "x^pau-a+pau=x@1_1/A:0_0_0/B:0-0-1@1-1&1-1#1-1$1-1!0-0;0-0|a/C:0+0+0/D:0_0/E:NN+1@1+1&1+1#0+0/F:0_0/G:0_0/H:1=1@1=1|S/I:0=0/J:1+1-1",
        std::string("pau^a-pau+x=x@x_x") + kNothing}));

    LabelledFrontEnd front;
    front.Add({t, A}, kNoun, BREAK_minor);
    front.Add({k, A, t, a}, kVerb);
    const std::vector<std::string> labels = FixedLabels(front);
    ASSERT_EQ(labels.size(), 9u);
    EXPECT_EQ(labels[3], "t^a-sp+k=a@x_x/A:x_x_x/B:x-x-x@x-x&x-x#x-x$x-x!x-x;x-x|novowel/C:x+x+x/D:x_x/E:x+x@x+x&x+x#x+x/F:x_x/G:x_x/H:x=x@x=x|x/I:x=x/J:x+x-x");
    EXPECT_EQ(labels[6], "k^a-t+a=pau@1_2/A:1_0_2/B:0-0-2@2-1&2-1#2-1$1-1!1-0;0-0|a/C:0+0+0/D:NN_1/E:VB+2@1+1&1+1#0+0/F:0_0/G:1_1/H:2=1@2=1|S/I:0=0/J:3+2-2");

    LabelledFrontEnd silent;
    EXPECT_TRUE(FixedLabels(silent).empty());
}

TEST(FixedLabels, MindOddCases)
{
    const auto part = [](const std::string& label, const char* begin, const char* end) {
        const std::size_t at = label.find(begin);
        return label.substr(at, label.find(end) - at);
    };

    LabelledFrontEnd pairs;
    pairs.Add({a}, kOtherPair);
    pairs.Add({a}, kPair, BREAK_none, 1);
    pairs.Add({a}, kOtherPair);
    pairs.utterance.m_sentence_type = SENTENCE_question;
    std::vector<std::string> labels = FixedLabels(pairs);
    EXPECT_EQ(part(labels[2], "/D:", "@2+"), "/D:A_1/E:B+1");
    EXPECT_EQ(part(labels[2], "/F:", "/G:"), "/F:C_1");
    EXPECT_EQ(part(labels[2], "/H:", "/I:"), "/H:3=3@1=1|Q");

    LabelledFrontEnd many;
    for (int i = 0; i < 25; ++i)
        many.Add({t, a, t, a}, kNoun, i < 2 ? BREAK_minor : BREAK_none, 1);
    labels = FixedLabels(many);
    EXPECT_EQ(part(labels[1], "$", "/C:"), "$1-0!0-0;0-0|a");  // the only accented word of its phrase
    EXPECT_EQ(part(labels[1], "/H:", "/I:"), "/H:2=1@1=3|P");
    EXPECT_EQ(part(labels[labels.size() - 2], "&", "#"), "&20-1");
    EXPECT_EQ(part(labels[labels.size() - 2], "/H:", "/I:"), "/H:19=19@3=1|S");
    EXPECT_EQ(part(labels[labels.size() - 2], "/J:", "zz"), "/J:19+19-3");

    LabelledFrontEnd nameless;
    nameless.Add({0x4009, 0x8009}, 99);
    labels = FixedLabels(nameless);
    EXPECT_EQ(part(labels[1], "x^", "/A:"), "x^pau-x+x=pau@1_2");
    EXPECT_EQ(part(labels[1], "|", "/C:"), "|novowel");
    EXPECT_EQ(part(labels[1], "/E:", "@1+"), "/E:x+1");
}

// Five words of one syllable; the second and the fourth are verbs, the first and the
// fourth accented, and a phrase ends after the third.
TEST(LabelCursor, CountsInEitherKindOfPhrase)
{
    struct Case { const char* why; std::initializer_list<LabelField> fields; const char* accentual; const char* intonational; };
    const Case cases[] = {
        {"place of the word", {E3, E4}, "xx 03 12 21 xx 02 11 xx ", "xx 05 14 23 xx 32 41 xx "},
        {"place of the phrase", {H3, H4}, "xx 11 11 11 xx 20 20 xx ", "xx 10 10 10 xx 10 10 xx "},
        {"its end", {H5}, "x L* L* L* x L L x ", "x L L L x L L x "},
        {"accented words", {B10, B11}, "xx 00 10 10 xx 00 10 xx ", "xx 02 01 01 xx 11 10 xx "},
        {"distance to accented words", {B14, B15}, "xx 00 00 00 xx 00 00 xx ", "xx 03 12 21 xx 30 10 xx "},
        {"content words", {E5, E6}, "xx 01 00 10 xx 00 10 xx ", "xx 02 12 11 xx 21 20 xx "},
        {"distance to content words", {E7, E8}, "xx 01 00 10 xx 00 10 xx ", "xx 01 12 11 xx 21 10 xx "},
        {"stressed syllables", {B8, B9, B12, B13}, "xxxx 0102 0101 0000 xxxx 0000 0000 xxxx ", "xxxx 0102 0101 0000 xxxx 1010 1020 xxxx "},
        {"the phrases around", {G1, G2, I1, I2}, "xx33 xx22 xx22 xx22 3322 33xx 33xx 22xx ", "xx03 xxxx xxxx xxxx 55xx xxxx xxxx 55xx "},
        {"the words around", {D1, F1}, "xNN xVB NNNN VBVB NNVB NNNN VBx NNx ", "xNN xVB NNNN VBVB NNVB NNNN VBx NNx "},
    };
    LabelledFrontEnd front;
    front.Add({a}, kNoun, BREAK_none, 1);
    front.Add({a}, kVerb);
    front.Add({A}, kNoun, BREAK_minor);
    front.Add({a}, kVerb, BREAK_none, 1);
    front.Add({a}, kNoun);
    front.MakePhrases();

    constexpr std::uint8_t kContent[] = {kVerb};
    for (const Case& c : cases)
    {
        EXPECT_EQ(Walk(front, c.fields, LabelPhrases::Accentual, kContent), c.accentual) << c.why;
        EXPECT_EQ(Walk(front, c.fields, LabelPhrases::Intonational, kContent), c.intonational) << c.why;
    }
    EXPECT_EQ(Walk(front, {E5, E6, E7, E8}, LabelPhrases::Accentual), "xxxx 0000 0000 0000 xxxx 0000 0000 xxxx ");
    EXPECT_EQ(Walk(front, {E5, E6, E7, E8}, LabelPhrases::Intonational), "xxxx 0004 0013 0022 xxxx 0031 0040 xxxx ");
}

}
}
