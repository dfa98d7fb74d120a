/*
 * Writes the labels of a sentence by a stored table of rows. WriteLabels moves a cursor from place
 * to place, lets CLabelWriter build the text there and adds it to the label store, stopping at the
 * first error. The writer cuts the rows into parts by how long their values last, so the text of a
 * syllable, word or phrase is built once and then copied. Pauses go another way, through all rows
 * with items of their own.
 */
#include "frontend/labels/label_layout.h"

#include <string_view>

namespace qlv::frontend {
namespace {

// A field said to last longer than it does would repeat old text from the part kept for its owner;
// one said to last shorter only costs time. A new field that changes with the phoneme must
// therefore be listed, as the default is the syllable. Fixed texts don't change and get the
// longest.
LabelLasts LastingOf(const StoredLabel::Item& item)
{
    if (item.kind == LabelItem::IsFunction)
        return item.lasts;
    if (item.kind != LabelItem::IsField)
        return LabelLasts::Phrase;
    switch (item.which)
    {
    case P1: case P2: case P3: case P4: case P5: case P6: case P7: case PlaceInWord: case PlaceInWordFromEnd: case IsLong:
        return LabelLasts::Phoneme;
    case D1: case D2: case E1: case E2: case E3: case E4: case E5: case E6: case E7: case E8: case F1: case F2:
    case PartBefore: case Part: case PartAfter: case SyllablesAhead: case IsQuestion:
        return LabelLasts::Word;
    case G1: case G2: case H1: case H2: case H3: case H4: case H5: case I1: case I2: case J1: case J2: case J3:
    case Ending: case EndingOrExclamation: case SentenceType:
        return LabelLasts::Phrase;
    default:
        return LabelLasts::Syllable;
    }
}

// Inline, as labels have millions of fields and a call takes longer than most of them.
[[gnu::always_inline]] inline void Append(CLabelLine& label, std::string_view before, const StoredLabel::Item& item, const LabelItem::Function* functions, const CLabelCursor& at)
{
    LabelValue value = item.kind == LabelItem::IsField      ? at[static_cast<LabelField>(item.which)]
                       : item.kind == LabelItem::IsFunction ? functions[item.which](at)
                                                            : LabelValue();
    // The limit applies after `plus`: with plus -1, most 7 and instead 7, a 5 shows 4 and a 12
    // shows 7. A negative result wraps to a huge number and so counts as above the limit.
    if (value.kind == LabelValue::Number)
    {
        value.number += static_cast<std::uint32_t>(item.plus);
        if (value.number > item.most && item.most != LabelItem::kNoLimit)
            value.number = item.instead;
    }
    // Digits lie in a buffer of the label that the next number overwrites, so they are copied at
    // once.
    label.Add(before, label.TextOf(value, item.text));
}

// For one sentence only: the kept parts know their owner by its address alone. The rows and
// functions are not copied and must outlive the writer.
class CLabelWriter
{
public:
    explicit CLabelWriter(const StoredLabel& table)
        : m_rows(table.rows), m_functions(table.functions), m_parts(m_rows.size(), [&](std::size_t i) { return LastingOf(m_rows[i].item); })
    {
    }

    // The text is valid until the next call, which clears it.
    std::string_view Write(const CLabelCursor& at)
    {
        m_label.Clear();
        if (at.IsPause())
            WritePause(at);
        else
            m_parts.Write(at, m_label, [&](std::size_t part, CLabelLine& label) {
                const std::size_t begin = m_parts.BeginOf(part);
                for (const StoredLabel::Row& row : m_rows.subspan(begin, m_parts.EndOf(part) - begin))
                    Append(label, row.before, row.item, m_functions, at);
            });
        return m_label.Text();
    }

private:
    void WritePause(const CLabelCursor& at)
    {
        const bool isOutside = at.IsBegin() || at.IsEnd();
        for (const StoredLabel::Row& row : m_rows)
            Append(m_label, row.before, isOutside && row.end.kind != LabelItem::Unset ? row.end : row.pause, m_functions, at);
    }

    std::span<const StoredLabel::Row> m_rows;
    const LabelItem::Function* m_functions;
    CLabelParts m_parts;
    CLabelLine m_label;
};

std::uint32_t WhatIsMissing(const CPhoneme& phoneme)
{
    const CSyllable* const syllable = phoneme.m_parent;
    const CWord* const word = syllable ? syllable->m_parent : nullptr;
    const CAP* const phrase = word ? word->m_parent : nullptr;
    // Names the innermost gap, and reads a parent only once its child is known to exist.
    return !syllable ? kLabelNoSyllable : !word ? kLabelNoWord : !phrase ? kLabelNoAccentualPhrase : !phrase->m_parent ? kLabelNoIntonationalPhrase : 0;
}

}

std::uint32_t WriteLabels(const Context& context, const LabelLayout& layout)
{
    if (layout.is_strict)
        if (const std::uint32_t result = context.labels.Initialize())
            return result;
    if (!context.utterance.m_phonemes.m_first && !layout.labels_silence)
        return 0;
    CLabelCursor at(context.utterance, *context.data, layout.settings);
    CLabelWriter writer(layout.rows);
    while (at.Step())
    {
        // Checked before the label is written, so a phoneme outside of a phrase gets none.
        if (const CPhoneme* const phoneme = at.Phoneme(); layout.is_strict && phoneme && !IsPause(phoneme->m_id))
            if (const std::uint32_t missing = WhatIsMissing(*phoneme))
                return layout.has_one_error ? kLabelNoSyllable : missing;
        if (const std::uint32_t result = context.labels.Add(writer.Write(at)))
            return result;
    }
    return 0;
}

}
