#include "frontend/labels/label_layout.h"

#include <charconv>
#include <string>

namespace qlv::frontend {
namespace {

// Whether the item may differ between phonemes of one syllable.
bool FollowsPhonemes(const LabelItem& item)
{
    if (item.kind == LabelItem::IsField)
        return item.field <= P7 || item.field == PlaceInWord || item.field == PlaceInWordFromEnd || item.field == IsLong;
    return item.kind == LabelItem::IsFunction && !item.lasts;
}

void Append(std::string& label, std::uint32_t number)
{
    char digits[10];
    label.append(digits, std::to_chars(digits, digits + sizeof digits, number).ptr);
}

void Append(std::string& label, const LabelItem& item, const CLabelCursor& at)
{
    const LabelValue value = item.kind == LabelItem::IsField ? at[item.field] : item.kind == LabelItem::IsFunction ? item.function(at) : LabelValue();
    if (value.kind != LabelValue::Number)
    {
        label += value.kind == LabelValue::Name ? value.name : item.text;
        return;
    }
    const std::uint32_t number = value.number + static_cast<std::uint32_t>(item.plus);
    Append(label, number > item.most && item.most != LabelItem::kNoLimit ? item.instead : number);
}

class CLabelWriter
{
public:
    explicit CLabelWriter(std::span<const LabelRow> rows) : m_rows(rows)
    {
        for (std::size_t i = 0; i < rows.size(); ++i)
            if (FollowsPhonemes(rows[i].item))
                m_tail = i + 1;
    }

    const std::string& Write(const CLabelCursor& at)
    {
        m_label.clear();
        if (at.IsPause())
        {
            WritePause(at);
            return m_label;
        }
        WriteRows(m_rows.first(m_tail), at, m_label);
        if (at.Syllable() != m_syllable)
        {
            m_syllable = at.Syllable();
            m_tail_text.clear();
            WriteRows(m_rows.subspan(m_tail), at, m_tail_text);
        }
        return m_label += m_tail_text;
    }

private:
    void WritePause(const CLabelCursor& at)
    {
        const bool isAround = at.IsBegin() || at.IsEnd();
        for (const LabelRow& row : m_rows)
        {
            m_label += row.before;
            Append(m_label, isAround && row.end.kind != LabelItem::Unset ? row.end : row.pause, at);
        }
    }

    static void WriteRows(std::span<const LabelRow> rows, const CLabelCursor& at, std::string& label)
    {
        for (const LabelRow& row : rows)
        {
            label += row.before;
            Append(label, row.item, at);
        }
    }

    std::span<const LabelRow> m_rows;
    std::string m_label;

    // The rows from here on say the same for all phonemes of a syllable.
    std::size_t m_tail = 0;
    const CSyllable* m_syllable = nullptr;
    std::string m_tail_text;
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
        if (const std::uint32_t result = context.labels.Add(writer.Write(at).c_str()))
            return result;
    }
    return 0;
}

}
