#include "lang/eastasian/labels.h"

#include "frontend/labels/tonal_label.h"

#include <algorithm>

namespace qlv::eastasian {

using namespace frontend;

namespace {

// ---- Mandarin ----

// Neighbours behind a pause don't show.
bool IsCutBefore(const CLabelCursor& at)
{
    const CPhoneme* const before = at.Word()->m_first_phoneme->m_prev;
    return before && IsPause(before->m_id);
}
bool IsCutAfter(const CLabelCursor& at)
{
    const CPhoneme* const after = at.Word()->m_last_phoneme->m_next;
    return after && IsPause(after->m_id);
}
template<LabelField field>
LabelValue InWordBefore(const CLabelCursor& at) { return IsCutBefore(at) ? LabelValue() : at[field]; }
template<LabelField field>
LabelValue InWordAfter(const CLabelCursor& at) { return IsCutAfter(at) ? LabelValue() : at[field]; }
template<LabelField field>
LabelValue InSyllableBefore(const CLabelCursor& at) { return at[B4].number == 1 && IsCutBefore(at) ? LabelValue() : at[field]; }
template<LabelField field>
LabelValue InSyllableAfter(const CLabelCursor& at) { return at[B5].number == 1 && IsCutAfter(at) ? LabelValue() : at[field]; }

// Greater by 2 in phrases of two words.
LabelValue MandarinPhonemes(const CLabelCursor& at) { return at[B3].number + (at[H2].number == 2 ? 2 : 0); }

LabelValue RhythmPlace(const CLabelCursor& at) { return at.Syllable()->m_rhythm_place ? at.Syllable()->m_rhythm_place : at[B4]; }
LabelValue RhythmPlaceFromEnd(const CLabelCursor& at)
{
    return at.Syllable()->m_rhythm_place_from_end ? at.Syllable()->m_rhythm_place_from_end : at[B5];
}

constexpr auto kMandarin = Changed(kTonalLabel, {
    {{A1}, Or(OfSyllable(InSyllableBefore<ToneBefore>), "X")},
    {{A3}, Or(OfSyllable(InSyllableBefore<A3>), "X")},
    {{B3}, OfSyllable(MandarinPhonemes)},
    {{B4}, OfSyllable(RhythmPlace)},
    {{B5}, OfSyllable(RhythmPlaceFromEnd)},
    {{B16}, Or(Own, "no")},
    {{C1}, Or(OfSyllable(InSyllableAfter<ToneAfter>), "X")},
    {{C3}, Or(OfSyllable(InSyllableAfter<C3>), "X")},
    {{D1}, Or(OfSyllable(InWordBefore<D1>), "X")},
    {{D2}, Or(OfSyllable(InWordBefore<D2>), "X")},
    {{F1}, Or(OfSyllable(InWordAfter<F1>), "X")},
    {{F2}, Or(OfSyllable(InWordAfter<F2>), "X")},
    {{G1, G2, I1, I2}, "X"},
    {{H3, H4, J3}, "1"},
    {{J1}, H1},
    {{J2}, H2},
});

// ---- Taiwan Mandarin ----

// What begins with the syllable: 0 nothing, 1 a word, 2 a phrase, 3 the sentence.
LabelValue BoundaryBefore(const CLabelCursor& at)
{
    return at.Syllable()->m_position != 1 ? 0u : at.Word()->m_position != 1 ? 1u : at.Phrase()->m_position != 1 ? 2u : 3u;
}

constexpr auto kTaiwan = Changed(kTonalLabel, {
    {{P1, P5}, Or(Own, "x"), Same, Or(Own, "X")},
    {{B2}, "0"},
    {{B14, B15}, OfSyllable(BoundaryBefore)},
    {{B16}, Or(Own, "no")},
    {{D1, F1}, Or(Own, "x")},
    {{H1}, B7 + 1},
});

// ---- Cantonese ----

constexpr auto kCantonese = Changed(kStandardLabel, {{{J1, J2}, Own}});

// ---- Japanese ----

LabelValue IsSecondSyllable(const CLabelCursor& at) { return std::uint32_t{at[B6].number == 1}; }

constexpr auto kJapanese = ShortLabel({
    {"/A:", E2}, {"_", B4}, {"_", B5}, {"@", H1}, {"_", B6}, {"&", B7},
    {"/B:", H2}, {"-", E3}, {"-", E4},
    {"/F:", Or(D2, "0")}, {"-", OfSyllable(IsSecondSyllable)}, {"/G:", Or(F2, "0")}, {"+", OfSyllable(IsSecondSyllable)},
    {"/H:", J3}, {"=", H3}, {"=", H4}, {"/I:", "0"},
});

// ---- Korean ----

constexpr std::uint32_t kMostKoreanWords = 12;

// Words of several syllables stand no further in front than the second place.
LabelValue KoreanPlace(const CLabelCursor& at) { return std::min(std::max(at.Word()->m_position, at[E2].number > 1 ? 2u : 1u), kMostKoreanWords); }
LabelValue KoreanWords(const CLabelCursor& at)
{
    const std::uint32_t words = at.Phrase()->m_child_count, place = std::max(at.Word()->m_position, 2u);
    return std::min(at[E2].number > 1 && (place >= words || words <= 1) ? place + 1 : words, kMostKoreanWords);
}

LabelValue IsLastSound(const CLabelCursor& at) { return std::uint32_t{at[B5].number == 1 && at[P4].Text().starts_with('#') && !at.Word()->m_next}; }
LabelValue IsInQuestion(const CLabelCursor& at) { return std::uint32_t{at.Utterance().m_sentence_type == SENTENCE_question}; }

// The only phoneme of a sentence sees a short pause behind it from the beginning, if it is a
// vowel.
LabelValue SecondSound(const CLabelCursor& at)
{
    const CPhoneme* const first = at.Phoneme(1);
    return first && !at.Phoneme(2) && first->m_id >= 'a' && first->m_id <= 'u' ? "#s" : at[P5];
}

constexpr auto kKorean = [] {
    auto rows = ShortLabel({
        {"/S:", B4}, {"@", B5}, {"_", E2},
        {"/U:", OfWord(KoreanPlace)}, {"_", OfWord(KoreanWords)}, {"|", IsLastSound}, {"-", OfPhrase(IsInQuestion)},
    });
    rows[P5].end = SecondSound;
    return rows;
}();

// What parts the phoneme from its neighbour: 0 nothing, 1 a syllable's end, 2 a word's, 3 a short
// pause, 4 a long one, 5 the sentence's end.
template<int distance>
LabelValue KoreanBorder(const CLabelCursor& at)
{
    const CPhoneme* const other = at.Phoneme(distance);
    if (!other)
        return 5u;
    if (const std::string_view name = at.Name(distance).Text(); name == "#l" || name == "#s")
        return name == "#l" ? 4u : 3u;
    const CSyllable* const syllable = other->m_parent;
    return syllable == at.Syllable() ? 0u : syllable && syllable->m_parent == at.Word() ? 1u : 2u;
}

LabelValue PlaceInPhrase(const CLabelCursor& at) { return at.Word()->m_position; }
LabelValue WordsInPhrase(const CLabelCursor& at) { return at.Phrase()->m_child_count; }
LabelValue IsLastWord(const CLabelCursor& at) { return std::uint32_t{!at.Word()->m_next}; }

constexpr auto kKoreanWithBorders = ShortLabel({
    {"/S:", B4, "0"}, {"@", B5, "0"}, {"_", E2, "0"},
    {"/U:", OfWord(PlaceInPhrase), "0"}, {"_", OfWord(WordsInPhrase), "0"}, {"|", OfWord(IsLastWord), "0"}, {"-", OfPhrase(IsInQuestion), "0"},
    {"/B:", KoreanBorder<-1>, "0"}, {"_", KoreanBorder<1>, "0"},
});

}

const LabelLayout kMandarinLabels = {.rows = kStored<kMandarin>, .is_strict = true};
const LabelLayout kCantoneseLabels = {.rows = kStored<kCantonese>};
const LabelLayout kJapaneseLabels = {.rows = kStored<kJapanese>, .settings = {.begin = "sil", .end = "sil"}, .is_strict = true};
const LabelLayout kKoreanLabels = {.rows = kStored<kKorean>, .settings = {.begin = "#e", .end = "#e"}, .is_strict = true};
const LabelLayout kKoreanBorderLabels = {.rows = kStored<kKoreanWithBorders>, .settings = {.begin = "#", .end = "#e"}, .is_strict = true};
const LabelLayout kTaiwanLabels = {.rows = kStored<kTaiwan>, .is_strict = true, .has_one_error = true};

}
