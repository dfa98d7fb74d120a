#include "lang/eastasian/japanese_accent.h"

#include <cstddef>
#include <utility>
#include <vector>

namespace qlv::eastasian {

using namespace frontend;

namespace {

constexpr std::uint16_t kLongVowel = 0x1000;

struct Mora
{
    CPhoneme* phoneme = nullptr;
    bool is_second = false;  // of a long vowel
};

// Words that share an accent.
class CAccentPhrase
{
public:
    explicit CAccentPhrase(const CLanguageData& data) : m_data(data) {}

    void Add(const CWord& word)
    {
        constexpr std::size_t kFromEnd = 3;  // where foreign words have their accent

        const int join = word.m_pos >= JOINS_compound && word.m_pos < JOINS_not ? word.m_pos / 10 * 10 : int{JOINS_not};
        if (join == JOINS_not || (join == JOINS_compound && !MayGrow()))
            Finish();
        const std::size_t before = m_moras.size();
        std::size_t own = AddMoras(word);  // behind how many of all moras it falls
        const std::size_t size = m_moras.size() - before;
        if (own == 0 && word.m_pos == kLatinWord && size > 0)
            own = before + (size > kFromEnd ? size - kFromEnd + 1 : 1);
        const std::uint8_t last = std::exchange(m_last, word.m_pos);
        if (size == 0)
            return;
        if (before == 0)
        {
            m_accent = own;
            return;
        }
        switch (join)
        {
        case JOINS_compound: m_accent = last == kPrefix ? own : AccentOfCompound(before, own); break;
        case JOINS_if_flat: m_accent = m_accent == 0 ? own : m_accent; break;
        case JOINS_on_last: m_accent = m_accent == 0 ? before : m_accent; break;
        case JOINS_ruling: m_accent = last < JOINS_compound || m_accent == 0 ? own : m_accent; break;
        case JOINS_as_suffix: m_accent = before; break;
        case JOINS_flat: m_accent = 0; break;
        default: break;
        }
    }

    void Finish()
    {
        // A long vowel falls behind its first half.
        if (m_accent > 1 && m_moras[m_accent - 1].is_second)
            --m_accent;
        for (std::size_t i = 0; i < m_moras.size(); ++i)
            if (CPhoneme& phoneme = *m_moras[i].phoneme; !m_moras[i].is_second)
            {
                const bool isLong = i + 1 < m_moras.size() && m_moras[i + 1].is_second;
                phoneme.m_id = static_cast<std::uint16_t>((phoneme.m_id & ~PITCH_bits) | (isLong ? PitchOfLong(i) : PitchOf(i)));
            }
        m_moras.clear();
        m_accent = 0;
    }

private:
    // Whether a noun may become one word with the last one. Longer compounds fall apart.
    bool MayGrow() const
    {
        constexpr std::size_t kLongest = 6;
        return m_last >= JOINS_compound && m_last < JOINS_plainly && m_moras.size() <= kLongest;
    }

    // Of a noun behind `before` moras, which by itself falls behind `own`.
    std::size_t AccentOfCompound(std::size_t before, std::size_t own) const
    {
        constexpr std::size_t kShortNoun = 2;
        if (m_moras.size() - before <= kShortNoun)
            return before;
        return own == 0 || own == m_moras.size() ? before + 1 : own;
    }

    bool IsHigh(std::size_t i) const { return m_accent == 1 ? i == 0 : i > 0 && (m_accent == 0 || i < m_accent); }

    Pitch PitchOf(std::size_t i) const
    {
        return IsHigh(i) ? PITCH_high : i == 0 ? PITCH_low : IsHigh(i - 1) ? PITCH_falling : PITCH_sunk;
    }
    Pitch PitchOfLong(std::size_t i) const
    {
        if (IsHigh(i) == IsHigh(i + 1))
            return PitchOf(i);
        return IsHigh(i) ? PITCH_dropping : PITCH_rising;
    }

    // Answers the place behind which the word falls, counted in the phrase; 0 for nowhere.
    std::size_t AddMoras(const CWord& word)
    {
        std::size_t accent = 0;
        CPhoneme* phoneme = word.m_first_phoneme;
        for (std::uint32_t i = 0; i < word.m_phoneme_count && phoneme; ++i, phoneme = phoneme->m_next)
        {
            const auto plain = static_cast<std::uint16_t>(phoneme->m_id & ~PITCH_bits);
            if (!m_data.m_labels.Find(plain | PITCH_high) || !m_data.m_labels.Find(plain))
                continue;
            m_moras.push_back({phoneme, false});
            if (phoneme->m_id & PITCH_bits)
                accent = m_moras.size();
            if (plain & kLongVowel)
                m_moras.push_back({phoneme, true});
        }
        return accent;
    }

    const CLanguageData& m_data;
    std::vector<Mora> m_moras;
    std::size_t m_accent = 0;  // the pitch falls behind so many moras; 0: it doesn't
    std::uint8_t m_last = 0;   // the part of speech of the last word
};

}

void SetPitch(CUtterance& utterance, const CLanguageData& data)
{
    CAccentPhrase phrase(data);
    for (const CWord* word = utterance.m_words.m_first; word; word = word->m_next)
    {
        phrase.Add(*word);
        if (word->m_break != BREAK_none)
            phrase.Finish();
    }
    phrase.Finish();
}

}
