// Walks through an analysed sentence phoneme by phoneme, with a pause before and
// behind it, and tells at each place what labels show: neighbours, positions and
// counts at every level. Voices were trained with just these values, oddities
// included.
//
//     CLabelCursor cursor(utterance, data, "pau");
//     if (!cursor.IsValid())
//         return 0;
//     do
//     {
//         label.clear();
//         AppendFields(label, "%-%+%/A:%", {cursor.Names()[1], cursor.Names()[2], cursor.Names()[3], cursor[A1].OrZero()});
//         ...
//     } while (cursor.Step());
#pragma once

#include "frontend/utterance.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>

namespace qlv::frontend {

class CLanguageData;

// A number, a name, or nothing, which labels show as "x".
struct LabelValue
{
    enum Kind : std::uint8_t { None, Number, Name };

    LabelValue() = default;
    LabelValue(std::uint32_t value) : kind(Number), number(value) {}
    LabelValue(std::string_view text) : kind(Name), name(text) {}
    LabelValue(const char* text) : kind(text ? Name : None), name(text ? text : "") {}  // null: nothing

    // How layouts change a value. Numbers alone are raised and limited.
    LabelValue OrZero() const { return kind == None ? LabelValue(0u) : *this; }
    LabelValue AtMost(std::uint32_t most) const { return kind == Number ? LabelValue(std::min(number, most)) : *this; }
    LabelValue PlusOne() const { return kind == Number ? LabelValue(number + 1) : *this; }

    Kind kind = None;
    std::uint32_t number = 0;
    std::string_view name;
};

// Appends the layout with a value in place of each '%'.
void AppendFields(std::string& label, std::string_view layout, std::initializer_list<LabelValue> values);

// By their groups in the fixed layout. The comments are for a phoneme of a word; at a
// pause, "before" and "after" are its neighbours, and the rest is nothing.
enum LabelField : std::uint8_t
{
    P6, P7,                      // place in the syllable, from either end
    A1, A2, A3,                  // the syllable before: stress, its word's accent, phonemes
    B1, B2, B3,                  // this syllable: the same
    B4, B5, B6, B7,              // its place in the word (from 1) and in the phrase (from 0)
    B8, B9, B10, B11,            // stressed syllables and accented words before and after it
    B12, B13, B14, B15,          // distance to the nearest of them
    B16,                         // its vowel
    C1, C2, C3,                  // the syllable after
    D1, D2,                      // the word before: part of speech, syllables
    E1, E2, E3, E4,              // this word, and its place in the phrase
    E5, E6, E7, E8,              // content words before and after, and their distance
    F1, F2,                      // the word after
    G1, G2,                      // the phrase before: syllables, words
    H1, H2, H3, H4, H5,          // this phrase, its place, and how it ends
    I1, I2,                      // the phrase after
    kLabelFields,
};

class CLabelCursor
{
public:
    enum class Phrases { Accentual, Intonational };  // what the fields call a phrase

    // Stands on the leading pause. The content tags are the parts of speech of content
    // words. Writes counts into the sentence's records; borrows all its arguments.
    CLabelCursor(CUtterance& utterance, const CLanguageData& data, const char* pauseName,
                 std::span<const std::uint8_t> contentTags = {}, Phrases phrases = Phrases::Accentual);

    // False for a sentence without phonemes, which has no labels.
    bool IsValid() const { return m_utterance.m_phonemes.m_first != nullptr; }

    // To the next place; false behind the last. A sentence of N phonemes has N + 2.
    bool Step();

    // Two before, one before, this, one after, two after.
    const std::array<LabelValue, 5>& Names() const { return m_names; }
    const LabelValue& operator[](LabelField field) const { return m_fields[field]; }
    std::uint32_t SyllableCount() const { return m_utterance.m_syllables.m_count; }
    std::uint32_t WordCount() const { return m_utterance.m_words.m_count; }
    std::uint32_t PhraseCount() const { return m_intonational ? m_utterance.m_ips.m_count : m_utterance.m_aps.m_count; }

private:
    struct Phrase  // of the level in use
    {
        PhraseCounts* counts = nullptr;
        CWord* first = nullptr;
        CWord* last = nullptr;
    };
    static Phrase PhraseOf(CAP* phrase);
    static Phrase PhraseOf(CIP* phrase);
    Phrase PhraseOf(const CWord& word) const;
    Phrase PhraseAfter(const CWord& word) const;
    LabelValue NameOf(const CPhoneme* phoneme) const;
    LabelValue TagOf(const CWord* word) const;
    bool IsContent(const CWord& word) const;

    void Prepare();
    void PreparePhrase(const Phrase& phrase);
    void CountWordsToContent();
    void EnterSyllable(const CSyllable& syllable);
    void EnterWord(const CWord& word, const CSyllable& syllable);
    void EnterPhrase(const Phrase& phrase, const CWord& word, const CSyllable& syllable);
    void CountStress(const CSyllable& syllable, bool countPrevious);
    void CountWords(const CWord& word);
    void SetForNormalPhoneme();
    void SetForPausePhoneme();

    CUtterance& m_utterance;
    const CLanguageData& m_data;
    const char* m_pause_name;
    std::span<const std::uint8_t> m_content_tags;
    bool m_intonational;

    std::array<const CPhoneme*, 5> m_window{};  // as the names
    std::array<LabelValue, 5> m_names;
    std::array<LabelValue, kLabelFields> m_fields;

    // Where the last phoneme that had a syllable stands. Pauses don't move it.
    const CSyllable* m_syllable = nullptr;
    const CSyllable* m_previous_syllable = nullptr;
    const CSyllable* m_syllable_before_that = nullptr;
    const CWord* m_word = nullptr;
    const CWord* m_previous_word = nullptr;
    const PhraseCounts* m_phrase = nullptr;
    const PhraseCounts* m_previous_phrase = nullptr;
    const PhraseCounts* m_next_phrase = nullptr;
    const char* m_end_tone = nullptr;

    struct Place { std::uint32_t forward = 0, backward = 0; };
    Place m_in_syllable, m_in_word, m_syllable_in_phrase, m_word_in_phrase, m_phrase_in_sentence;

    // How many matches stand before and after, and how far the nearest are.
    struct Matches { std::uint32_t before = 0, after = 0, since = 0, next = 0; };
    Matches m_stressed, m_accented, m_content;
};

}
