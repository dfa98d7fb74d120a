#include "lang/asian/labels.h"

#include "frontend/labels/tonal_label.h"

#include <algorithm>

namespace qlv::asian {

using namespace frontend;

namespace {

constexpr auto kTurkish = FullLabel({
    {{A1, A2, A3, C1, C2, C3, D2, F2, G1, G2, I1, I2}, Or(Own, "0")},
    {{B6, B7, B8, B9, B10, B11, E3, E5, E6, H4}, Own + 1},
    {{B16}, Or(Own, "novowel"), VowelOfPause},
    {{D1}, Or(PartBefore, "0")},
    {{E1}, Part},
    {{F1}, Or(PartAfter, "0")},
    {.places = {H3}, .before = "^"},
    {{H5}, Ending},
});

// An "X" is what Indonesian never tells, an "x" what there is none of.
constexpr auto kIndonesian = FullLabel({
    {{A1, A2, A3, C1, C2, C3, D2, F2, G1, G2, I1, I2, J1, J2, J3}, Own, "X"},
    {{B6, B7, B8, B9, B10, B11, E3, E5, E6, H4}, Own + 1},
    {{D1, E1, F1}, "X", "X"},
    {.places = {H3}, .before = "^"},
    {{H5}, Ending, "X"},
});

// ---- Malay ----

// The character '0' is no stress.
LabelValue MalayStressOf(const CSyllable* syllable)
{
    return syllable ? LabelValue(std::uint32_t{syllable->m_stress != 0 && syllable->m_stress != '0'}) : LabelValue();
}
LabelValue MalayStressBefore(const CLabelCursor& at) { return MalayStressOf(at.Syllable()->m_prev); }
LabelValue MalayStress(const CLabelCursor& at) { return MalayStressOf(at.Syllable()); }
LabelValue MalayStressAfter(const CLabelCursor& at) { return MalayStressOf(at.Syllable()->m_next); }

// At pauses between phrases, but not around the sentence.
LabelValue ZeroAtShortPause(const CLabelCursor& at) { return at.Name().Text() == "pau" ? "x" : "0"; }

constexpr auto kMalay = FullLabel({
    {{P6}, Own, "x"},
    {{A1}, Or(OfSyllable(MalayStressBefore), "0")},
    {{A2, A3, C2, C3, D2, F2, G1, G2, I1, I2}, Or(Own, "0")},
    {{B1}, OfSyllable(MalayStress)},
    {{B6, B7, B10, B11, E3, H4}, Own + 1},
    {{B8, B9}, "1"},
    {{B12, B13}, "0"},
    {{B16}, Or(Own, "novowel"), "x"},
    {{C1}, OfSyllable(MalayStressAfter), "x"},
    {{D1, E1, F1}, "x", "x"},
    {{E5, E6}, Own + 1, "x"},
    {{E7, E8}, Own, "x"},
    {.places = {H3}, .before = "^"},
    {{H5}, Ending, "x"},
}, ZeroAtShortPause);

// ---- Hindi ----

LabelValue NameOfLastSyllable(const CLabelCursor& at)
{
    const CWord& word = *at.Word();
    return at.Syllable() == word.m_last_child && !word.m_morphemes.empty() ? LabelValue(std::string_view(word.m_morphemes.back().m_text)) : LabelValue();
}

constexpr std::uint8_t kHindiContent[] = {2, 4, 6};
constexpr auto kHindi = FullLabel({
    {{A1, A2, A3, C1, C2, C3}, Or(Own, "0"), Same},
    {{B4, B5, E2, E4, H1, H2}, AtMost(Own, 50)},
    {{B6, B7, B8, B9, B10, B11, E3, E5, E6}, Own + 1},
    {{B16}, Or(Own, "novowel"), VowelOfPause},
    {{D1}, Or(PartBefore, "0"), Same},
    {{E1}, Part},
    {{F1}, Or(PartAfter, "0"), Same},
    {{D2, F2, G1, G2, I1, I2}, Or(AtMost(Own, 50), "0"), Same},
    {{H3}, Own, "1", {}, "^"},
    {{H4}, Own + 1, "1"},
    {{H5}, OfSyllable(NameOfLastSyllable), "0"},
    {{J1, J2}, AtMost(Own, 50), Same},
    {{J3}, Own, Same},
});

// ---- Thai ----

// Where the syllable stands between pauses, words and syllables without a vowel, seen from
// either side.
struct ThaiPlace
{
    std::uint32_t before, after;
};

ThaiPlace ThaiPlaceOf(const CLabelCursor& at)
{
    const auto isNear = [&](LabelField next, LabelField second, std::string_view pause) { return at[next].Text() == pause || at[second].Text() == pause; };
    const bool isLongAfter = isNear(P4, P5, "lp"), isShortAfter = isNear(P4, P5, "sp");
    const auto hasVowel = [](const CSyllable* syllable) { return syllable && syllable->m_nucleus; };

    const std::uint32_t fromBegin = std::min(at[B4].number, 2u), fromEnd = std::min(at[B5].number, 2u);
    ThaiPlace place = {fromEnd, fromBegin};
    if (fromBegin == fromEnd)
        place = fromBegin == 1 ? ThaiPlace{2, 2} : ThaiPlace{1, 1};

    if (isNear(P2, P1, "lp"))
        place.before = 5;
    else if (isLongAfter)
        place.after = 5;
    else if (isNear(P2, P1, "sp"))
        place.before = 4;
    else if (isShortAfter)
        place.after = 4;

    if (!hasVowel(at.Syllable()->m_prev))
    {
        place.before = 6;
        if (isLongAfter || isShortAfter)
            place.after = 4;
    }
    else if (!hasVowel(at.Syllable()->m_next))
    {
        place.after = 6;
        if (isLongAfter || isShortAfter)
            place.before = isLongAfter ? 5 : 4;
    }
    return place;
}
LabelValue ThaiPlaceBefore(const CLabelCursor& at) { return ThaiPlaceOf(at).before; }
LabelValue ThaiPlaceAfter(const CLabelCursor& at) { return ThaiPlaceOf(at).after; }

// Both neighbouring words show the syllables of the next one.
LabelValue ThaiSyllablesBefore(const CLabelCursor& at) { return IsHidden(at, D2) ? "X" : at[F2]; }
LabelValue ThaiSyllablesAfter(const CLabelCursor& at) { return IsHidden(at, F2) ? "X" : at[F2]; }

constexpr auto kThai = Changed(kTonalLabel, {
    {{A1}, Or(ToneBefore, "0")},
    {{C1}, Or(ToneAfter, "0")},
    {{A2, B2, C2}, "0"},
    {{B4, B5}, AtMost(Own, 2)},
    {{B6, B7}, AtMost(Own + 1, 15)},
    {{B8, B9, B10, B11, E5, E6}, "1", "1"},
    {{B14}, ThaiPlaceBefore},
    {{B15}, ThaiPlaceAfter},
    {{B16}, Or(Own, "X"), "X"},
    {{D1, E1, F1}, "X", "X"},
    {{D2}, Or(OfSyllable(ThaiSyllablesBefore), "0")},
    {{F2}, Or(OfSyllable(ThaiSyllablesAfter), "0")},
    {{G1, G2, I1, I2}, Or(Own, "0")},
    {{H1, J1}, AtMost(Own, 15)},
    {{H3, H4}, "1"},
    {{H5}, H4 + 1},
}, "0");

}

const LabelLayout kTurkishLabels = {.rows = kStored<kTurkish>};
const LabelLayout kIndonesianLabels = {.rows = kStored<kIndonesian>};
const LabelLayout kMalayLabels = {.rows = kStored<kMalay>};
const LabelLayout kHindiLabels = {.rows = kStored<kHindi>, .settings = {.content = kHindiContent, .phrases = LabelPhrases::Intonational}};
const LabelLayout kVietnameseLabels = {.rows = kStored<kTonalLabel>, .is_strict = true, .has_one_error = true};
const LabelLayout kThaiLabels = {.rows = kStored<kThai>, .is_strict = true, .has_one_error = true};

}
