#include "lang/european/labels.h"

#include "lang/european/word_lists.h"

namespace qlv::european {

using namespace frontend;

namespace {

bool Falls(const CUtterance& utterance, const FallingQuestions& questions)
{
    constexpr int kMostWords = 5;  // that are looked at in a phrase

    const CIP& sentence = *utterance.m_ips.m_first;
    const CWord* const beforeLast = sentence.m_last_child->m_last_child->m_prev;
    if (beforeLast && IsOneOf(*beforeLast, questions.alternatives))
        return true;
    for (const CAP* phrase = sentence.m_first_child; phrase; phrase = phrase->m_next)
    {
        const CWord* word = phrase->m_first_child;
        for (int i = 0; i < kMostWords && word != phrase->m_last_child; ++i, word = word->m_next)
        {
            if (questions.is_question_word(*word))
                return true;
            if (!questions.is_passed(*word))
                break;
        }
    }
    return false;
}

}

LabelValue EndToneOf(const CLabelCursor& at, const FallingQuestions& questions)
{
    const LabelValue tone = at[H5];
    return tone.Text() == "H" && Falls(at.Utterance(), questions) ? "L" : tone;
}

// ---- German and Castilian Spanish ----

namespace {

// By the tags that their dictionaries give.
bool IsQuestionWord(const CWord& word) { return word.m_pos == 19; }
bool MayStandBeforeIt(const CWord& word) { return word.m_pos == 18 || word.m_pos == 23; }

LabelValue GermanEndTone(const CLabelCursor& at)
{
    static constexpr const char* kOr[] = {"oder"};
    static constexpr const char* kParticles[] = {"doch", "tja"};
    return EndToneOf(at, {kOr, IsQuestionWord, [](const CWord& word) { return MayStandBeforeIt(word) || IsOneOf(word, kParticles); }});
}

LabelValue CastilianEndTone(const CLabelCursor& at)
{
    static constexpr const char* kOr[] = {"o", "u"};
    static constexpr const char* kParticles[] = {"to", "no"};
    return EndToneOf(at, {kOr, IsQuestionWord, [](const CWord& word) { return MayStandBeforeIt(word) || IsOneOf(word, kParticles); }});
}

constexpr auto kCastilian = FullLabel({
    {{A1, A2, A3, C1, C2, C3, D1, F1}, Or(Own, "0"), Same},
    {{B4, B6, B7, E3}, AtMost(Own, 20)},
    {{B5, E2, H1, H2}, AtMost(Own, 19)},
    {{B8, B9}, AtMost(Own + 1, 20)},
    {{B10, B11, E5, E6, H4}, Own + 1},
    {{D2, F2, G1, G2, I1, I2}, Or(AtMost(Own, 19), "0"), Same},
    {{E4}, AtMost(Own - 1, 19)},
    {{H5}, Or(OfPhrase(CastilianEndTone), "0"), "0"},
    {{J1, J2}, AtMost(Own, 19), Same},
    {{J3}, Own, Same},
});
constexpr auto kGerman = Changed(kCastilian, {
    {{B6, B7}, AtMost(Own + 1, 21, 20)},
    {{H5}, Or(OfPhrase(GermanEndTone), "0")},
});

// ---- French ----

// The last part of a word like "l'ami" has its tag in the low bits.
int TagClassOf(const CWord& word) { return word.m_pos & 0x0F; }

LabelValue FrenchEndTone(const CLabelCursor& at)
{
    static constexpr const char* kOr[] = {"ou"};
    return EndToneOf(at, {kOr, [](const CWord& word) { return TagClassOf(word) == 4; },
                          [](const CWord& word) { return TagClassOf(word) == 3 || TagClassOf(word) == 8; }});
}

constexpr std::uint8_t kFrenchContent[] = {2};
constexpr auto kFrench = Changed(kCastilian, {
    {{B16}, Or(Own, "novowel"), VowelOfPause},
    {{D1}, Or(PartBefore, "0"), Same},
    {{E1}, Part},
    {{F1}, Or(PartAfter, "0"), Same},
    {{H5}, Or(OfPhrase(FrenchEndTone), "0")},
});

// ---- Portuguese ----

constexpr auto kPortuguese = ShortLabel({
    {"@", P6}, {"_", P7}, {"/A:", A1}, {"_", A2},
    {"/B:", Stress}, {"-", "0"}, {"-", B3}, {"@", B4}, {"-", B5}, {"|", Or(B16, "no")},
    {"/C:", C1}, {"+", C2}, {"/E:", E2}, {"@", E3 + 1}, {"+", E4}, {"/H:", AtMost(H4 + 1, 6)}, {"/T:", IsQuestion},
});

LabelValue LastStress(const CLabelCursor& at)
{
    const CSyllable* const last = at.Utterance().m_syllables.m_last;
    return last == at.Syllable() ? at[B1] : LabelValue(std::uint32_t{last->m_stress});
}
LabelValue EndOfSentence(const CLabelCursor& at) { return at[IsQuestion].number == 1 ? 3u : at[SentenceType].number == SENTENCE_exclamation ? 2u : 1u; }

constexpr auto kBrazilian = WithRowBehind(FullLabel({
    {{P6, P7}, Own - 1},
    {{A1, A3, C1, C3, D2, F2, G1, G2}, Or(Own, "0")},
    {{A2, B2, C2}, "0"},
    {{B6, B7}, AtMost(Own + 1, 47)},
    {{B16}, Or(Own, "novowel")},
    {{E3, H4}, Own + 1},
    {{E4, H2, J2}, AtMost(Own, 25)},
    {{E5, E6, E7, E8}, "x"},
    {{H1, J1}, AtMost(Own, 47)},
    {.places = {H3}, .before = "^"},
    {{H5}, OfSyllable(LastStress)},
    {.places = {I2}, .before = "_"},
}), H5, {"-", OfWord(EndOfSentence)});

// ---- Italian ----

LabelValue IsHigh(const CLabelCursor& at) { return std::uint32_t{at[H5].Text() == "H"}; }

constexpr auto kItalian = ShortLabel({
    {"@", P6}, {"_", P7}, {"/A:", A1}, {"_", B1}, {"_", C1},
    {"/B:", AtMost(E2, 50)}, {"-", AtMost(B4, 50)}, {"@", AtMost(B5, 50)}, {"|", Or(B16, "novowel")},
    {"-", AtMost(H1, 50)}, {"&", B6 + 1}, {"-", B7 + 1},
    {"/C:", AtMost(H2, 50)}, {"+", E3}, {"+", AtMost(E4, 50)}, {"/D:", AtMost(D2, 50)}, {"/E:", AtMost(F2, 50)},
    {"/F:", J3}, {"=", H3}, {"=", H4 + 1}, {"/T:", OfPhrase(IsHigh)},
});

// ---- Russian ----

constexpr auto kRussian = ShortLabel({
    {"@", P6}, {"_", P7}, {"/A:", A1}, {"_", Or(A3, "0")},
    {"/B:", B1}, {"-", B3}, {"@", B4}, {"-", B5}, {"|", Or(B16, "nv")},
    {"/C:", C1}, {"+", Or(C3, "0")},
    {"/D:", D1}, {"/E:", E1}, {"+", E2}, {"@", E3 + 1}, {"+", E4}, {"/F:", F1},
    {"/H:", H2}, {"@", H3}, {"=", H4 + 1}, {"/T:", IsQuestion},
});

// ---- Latin American Spanish ----

// What ends between a phoneme and its neighbour: 0 nothing, 1 a word; 2 to 4 are pauses.
std::uint32_t BoundaryAt(const LabelValue& neighbour, const LabelValue& inWord, const LabelValue& inSyllable)
{
    return neighbour.Text() == "pau" ? 4 : neighbour.Text() == "lp" ? 3 : neighbour.Text() == "sp" ? 2 : inWord.number == 1 && inSyllable.number == 1;
}
LabelValue BoundaryBefore(const CLabelCursor& at) { return BoundaryAt(at[P2], at[B4], at[P6]); }
LabelValue BoundaryAfter(const CLabelCursor& at) { return BoundaryAt(at[P4], at[B5], at[P7]); }

constexpr auto kLatinAmerican = FullLabel({
    {{A1, A3, C1, C3, D2, F2, G1, G2, I1, I2}, Or(Own, "0")},
    {{A2, B2, B10, B11, C2, E5, E6, E7, E8}, "0"},
    {{B14}, BoundaryBefore},
    {{B15}, BoundaryAfter},
    {{B16}, Or(Own, "novowel")},
    {{D1}, Own, Same},
    {{H3}, "1", "x", {}, "^"},
    {{H4}, "1"},
    {{H5}, SentenceType},
    {{I2}, Or(Own, "0"), "x", {}, "_"},
});

// ---- Languages whose sounds follow rules ----

LabelValue QuestionOrStatement(const CLabelCursor& at) { return at[Ending].Text() == "Q" ? "Q" : "S"; }

// The pauses around a sentence don't see each other, and the first one overlooks others.
LabelValue SpokenBefore(const CLabelCursor& at) { return at.NameOf(at.Phoneme(-1)); }
LabelValue SpokenBeforeThat(const CLabelCursor& at) { return at.NameOf(at.Phoneme(-2)); }
LabelValue SpokenAfter(const CLabelCursor& at) { return at.NameOf(at.Phoneme(1)); }
LabelValue SpokenAfterThat(const CLabelCursor& at)
{
    const CPhoneme* const second = at.Phoneme(2);
    return at.NameOf(second && IsPause(second->m_id) ? second->m_next : second);
}

constexpr auto kRule = FullLabel({
    {{P1}, Own, Own, SpokenBeforeThat},
    {{P2}, Own, Own, SpokenBefore},
    {{P4}, Own, Own, SpokenAfter},
    {{P5}, Own, Own, SpokenAfterThat},
    {{A1}, Or(StressBefore, "0"), "0", Same},
    {{A3, C3}, Or(Own, "0"), "0", Same},
    {{B1}, Stress},
    {{B6, B7, E3}, AtMost(Own + 1, 20)},
    {{B8}, PrimaryBefore + 1},
    {{B9}, PrimaryAfter + 1},
    {{B12}, SincePrimary},
    {{B13}, ToPrimary},
    {{B16}, Or(Own, "novowel")},
    {{C1}, Or(StressAfter, "0"), "0", Same},
    {{A2, C2, D1, F1}, "0", "0"},
    {{B2, B14, B15, E1, E7, E8}, "0"},
    {{B10, B11, E5, E6}, "1"},
    {{D2}, "0", "0", Or(Own, "0")},
    {{E4}, AtMost(Own, 20)},
    {{F2}, Or(SyllablesAhead, "0"), Same, Or(Own, "0")},
    {{G1, I1}, Or(AtMost(Own, 19), "0"), "0", Or(Own, "0")},
    {{G2, I2}, Or(Own, "0"), "0", Same},
    {{H1, H2}, AtMost(Own, 19)},
    {{H4}, Own + 1},
    {{H5}, OfPhrase(QuestionOrStatement), "0"},
    {{J1, J2, J3}, AtMost(Own, 19), Same},
});

}

const LabelLayout kGermanLabels = {.rows = kStored<kGerman>};
const LabelLayout kCastilianLabels = {.rows = kStored<kCastilian>};
const LabelLayout kLatinAmericanLabels = {.rows = kStored<kLatinAmerican>};
const LabelLayout kFrenchLabels = {.rows = kStored<kFrench>, .settings = {.content = kFrenchContent}};
const LabelLayout kPortugueseLabels = {.rows = kStored<kPortuguese>, .is_strict = true};
const LabelLayout kBrazilianLabels = {.rows = kStored<kBrazilian>, .settings = {.phrases = LabelPhrases::Intonational}};
const LabelLayout kItalianLabels = {.rows = kStored<kItalian>};
const LabelLayout kRussianLabels = {.rows = kStored<kRussian>, .is_strict = true};
const LabelLayout kRuleLabels = {.rows = kStored<kRule>, .labels_silence = true};

}
