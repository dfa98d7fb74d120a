#include "lang/eastasian/japanese_accent.h"

#include <algorithm>
#include <cstddef>
#include <string_view>
#include <utility>
#include <vector>

namespace qlv::eastasian {

using namespace frontend;

namespace {

constexpr std::uint16_t kLongVowel = 0x1000;

// The beats that Japanese counts. Those that are no vowel of their own, as ん, never have the accent.
struct Mora
{
    CPhoneme* vowel = nullptr;
    bool is_second = false;  // half of a long vowel
};

int JoinOf(std::uint8_t partOfSpeech)
{
    const int kind = partOfSpeech / 10 * 10;
    const bool joins = (partOfSpeech >= JOINS_loosely && partOfSpeech < kLatinWord) || (partOfSpeech >= JOINS_on_first && kind <= JOINS_anew);
    return joins ? kind : 0;
}

// How many moras the name of the last letter has if the word is spelled: 2 for "FBI", エフビーア゠イ. 0 if it is read.
std::size_t MorasOfLastLetter(std::string_view text, std::size_t moras)
{
    std::size_t all = 0, last = 0;
    for (const char letter : text)
    {
        if (letter < 'A' || letter > 'Z')
            return 0;
        last = letter == 'W' || letter == 'X' ? 4 : letter == 'H' || letter == 'R' || letter == 'Z' ? 3 : 2;
        all += last;
    }
    return all == moras ? last : 0;
}

// Passives and causatives, which move the accent of their verb: た゠べる, but たべられ゠る.
bool IsVoice(const CWord& word)
{
    constexpr std::string_view kBeginnings[] = {"レ", "ラレ", "セ", "サセ"};
    return word.m_pos == kHelper && std::ranges::any_of(kBeginnings, [&](std::string_view beginning) { return word.m_text.starts_with(beginning); });
}

// Words that share an accent.
class CAccentPhrase
{
public:
    explicit CAccentPhrase(const CLanguageData& data) : m_data(data) {}

    void Add(const CWord& word)
    {
        std::vector<Mora> moras;
        std::size_t own = ReadMoras(word, moras);
        const int join = JoinOf(word.m_pos);
        if (BeginsPhrase(join, moras.size()))
            Finish();
        const std::size_t before = m_moras.size();
        m_moras.insert(m_moras.end(), moras.begin(), moras.end());
        own += own > 0 ? before : 0;
        const std::uint8_t last = std::exchange(m_last, word.m_pos);
        if (moras.empty())
            return;
        if (before == 0)
        {
            m_accent = own;
            return;
        }
        if (IsVoice(word) && m_accent > 0)
        {
            m_accent = m_moras.size() - word.m_text.ends_with("ル");
            return;
        }
        const bool followsFirst = last < JOINS_compound;
        switch (join)
        {
        case JOINS_loosely: m_accent = (followsFirst && own > 0) || m_accent == 0 ? own : m_accent; break;
        case JOINS_compound: m_accent = last == kPrefix ? own : AccentOfCompound(before, own); break;
        case JOINS_if_short:
        case JOINS_anew:
        case JOINS_if_flat: m_accent = m_accent == 0 ? own : m_accent; break;
        case JOINS_on_last: m_accent = m_accent == 0 ? before : m_accent; break;
        case JOINS_ruling: m_accent = followsFirst || last == kHelper || m_accent == 0 ? own : m_accent; break;
        case JOINS_as_suffix: m_accent = before; break;
        case JOINS_flat: m_accent = 0; break;
        case JOINS_on_first: m_accent = before + 1; break;
        case JOINS_as_own: m_accent = own; break;
        case JOINS_of: m_accent = m_accent > 1 && m_accent == before ? 0 : m_accent; break;
        case JOINS_to_stem: m_accent -= m_accent > 1 && m_accent == before; break;
        default: break;
        }
    }

