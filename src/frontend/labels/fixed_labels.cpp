// Full-context labels for voices that describe no layout of their own.
#include "analyzer/language.h"
#include "frontend/labels/label_cursor.h"

#include <string>
#include <string_view>

namespace qlv::frontend {
namespace {

constexpr std::uint32_t kMost = 19, kMostPlaces = 20;

LabelValue Count(const LabelValue& value) { return value.AtMost(kMost); }

// Places that the cursor counts from 0.
LabelValue Place(const LabelValue& value) { return value.AtMost(kMostPlaces - 1).PlusOne(); }

// A name like "A-B" stands for two parts of speech in a row: the later word takes the
// second, and the first counts as its neighbour.
struct TagPair
{
    explicit TagPair(const LabelValue& tag) : whole(tag)
    {
        const std::size_t dash = tag.name.find('-');
        if (dash == std::string_view::npos)
            return;
        isPair = true;
        first = tag.name.substr(0, dash);
        second = tag.name.substr(dash + 1);
    }

    LabelValue whole, first, second;
    bool isPair = false;
};

void WriteLabel(const CLabelCursor& at, bool isQuestion, std::string& label)
{
    const auto& names = at.Names();
    const bool isPau = names[2].name == "pau";
    const bool isPause = isPau || names[2].name == "sp" || names[2].name == "lp";
    // At a pause nothing is known of the neighbours; elsewhere a missing one counts as 0.
    const auto neighbour = [&](const LabelValue& value) { return isPause ? LabelValue() : value.OrZero(); };

    label.clear();
    AppendFields(label, "%^%-%+%=%@%_%", {names[0], names[1], names[2], names[3], names[4], at[P6], at[P7]});
    AppendFields(label, "/A:%_%_%", {neighbour(at[A1]), neighbour(at[A2]), neighbour(at[A3])});
    AppendFields(label, "/B:%-%-%@%-%&%-%#%-%$%-%!%-%;%-%|%",
                 {at[B1], at[B2], at[B3], at[B4].AtMost(kMostPlaces), Count(at[B5]), Place(at[B6]), Place(at[B7]),
                  Place(at[B8]), Place(at[B9]), at[B10].PlusOne(), at[B11].PlusOne(), at[B12], at[B13], at[B14], at[B15],
                  at[B16].kind == LabelValue::None && !isPau ? "novowel" : at[B16]});
    AppendFields(label, "/C:%+%+%", {neighbour(at[C1]), neighbour(at[C2]), neighbour(at[C3])});

    const TagPair before(at[D1]), here(at[E1]), after(at[F1]);
    const LabelValue tagBefore = here.isPair ? here.first : before.isPair ? before.second : before.whole;
    AppendFields(label, "/D:%_%", {neighbour(tagBefore), neighbour(Count(at[D2]))});
    AppendFields(label, "/E:%+%@%+%&%+%#%+%",
                 {here.isPair ? here.second : here.whole, Count(at[E2]), Place(at[E3]), Count(at[E4]), at[E5].PlusOne(),
                  at[E6].PlusOne(), at[E7], at[E8]});
    AppendFields(label, "/F:%_%", {neighbour(after.isPair ? after.first : after.whole), neighbour(Count(at[F2]))});

    const LabelValue phrasesLeft = at[H4].PlusOne();
    const char* const ending = isPause ? nullptr : phrasesLeft.number != 1 ? "P" : isQuestion ? "Q" : "S";
    AppendFields(label, "/G:%_%", {neighbour(Count(at[G1])), neighbour(Count(at[G2]))});
    AppendFields(label, "/H:%=%@%=%|%", {Count(at[H1]), Count(at[H2]), at[H3], phrasesLeft, ending});
    AppendFields(label, "/I:%=%", {neighbour(Count(at[I1])), neighbour(Count(at[I2]))});
    AppendFields(label, "/J:%+%-%", {neighbour(Count(at.SyllableCount())), neighbour(Count(at.WordCount())), neighbour(at.PhraseCount())});
}

}

std::uint32_t ILanguage::GenerateLabel()
{
    CLabelCursor cursor(m_utterance, *m_data, "pau");
    if (!cursor.IsValid())
        return 0;
    std::string label;
    do
    {
        WriteLabel(cursor, m_utterance.m_sentence_type == SENTENCE_question, label);
        if (const std::uint32_t result = Label_Add(label.c_str()))
            return result;
    } while (cursor.Step());
    return 0;
}

}
