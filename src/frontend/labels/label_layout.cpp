#include "frontend/labels/label_layout.h"

#include <array>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace qlv::frontend {
namespace {

LabelLasts LastingOf(const LabelItem& item)
{
    if (item.kind == LabelItem::IsFunction)
        return item.lasts;
    if (item.kind != LabelItem::IsField)
        return LabelLasts::Phrase;
    switch (item.field)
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

void Append(CLabelLine& label, const LabelItem& item, const CLabelCursor& at)
{
    const LabelValue value = item.kind == LabelItem::IsField ? at[item.field] : item.kind == LabelItem::IsFunction ? item.function(at) : LabelValue();
    if (value.kind != LabelValue::Number)
    {
        label.Add(value.kind == LabelValue::Name ? value.Text() : item.text);
        return;
    }
    const std::uint32_t number = value.number + static_cast<std::uint32_t>(item.plus);
    label.Add(number > item.most && item.most != LabelItem::kNoLimit ? item.instead : number);
}

// Rows as they are written: texts that always stand there, with what must be asked for between them.
class CRows
{
public:
    CRows()
    {
        m_texts.reserve(2 * std::size_t{kLabelPlaces});
        m_asked.reserve(kLabelPlaces);
    }

    void Add(std::string_view before, const LabelItem& item)
    {
        m_texts += before;
        if (item.kind == LabelItem::IsField || item.kind == LabelItem::IsFunction)
        {
            m_asked.push_back({m_begin, m_texts.size() - m_begin, &item});
            m_begin = m_texts.size();
        }
        else
            m_texts += item.text;
    }

    void Write(const CLabelCursor& at, CLabelLine& label) const
    {
        const char* const texts = m_texts.data();
        for (const Asked& asked : m_asked)
        {
            label.Add(std::string_view(texts + asked.begin, asked.size));
            Append(label, *asked.item, at);
        }
        label.Add(std::string_view(m_texts).substr(m_begin));
    }

private:
    struct Asked
    {
        std::size_t begin, size;  // of the text in front
        const LabelItem* item;
    };

    std::string m_texts;
    std::vector<Asked> m_asked;
    std::size_t m_begin = 0;  // of the text behind them
};

class CLabelWriter
{
public:
    explicit CLabelWriter(std::span<const LabelRow> rows) : m_parts(rows.size(), [&](std::size_t i) { return LastingOf(rows[i].item); })
    {
        for (std::size_t i = 0; i < rows.size(); ++i)
        {
            const LabelRow& row = rows[i];
            m_rows[m_parts.PartOf(i)].Add(row.before, row.item);
            m_pause.Add(row.before, row.pause);
            m_end.Add(row.before, row.end.kind != LabelItem::Unset ? row.end : row.pause);
        }
    }

    std::string_view Write(const CLabelCursor& at)
    {
        m_label.Clear();
        if (at.IsPause())
            (at.IsBegin() || at.IsEnd() ? m_end : m_pause).Write(at, m_label);
        else
            m_parts.Write(at, m_label, [&](std::size_t part, CLabelLine& label) { m_rows[part].Write(at, label); });
        return m_label.Text();
    }

private:
    CLabelParts m_parts;
    std::array<CRows, CLabelParts::kParts> m_rows;
    CRows m_pause, m_end;  // m_end is for the pauses around the sentence
    CLabelLine m_label;
};

std::uint32_t WhatIsMissing(const CPhoneme& phoneme)
{
    const CSyllable* const syllable = phoneme.m_parent;
    const CWord* const word = syllable ? syllable->m_parent : nullptr;
    const CAP* const phrase = word ? word->m_parent : nullptr;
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
        if (const CPhoneme* const phoneme = at.Phoneme(); layout.is_strict && phoneme && !IsPause(phoneme->m_id))
            if (const std::uint32_t missing = WhatIsMissing(*phoneme))
                return layout.has_one_error ? kLabelNoSyllable : missing;
        if (const std::uint32_t result = context.labels.Add(writer.Write(at)))
            return result;
    }
    return 0;
}

}
