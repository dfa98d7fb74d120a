#include "config/property.h"
#include "frontend/labels/test_labels.h"

#include <cstdlib>
#include <vector>

namespace qlv::frontend {
namespace {

constexpr std::uint16_t B = 0x8201, e = 0x8102, h = 0x4003;  // B has secondary stress

struct Properties
{
    explicit Properties(const std::vector<const char*>& keysAndValues)
    {
        std::vector<const char*> keys, values;
        for (std::size_t i = 0; i < keysAndValues.size(); i += 2)
        {
            keys.push_back(keysAndValues[i]);
            values.push_back(keysAndValues[i + 1]);
        }
        EXPECT_EQ(PROPERTY_Set(static_cast<std::uint32_t>(keys.size()), keys.data(), values.data()), 0u);
    }
    ~Properties() { PROPERTY_Set(0, nullptr, nullptr); }
};

// Says <R&D> "ta", a mute word, and "ka!" behind a pause. The name of "e" shows its
// stress, that of "h" has a mark.
struct SpeakingFrontEnd : LabelledFrontEnd
{
    SpeakingFrontEnd()
    {
        EXPECT_TRUE(data.m_labels.Load(datakit::WriteLabels(
            {{a, "a"}, {A, "a"}, {B, "a"}, {e, "e1"}, {h, "_h"}, {t, "t"}, {k, "k"}, {kPauseMinor, "sp"}})));
        AddWord("<R&D>", {t, A, k, B});
        AddWord("mute", {});
        AddWord("\"ta\"", {t, e}, BREAK_minor).m_pos = kNoun;
        AddWord("ka", {h, a});
        utterance.m_sentence_type = SENTENCE_exclamation;
        MakePhrases();
    }
};

TEST(TextWriters, WriteALineOfPhonemes)
{
    struct Case { const char* why; std::vector<const char*> properties; const char* line; const char* transcription; };
    const Case cases[] = {
        {"nothing set", {}, "t a1 k a1 _ t e1 , _ _h a !", "t a1 k a2 _ t e1 , _ h a !"},
        {"other symbols", {"_XML_Symbol_PrimaryStress", "'", "_XML_Symbol_SecondaryStress", ","},
         "t a' k a' _ t e1 , _ _h a !", "t a' k a, _ t e1 , _ h a !"},
        {"one symbol for both", {"_XML_Show_SecondaryStress", "false"}, "t a1 k a1 _ t e1 , _ _h a !", "t a1 k a1 _ t e1 , _ h a !"},
    };
    for (const Case& c : cases)
    {
        const Properties properties(c.properties);
        SpeakingFrontEnd front;
        char* text = nullptr;
        std::size_t size = 0;
        front.context.options.phoneme_stream = open_memstream(&text, &size);
        EXPECT_EQ(front.steps.GeneratePhonemeLabel(), 0u);
        std::fclose(front.context.options.phoneme_stream);
        EXPECT_EQ(text, std::string(c.line) + "\n") << c.why;
        std::free(text);

        EXPECT_EQ(front.steps.Phoneticize(), 0u);
        EXPECT_STREQ(front.labels.GetPhoneticString(), c.transcription) << c.why;
    }

    LabelledFrontEnd mute;
    mute.Add({});
    mute.Add({});
    mute.steps.Phoneticize();
    EXPECT_STREQ(mute.labels.GetPhoneticString(), "");
}

TEST(TextWriters, GiveTheEnginesOwnStoreBareNames)
{
    LabelledFrontEnd front;
    CLabel* const former = SetLabelStore(&front.labels);
    front.context.labels = nullptr;
    EXPECT_EQ(front.steps.Phoneticize(), 0u);
    EXPECT_STREQ(LABEL_GetPhoneticString(), "");

    front.AddWord("ta", {t, A, kPauseMinor});
    EXPECT_EQ(front.steps.Phoneticize(), 0u);
    EXPECT_STREQ(LABEL_GetPhoneticString(), "t a sp \r\n");
    SetLabelStore(former);
}

TEST(TextWriters, WriteTheDocumentOfASentence)
{
    struct Case { const char* why; std::vector<const char*> properties; const char* document; };
    const Case cases[] = {
        {"nothing set", {}, R"(<s>
 <div text="&lt;R&amp;D&gt;">
  <phoneme alias="t|a1|k|a1|" alphabet="custom">&lt;R&amp;D&gt;</phoneme>
 </div>
 <div text="mute">
  <phoneme alias="" alphabet="custom">mute</phoneme>
 </div>
 <div text="&quot;ta&quot;">
  <phoneme alias="t|e1|," alphabet="custom">&quot;ta&quot;</phoneme>
 </div>
 <div text="ka">
  <phoneme alias="_h|a|!" alphabet="custom">ka</phoneme>
 </div>
</s>
)"},
        {"everything shown", {"_DB_domain", "domain=\"news\"", "_XML_Show_PoS", "true", "_XML_Show_SecondaryStress", "true", "_XML_Show_SyllableBoundary", "true"},
         R"(<s domain="news">
 <div text="&lt;R&amp;D&gt;" POS="0">
  <phoneme alias="t|a1|.k|a2|" alphabet="custom">&lt;R&amp;D&gt;</phoneme>
 </div>
 <div text="mute" POS="0">
  <phoneme alias="" alphabet="custom">mute</phoneme>
 </div>
 <div text="&quot;ta&quot;" POS="NN">
  <phoneme alias="t|e1|," alphabet="custom">&quot;ta&quot;</phoneme>
 </div>
 <div text="ka" POS="0">
  <phoneme alias="_h|a|!" alphabet="custom">ka</phoneme>
 </div>
</s>
)"},
    };
    for (const Case& c : cases)
    {
        const Properties properties(c.properties);
        SpeakingFrontEnd front;
        EXPECT_EQ(front.steps.GenerateXML(), 0u);
        EXPECT_EQ(front.Labels(), std::vector<std::string>{c.document}) << c.why;
        EXPECT_EQ(front.steps.GenerateXML(), kLabelNotEmpty);
        EXPECT_EQ(front.Labels().size(), 1u);
    }
}

// The voice pauses where the markup says so.
TEST(TextWriters, TellTheBreaksOfTheMarkup)
{
    LabelledFrontEnd front;
    CWord& first = front.AddWord("", {}, BREAK_markup);
    first.m_word_type = WORD_break;
    first.m_break_ms = 300;
    front.AddWord("ta", {t, A}, BREAK_markup).m_break_ms = 1000;
    front.AddWord("ka", {k, a});
    front.MakePhrases();
    EXPECT_EQ(front.steps.GenerateXML(), 0u);
    EXPECT_EQ(front.Labels(), std::vector<std::string>{R"(<s>
 <break time="300ms"/>
 <div text="ta">
  <phoneme alias="t|a1|" alphabet="custom">ta</phoneme>
 </div>
 <break time="1000ms"/>
 <div text="ka">
  <phoneme alias="k|a|." alphabet="custom">ka</phoneme>
 </div>
</s>
)"});

    LabelledFrontEnd between;  // two sentences
    CWord& alone = between.AddWord("", {}, BREAK_markup);
    alone.m_word_type = WORD_break;
    alone.m_break_ms = 3000;
    EXPECT_EQ(between.steps.GenerateXML(), 0u);
    EXPECT_EQ(between.Labels(), std::vector<std::string>{"<s>\n <break time=\"3000ms\"/>\n</s>\n"});
}

}
}
