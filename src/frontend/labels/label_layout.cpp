#include "frontend/labels/label_layout.h"

#include <array>
#include <charconv>
#include <string_view>
#include <vector>

namespace qlv::frontend {
namespace {

// How long an item says the same.
enum Lasting : std::uint8_t { ForPhoneme, ForSyllable, ForWord, ForPhrase };

Lasting LastingOf(const LabelItem& item)
{
    if (item.kind == LabelItem::IsFunction)
        return item.lasts ? ForSyllable : ForPhoneme;
    if (item.kind != LabelItem::IsField)
        return ForPhrase;
    switch (item.field)
    {
    case P1: case P2: case P3: case P4: case P5: case P6: case P7: case PlaceInWord: case PlaceInWordFromEnd: case IsLong:
        return ForPhoneme;
    case D1: case D2: case E1: case E2: case E3: case E4: case E5: case E6: case E7: case E8: case F1: case F2:
    case PartBefore: case Part: case PartAfter: case IsQuestion:
        return ForWord;
    case G1: case G2: case H1: case H2: case H3: case H4: case H5: case I1: case I2: case J1: case J2: case J3:
    case Ending: case EndingOrExclamation: case SentenceType:
        return ForPhrase;
    default:
        return ForSyllable;
    }
}

// Text that grows by many short pieces: most take no call.
class CLine
{
public:
    void Clear() { m_size = 0; }
    void Add(std::string_view text)
    {
        if (text.size() > m_text.size() - m_size)
            m_text.resize(2 * m_text.size() + text.size());
        char* const end = m_text.data() + m_size;
        if (text.size() == 1)
            *end = text[0];
        else
            text.copy(end, text.size());
        m_size += text.size();
    }
    void Add(std::uint32_t number)
    {
        char digits[10];
        if (number < 10)
            Add(std::string_view(&"0123456789"[number], 1));
        else
            Add(std::string_view(digits, std::to_chars(digits, digits + sizeof digits, number).ptr));
    }
    std::string_view Text() const { return {m_text.data(), m_size}; }

private:
    std::vector<char> m_text = std::vector<char>(500);
    std::size_t m_size = 0;
};

void Append(CLine& label, const LabelItem& item, const CLabelCursor& at)
{
    const LabelValue value = item.kind == LabelItem::IsField ? at[item.field] : item.kind == LabelItem::IsFunction ? item.function(at) : LabelValue();
    if (value.kind != LabelValue::Number)
    {
        label.Add(value.kind == LabelValue::Name ? value.name : item.text);
        return;
    }
    const std::uint32_t number = value.number + static_cast<std::uint32_t>(item.plus);
    label.Add(number > item.most && item.most != LabelItem::kNoLimit ? item.instead : number);
}

class CLabelWriter
{
public:
    explicit CLabelWriter(std::span<const LabelRow> rows) : m_rows(rows)
    {
        std::size_t begin = 0;
        for (const Lasting lasting : {ForPhoneme, ForSyllable, ForWord, ForPhrase})
        {
            std::size_t end = lasting == ForPhrase ? rows.size() : begin;
            for (std::size_t i = begin; i < rows.size() && lasting != ForPhrase; ++i)
                if (LastingOf(rows[i].item) <= lasting)
                    end = i + 1;
            m_parts[lasting].rows = rows.subspan(begin, end - begin);
            begin = end;
        }
    }

    // Ends with a 0 byte.
    const char* Write(const CLabelCursor& at)
    {
        m_label.Clear();
        if (at.IsPause())
            WritePause(at);
        else
        {
            WriteRows(m_parts[ForPhoneme].rows, at, m_label);
            Append(m_parts[ForSyllable], at.Syllable(), at);
            Append(m_parts[ForWord], at.Word(), at);
            Append(m_parts[ForPhrase], at.Phrase(), at);
        }
        m_label.Add(std::string_view("", 1));
        return m_label.Text().data();
    }

private:
    // Rows that say the same for all phonemes of a syllable, word or phrase, and what they say.
    struct Part
    {
        std::span<const LabelRow> rows;
        const void* owner = nullptr;
        CLine text = {};
    };

    void Append(Part& part, const void* owner, const CLabelCursor& at)
    {
        if (owner != part.owner)
        {
            part.owner = owner;
            part.text.Clear();
            WriteRows(part.rows, at, part.text);
        }
        m_label.Add(part.text.Text());
    }

    void WritePause(const CLabelCursor& at)
    {
        const bool isAround = at.IsBegin() || at.IsEnd();
        for (const LabelRow& row : m_rows)
        {
            m_label.Add(row.before);
            frontend::Append(m_label, isAround && row.end.kind != LabelItem::Unset ? row.end : row.pause, at);
        }
    }

    static void WriteRows(std::span<const LabelRow> rows, const CLabelCursor& at, CLine& label)
    {
        for (const LabelRow& row : rows)
        {
            label.Add(row.before);
            frontend::Append(label, row.item, at);
        }
    }

    std::span<const LabelRow> m_rows;
    std::array<Part, 4> m_parts;  // by Lasting
    CLine m_label;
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
