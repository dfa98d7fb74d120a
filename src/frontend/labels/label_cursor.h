// Walks through an analysed sentence phoneme by phoneme, with a pause before and behind
// it, and tells at each place what labels show: neighbours, positions and counts at
// every level. Voices were trained with just these values, oddities included.
//
//     CLabelCursor at(utterance, data, {});
//     while (at.Step())
//         ... at[P3], at[B4] ...
//
// Layouts are tables of these fields; see label_table.h.
#pragma once

#include "frontend/labels/label_matches.h"
#include "frontend/utterance.h"

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace qlv::frontend {

class CLanguageData;

// A number, a name, or nothing, which labels show as "x". Two registers hold it, as labels consist of millions.
struct LabelValue
{
    enum Kind : std::uint32_t { None, Number, Name };  // as wide as the rest: copies of a gap stall

    LabelValue() = default;
    LabelValue(std::uint32_t value) : number(value), kind(Number) {}
    LabelValue(std::string_view name) : text(name.data()), number(static_cast<std::uint32_t>(name.size())), kind(Name) {}
    LabelValue(const char* name) : LabelValue(name ? LabelValue(std::string_view(name)) : LabelValue()) {}  // null: nothing

    std::string_view Text() const { return kind == Name ? std::string_view(text, number) : std::string_view(); }

    const char* text = nullptr;  // of a name; must outlive the cursor
    std::uint32_t number = 0;    // or the size of a name
    Kind kind = None;
};

// The first ones are called by their places in the full layout: a group and a number.
// The comments are for a phoneme of a word. At a pause, what is before and after it are
// its neighbours, and the rest is nothing.
enum LabelField : std::uint8_t
{
    P1, P2, P3, P4, P5,          // phonemes: two before, one before, this, one after, two after
    P6, P7,                      // place in the syllable, from either end
    A1, A2, A3,                  // the syllable before: stress (0 or 1), its word's accent, phonemes
    B1, B2, B3,                  // this syllable: the same
    B4, B5, B6, B7,              // its place in the word (from 1) and in the phrase (from 0)
    B8, B9, B10, B11,            // stressed syllables and accented words before and after it
    B12, B13, B14, B15,          // distance to the nearest of them
    B16,                         // its vowel
    C1, C2, C3,                  // the syllable after
    D1, D2,                      // the word before: part of speech, syllables
    E1, E2, E3, E4,              // this word, and its place in the phrase (from 0, and from 1 at the end)
    E5, E6, E7, E8,              // content words before and after, and their distance
    F1, F2,                      // the word after
    G1, G2,                      // the phrase before: syllables, words
    H1, H2, H3, H4, H5,          // this phrase, its place (from 1, and from 0 at the end), its tone: H, L or L*
    I1, I2,                      // the phrase after
    J1, J2, J3,                  // the sentence, at pauses, too: syllables, words, phrases
    kLabelPlaces,

    // The phoneme:
    PlaceInWord, PlaceInWordFromEnd, IsLong,

    // Stress as it is: 0, 1 or 2.
    Stress, StressBefore, StressAfter,

    // What tone languages keep there: a character, or a number below 10. 0 is nothing.
    Tone, ToneBefore, ToneAfter,

    // As B8, B9, B12 and B13, for syllables of stress 1, and without oddities.
    PrimaryBefore, PrimaryAfter, SincePrimary, ToPrimary,

    // D1, E1 and F1 where names like "A-B" stand for two parts of speech in a row: the word
    // takes the second, the first counts as its neighbour.
    PartBefore, Part, PartAfter,

    VowelOfPause,                // "novowel", but "x" if the pause is called "pau"
    SyllablesAhead,              // of the next word that has any
    Ending,                      // "P" in all phrases but the last; there "Q" in a question, else "S"
    EndingOrExclamation,         // the same, with "E" for exclamations
    SentenceType,                // 0 statement, 1 question, 2 exclamation
    IsQuestion,                  // 1 in a question's last word, else 0
};

// Phrases of which level the fields speak of.
enum class LabelPhrases : std::uint8_t { Accentual, Intonational };

struct LabelSettings
{
    std::string_view begin = "pau", end = "pau";   // the pauses around the sentence
    std::span<const std::uint8_t> content = {};    // parts of speech of content words
    LabelPhrases phrases = LabelPhrases::Accentual;
};

class CLabelCursor
{
public:
    // Stands before the first place. Borrows the sentence, which mustn't change, and the
    // data.
    CLabelCursor(const CUtterance& utterance, const CLanguageData& data, const LabelSettings& settings);

    // To the next place; false behind the last. A sentence of N phonemes has N + 2.
    bool Step();

    LabelValue operator[](LabelField field) const { return field <= P5 ? m_names[m_at + field - kOutside] : Find(field); }

    // ---- For layouts that compute something of their own ----

    bool IsPause() const { return m_is_pause; }         // also at the ends
    bool IsBegin() const { return m_at == kOutside; }   // the pause before the sentence
    bool IsEnd() const { return m_at + kOutside + 1 == m_names.size(); }

    // The neighbours in the sentence, pauses included; null beyond it.
    const CPhoneme* Phoneme(int distance = 0) const { return m_phonemes[m_at + static_cast<std::size_t>(distance)]; }
    const LabelValue& Name(int distance = 0) const { return m_names[m_at + static_cast<std::size_t>(distance)]; }
    LabelValue NameOf(const CPhoneme* phoneme) const;
    LabelValue TagOf(const CWord* word) const;

    // What holds the phoneme; at a pause, what held the one before. Null before the first.
    const CSyllable* Syllable() const { return m_syllable; }
    const CWord* Word() const { return m_word; }
    const CAP* Phrase() const { return m_word ? m_word->m_parent : nullptr; }
    const CUtterance& Utterance() const { return m_utterance; }

private:
    static constexpr std::size_t kOutside = 2;  // places beyond either end that a label may name

    struct PhraseInfo  // of the level that the fields speak of
    {
        const CWord* first = nullptr;
        const CWord* last = nullptr;
        std::uint32_t words = 0, syllables = 0;
        std::int32_t first_syllable = 0;  // its index
    };
    using AllMatches = std::vector<LabelMatches>;

    std::int32_t PhraseOf(const CWord* word) const;  // its index, -1 without one
    template<class T, class IsMatch>
    const AllMatches& FindOnce(AllMatches& all, const RecordList<T>& list, IsMatch isMatch) const;
    void CountPhrases();
    const PhraseInfo* PhraseAt(std::int32_t index) const;

    // Counted when first asked for: short labels need none of them.
    const AllMatches& Stressed() const;
    const AllMatches& Primary() const;
    const AllMatches& Accented() const;
    const AllMatches& Content() const;

    LabelValue Find(LabelField field) const;
    LabelValue FindInside(LabelField field) const;
    LabelValue PartOf(LabelField field) const;
    std::uint32_t StressedBefore() const;
    std::uint32_t MatchesBefore(const AllMatches& words) const;
    std::uint32_t MatchesAfter(const AllMatches& words) const;
    std::uint32_t SinceContent() const;
    std::uint32_t ToContent() const;

    const CUtterance& m_utterance;
    const CLanguageData& m_data;
    const LabelSettings& m_settings;
    bool m_intonational;

    std::vector<const CPhoneme*> m_phonemes;  // null for the pauses around and the places beyond
    std::vector<LabelValue> m_names;
    std::vector<PhraseInfo> m_phrases;
    mutable AllMatches m_stressed, m_primary;  // of syllables
    mutable AllMatches m_accented, m_content;  // of words

    std::size_t m_at = kOutside - 1;
    bool m_is_pause = true;
    const CSyllable* m_syllable = nullptr;
    const CWord* m_word = nullptr;
    std::int32_t m_phrase = -1;
    const PhraseInfo* m_phrase_info = nullptr;

    // A pause stands between the last syllable and the next one.
    const CSyllable* m_syllable_before = nullptr;
    const CSyllable* m_syllable_after = nullptr;
    const CWord* m_word_before = nullptr;
    const CWord* m_word_after = nullptr;
};

}
