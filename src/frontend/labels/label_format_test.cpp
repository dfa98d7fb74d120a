/*
 * Tests the reading of label descriptions and the labels written by them. The first test compares
 * parsed fields and refused descriptions; the others build a small sentence in a LabelledFrontEnd,
 * call MakePhrases once all words are added, and compare the labels that DynamicLabels gets for a
 * format. Most expectations are one string for the whole sentence, with a piece for each phoneme
 * or pause in order.
 */
#include "frontend/labels/label_format.h"

#include "frontend/labels/test_labels.h"
#include "langkit/source.h"
#include "langkit/trees.h"

namespace qlv::frontend {
namespace {

TEST(LabelFormat, ReadsFields)
{
    struct Case { const char* description; std::vector<CFormat> fields; };
    // The codes are written as numbers, so a changed enum value fails here. The third case also
    // has a ')' too many, which is text, and a field without a position, which stays LABEL_unset.
    // A setting gives no field, so the fourth case has just the one for "(empty)".
    const Case cases[] = {
        {"no fields", {}},
        {"(P_curr.identity)", {{.level = 1, .position = 16, .value = 272}}},
        {"%s(P_prev_prev.identity)^(U.#P))", {{.level = 1, .position = 18, .value = 272}, {.level = 6, .value = 80}}},
        {"(sentenceFront=s_l)(empty)", {{.level = 0}}},
        {"({S_curr~S_prev_stressed}.#S)", {{.level = 2, .position = 16, .range_level = 2, .range_type = 2, .range_value = 273, .range_position = 17, .value = 81}}},
        {"(<W_curr~AP_last>.#_W_content)", {{.level = 3, .position = 16, .range_level = 4, .range_type = 4, .range_position = 22, .value = 85}}},
    };
    for (const Case& c : cases)
    {
        CLabelFormat format;
        ASSERT_EQ(format.GetFormat(c.description), 0u) << c.description;
        ASSERT_EQ(format.m_items.size(), c.fields.size()) << c.description;
        for (std::size_t i = 0; i < c.fields.size(); ++i)
            EXPECT_EQ(format.m_items[i].field, c.fields[i]) << c.description;
    }

    // Used again for the bad descriptions below, so the first of them must also get rid of the
    // "sil" and the field read here.
    CLabelFormat format;
    format.GetFormat("(sentenceFront=sil)(sentenceEnd=)(pause=0)<(P_curr.identity)>");
    EXPECT_EQ(format.m_sentence_front + "," + format.m_sentence_end + "," + format.m_pause, "sil,,0");
    EXPECT_EQ(format.m_first_text + format.m_items[0].text, "<>");

    // One byte more than a description may have. The 101 fields take only 707 bytes, so it is
    // their number that is refused.
    std::string many, longText(10000, 'x');
    for (int i = 0; i < 101; ++i)
        many += "(empty)";
    // Among these are a '{' closed by ']', a range without an opener, one without the dot behind
    // its closer, and "curr", which is a keyword but no setting. The last has a name of 100 bytes,
    // one too many, in a description that is itself short enough.
    for (const std::string& bad : {std::string("(P)"), std::string("(P_curr.Identity)"), std::string("({S_curr~S_prev_stressed].#S)"),
                                   std::string("(S_curr~S_prev_stressed.#S)"), std::string("({S_curr~S_prev_stressed}#S)"),
                                   std::string("(P_curr)"), std::string("(P_curr.identity"), std::string("()"), std::string("(P_curr.)"),
                                   std::string("(curr=x)"), many, longText, "(pause=" + longText.substr(0, 100) + ")"})
    {
        EXPECT_EQ(format.GetFormat(bad), kFormatBad) << bad;
        EXPECT_TRUE(format.m_items.empty() && format.m_sentence_front == "pau") << bad;
    }
}

// A front end whose voice wants its labels so.
std::vector<std::string> DynamicLabels(LabelledFrontEnd& front, const char* format, std::uint32_t result = 0, std::span<const std::uint8_t> contentTags = {})
{
    CLabelFormat layout;
    EXPECT_EQ(layout.GetFormat(format), 0u) << format;
    EXPECT_EQ(WriteDynamicLabels(front.context, layout, contentTags), result) << format;
    // Read after a failure too, as the labels before it are expected to stay. They are copied
    // before Finalize, and callers then use the same front end for their next format.
    std::vector<std::string> labels = front.Labels();
    front.labels.Finalize();
    return labels;
}

TEST(DynamicLabels, TellWhatTheFieldsName)
{
    // Words of a stressed and a plain syllable, of none, of one, and of two; a phrase
    // ends after the third. The sentence asks.
    LabelledFrontEnd front;
    // Nine phonemes and three pauses, at the start, behind the third word and at the end, give
    // twelve labels. The word without phonemes has no label, but it counts as a word in the fields
    // below.
    front.Add({t, A, k, a}, kVerb, BREAK_none, 1);
    front.Add({});
    front.Add({a}, kNoun, BREAK_minor);
    front.Add({k, a, t, A}, kVerb);
    front.utterance.m_sentence_type = SENTENCE_question;
    front.MakePhrases();

    struct Case { const char* format; const char* labels; };
    // For its position, its position from the end and its phonemes the third word shows 311, and
    // the first 134, because the empty word between them counts. Ranges leave out the current
    // syllable: in "<S_curr~AP_first>" the stressed first syllable shows 0 and the two after it 1.
    // A boundary is 0 inside a syllable, 1 between syllables, 2 between words and 5 beside a
    // pause.
    constexpr Case kCases[] = {
        {"(P_prev.identity)(P_curr.identity)(P_next_next.identity)", "xpaua pautk taa aka kasp aak aspa spkt kaa atpau tax apaux"},
        {"(P_curr.position_forward)(P_curr.position_backward)", "xx 12 21 12 21 11 xx 12 21 12 21 xx"},
        {"(P_next.position_forward)", "x 2 1 2 1 0 x 2 1 2 x x"},
        {"(P_curr.position_forward_in_W)(P_curr.position_backward_in_W)", "xx 14 23 32 41 11 xx 14 23 32 41 xx"},
        {"(P_curr.boundary_forward)(P_curr.boundary_backward)", "xx 50 01 10 02 25 xx 50 01 10 05 xx"},
        {"(P_curr.isLast)(P_curr.isLastQuestion)(U.isQuestion)", "xxx 001 001 001 001 001 xxx 001 001 001 111 xxx"},
        {"(S_prev.stressed)(S_curr.vowel)(S_next.#P)(empty)", "xxxx 0a20 0a20 1a10 1a10 0a20 xxxx 0a20 0a20 0ax0 0ax0 xxxx"},
        {"(S_curr.tone)(AP_curr.ending)", "xx 1B 1B 0B 0B 0B xB 0Q 0Q 1Q 1Q xQ"},
        {"(S_curr.position_forward_in_AP)(S_curr.position_backward_in_AP)", "xx 13 13 22 22 31 xx 12 12 21 21 xx"},
        {"(<S_curr~AP_first>.#_S_stressed)(<S_curr~AP_last>.#_S_stressed)", "xx 00 00 10 10 10 xx 01 01 00 00 xx"},
        {"(<W_curr~AP_first>.#_W_accented)(<W_curr~AP_last>.#_W_content)", "xx 00 00 00 00 10 xx 00 00 00 00 xx"},
        {"(W_prev.PoS)(W_prev.#S)(W_next_next.#S)", "xxx 0x1 0x1 0x1 0x1 NN0x xxx NN10 NN10 NN10 NN10 xxx"},
        {"(W_curr.position_forward)(W_curr.position_backward)(W_curr.#P)", "xxx 134 134 134 134 311 xxx 114 114 114 114 xxx"},
        {"(AP_prev.#S)(AP_curr.#W)(AP_next.#P)(AP_curr.TOBI_endtone)", "xxxx x34L* x34L* x34L* x34L* x34L* xxxx 31xH 31xH 31xH 31xH xxxx"},
        {"(pause=-)(IP_curr.#W)(IP_next.#W)(U.#AP)(U.#P)", "---- 4-29 4-29 4-29 4-29 4-29 ---- 4-29 4-29 4-29 4-29 ----"},
    };
    for (const Case& c : kCases)
    {
        std::string line;
        for (const std::string& label : DynamicLabels(front, c.format))
            line += (line.empty() ? "" : " ") + label;
        EXPECT_EQ(line, c.labels) << c.format;
    }

    // The question is about its first word.
    ASSERT_TRUE(front.data.m_trees[6].Load(langkit::CompileTree(langkit::ReadSource("[tree 6]\nfeatures = key 0 text, before 3 word\ngiven key asked\nbefore \"\" = \"yes\"\n").at(0))));
    // Twelve labels of one letter each: A for the first syllable of the asked word, F for its
    // second and R for the phonemes after it. The pauses behind the phrases keep the B and Q they
    // had in the table above.
    std::string endings;
    for (const std::string& label : DynamicLabels(front, "(AP_curr.ending)"))
        endings += label;
    EXPECT_EQ(endings, "xAAFFRBRRRRQ");
}

// The layout of the US English voice.
TEST(DynamicLabels, WriteTheWholeLayoutOfAVoice)
{
    // Each single x and 0 outside the brackets is plain text and is the same in every label.
    constexpr const char* kFormat =
        "(P_prev_prev.identity)^(P_prev.identity)-(P_curr.identity)+(P_next.identity)=(P_next_next.identity)"
        "@(P_curr.position_forward)_(P_curr.position_backward)/A:(S_prev.stressed)_0_(S_prev.#P)"
        "/B:(S_curr.stressed)-0-(S_curr.#P)@(S_curr.position_forward)-(S_curr.position_backward)"
        "&(S_curr.position_forward_in_AP)-(S_curr.position_backward_in_AP)"
        "#(<S_curr~AP_first>.#_S_stressed)-(<S_curr~AP_last>.#_S_stressed)$x-x!x-x;x-x|(S_curr.vowel)"
        "/C:(S_next.stressed)+0+(S_next.#P)/D:(W_prev.PoS)_(W_prev.#S)"
        "/E:(W_curr.PoS)+(W_curr.#S)@(W_curr.position_forward)+(W_curr.position_backward)&x+x#x+x/F:(W_next.PoS)_(W_next.#S)"
        "/G:(AP_prev.#S)_(AP_prev.#W)/H:(AP_curr.#S)=(AP_curr.#W)@(AP_curr.position_forward)=(AP_curr.position_backward)|0"
        "/I:(AP_next.#S)=(AP_next.#W)/J:(U.#S)+(U.#W)-(U.#AP)";
    LabelledFrontEnd front;
    front.Add({t, A, k});
    front.MakePhrases();
    const std::vector<std::string> labels = DynamicLabels(front, kFormat);
    // Three phonemes and the pause on either side.
    ASSERT_EQ(labels.size(), 5u);
    EXPECT_EQ(labels[0], "x^x-pau+t=a@x_x/A:x_0_x/B:x-0-x@x-x&x-x#x-x$x-x!x-x;x-x|x/C:x+0+x/D:x_x/E:x+x@x+x&x+x#x+x/F:x_x/G:x_x/H:x=x@x=x|0/I:x=x/J:x+x-x");
    // The vowel is second of three from both ends, hence "@2_2". Where a neighbour is missing, its
    // stress and part of speech show 0 but its counts show x; in the pause above, both show x.
    EXPECT_EQ(labels[2], "pau^t-a+k=pau@2_2/A:0_0_x/B:1-0-3@1-1&1-1#0-0$x-x!x-x;x-x|a/C:0+0+x/D:0_x/E:NN+1@1+1&x+x#x+x/F:0_x/G:x_x/H:1=1@1=1|0/I:x=x/J:1+1-1");
}

// Eight words of one syllable; the second and the fourth are stressed, the third is the
// only verb, and the last the only one accented.
TEST(DynamicLabels, CountDistancesAsVoicesLearntThem)
{
    LabelledFrontEnd front;
    for (int i = 0; i < 8; ++i)
        front.Add({i == 1 || i == 3 ? A : a}, i == 2 ? kVerb : kNoun, BREAK_none, i == 7);
    front.MakePhrases();

    constexpr std::uint8_t kContent[] = {kVerb};
    struct Case { const char* format; const char* labels; };
    // One character for each label, with a pause at both ends. These are not plain distances:
    // syllables 6 to 8 all show 1 for the stressed fourth one. Without an accented syllable before
    // it, the count runs from the start, from 1 at the second syllable to 7 at the last.
    constexpr Case kCases[] = {
        {"({S_curr~S_prev_stressed}.#S)", "xx1010111x"},
        {"({S_curr~S_next_stressed}.#S)", "xx10xxxxxx"},
        {"({S_curr~S_prev_accented}.#S)", "xx1234567x"},
        {"([W_curr~W_prev_content].#W)", "xx1201111x"},
    };
    for (const Case& c : kCases)
    {
        std::string line;
        for (const std::string& label : DynamicLabels(front, c.format, 0, kContent))
            line += label;
        EXPECT_EQ(line, c.labels) << c.format;
    }
    // Label 0 is the pause, so this is the fourth word, right behind the verb. It showed 0 above;
    // without content tags there is no such word to count from.
    EXPECT_EQ(DynamicLabels(front, "([W_curr~W_prev_content].#W)")[4], "x");
}

TEST(DynamicLabels, LeaveOutWhatFails)
{
    LabelledFrontEnd front;
    front.Add({t, a});
    front.MakePhrases();

    using Labels = std::vector<std::string>;
    // The third label loses the failed field together with the texts before and behind it, and
    // keeps its identity.
    EXPECT_EQ(DynamicLabels(front, "100% (P_prev.position_forward_in_W)-(P_curr.identity)"), (Labels{"100% x-pau", "100% x-t", "a", "100% x-pau"}));
    // This format can be read, and fails only in writing: the label of the first pause is there,
    // and the first phoneme ends it.
    EXPECT_EQ(DynamicLabels(front, "(P_curr.identity)(U.#IP)", kFormatBad), Labels{"paux"});
    EXPECT_EQ(DynamicLabels(front, "(P_curr.identity)(IP_curr.#AP)", 1311), Labels{"paux"});
    // A format without fields is also read without an error, but gives no label at all.
    EXPECT_EQ(DynamicLabels(front, "only text", 1311), Labels{});
}

}
}