    void Finish()
    {
        while (m_accent > 1 && !IsVowel(m_accent - 1))
            --m_accent;
        for (std::size_t i = 0; i < m_moras.size(); ++i)
            if (IsVowel(i))
            {
                const bool isLong = i + 1 < m_moras.size() && m_moras[i + 1].is_second;
                CPhoneme& phoneme = *m_moras[i].vowel;
                phoneme.m_id = static_cast<std::uint16_t>((phoneme.m_id & ~PITCH_bits) | (isLong ? PitchOfLong(i) : PitchOf(i)));
            }
        m_moras.clear();
        m_accent = 0;
    }

private:
    bool BeginsPhrase(int join, std::size_t size) const
    {
        constexpr std::size_t kLong = 3;
        const bool followsVerb = m_last < JOINS_compound || m_last == kEnding || m_last == kHelper || m_last == kPast;
        switch (join)
        {
        case 0: return true;
        case JOINS_loosely: return m_last >= JOINS_compound && (m_accent > 0 || size >= kLong);
        case JOINS_compound: return !MayGrow();
        case JOINS_if_short: return size > 1;
        case JOINS_anew: return m_accent > 0;
        case JOINS_to_verbs: return !followsVerb;
        default: return false;
        }
    }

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

    bool IsVowel(std::size_t i) const { return m_moras[i].vowel && !m_moras[i].is_second; }

    bool IsHigh(std::size_t i) const { return m_accent == 1 ? i == 0 : i > 0 && (m_accent == 0 || i < m_accent); }

    Pitch PitchOf(std::size_t i) const
    {
        if (IsHigh(i))
            return PITCH_high;
        std::size_t heard = i;  // where the vowel before ended
        while (heard > 0 && !m_moras[heard - 1].vowel)
            --heard;
        return heard == 0 ? PITCH_low : IsHigh(heard - 1) ? PITCH_falling : PITCH_sunk;
    }
    Pitch PitchOfLong(std::size_t i) const
    {
        if (IsHigh(i) == IsHigh(i + 1))
            return PitchOf(i);
        return IsHigh(i) ? PITCH_dropping : PITCH_rising;
    }

    // Answers behind how many of the moras the word falls; 0 for none.
    std::size_t ReadMoras(const CWord& word, std::vector<Mora>& moras) const
    {
        constexpr std::size_t kFromEnd = 3;  // where foreign words have their accent

        std::size_t accent = 0;
        CPhoneme* phoneme = word.m_first_phoneme;
        for (std::uint32_t i = 0; i < word.m_phoneme_count && phoneme; ++i, phoneme = phoneme->m_next)
        {
            const auto plain = static_cast<std::uint16_t>(phoneme->m_id & ~PITCH_bits);
            if (!m_data.m_labels.Find(plain | PITCH_high) || !m_data.m_labels.Find(plain))
            {
                if (phoneme->m_parent && phoneme->m_position == phoneme->m_parent->m_child_count)
                    moras.push_back({});  // a consonant that ends a syllable
                continue;
            }
            moras.push_back({phoneme, false});
            if (phoneme->m_id & PITCH_bits)
                accent = moras.size();
            if (plain & kLongVowel)
                moras.push_back({phoneme, true});
        }
        if (accent == 0 && (word.m_pos == kLatinWord || word.m_pos == kUnknownWord) && !moras.empty())
        {
            const std::size_t letter = MorasOfLastLetter(word.m_text, moras.size()), fromEnd = letter > 0 ? letter : kFromEnd;
            accent = moras.size() > fromEnd ? moras.size() - fromEnd + 1 : 1;
        }
        while (accent > 1 && (!moras[accent - 1].vowel || moras[accent - 1].is_second))
            --accent;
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

    if (utterance.m_sentence_type != SENTENCE_question)
        return;
    for (CPhoneme* phoneme = utterance.m_phonemes.m_last; phoneme; phoneme = phoneme->m_prev)
        if (const auto asking = static_cast<std::uint16_t>((phoneme->m_id & ~PITCH_bits) | PITCH_asking); data.m_labels.Find(asking))
        {
            phoneme->m_id = asking;
            return;
        }
}

}
