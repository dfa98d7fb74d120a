#include "lang/european/danish.h"

#include "lang/european/word_lists.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace qlv::european {

using namespace frontend;

namespace {

enum Sound { B, D, F, G, J, K, L, M, N, P, R, S, T, V, W };
constexpr std::string_view kSounds = "b d f g j k l m n p r s t v w";

constexpr RulePhonology kDanish = {LEXER_danish, {.vowel = 0x8000, .consonant = 0x4000, .stress1 = 0x1000}, kSounds, J, U"aeiouyåæèéøü", true};

// Marks a consonant cluster that no syllable begins in.
constexpr std::uint16_t kNoBoundary = 11;

// Parts of speech that choose among the pronunciations of lexicons.
constexpr std::uint8_t kSigElsewhere = 2, kSigFirst = 3, kReduced = 4, kElided = 68;

// Patterns give it to words that lean on the stress of a neighbour: "FDB-chefen", "slå fra".
constexpr std::uint8_t kLeaning = 5;

// What a syllable may begin with, besides single consonants.
using Onset = std::vector<Sound>;
const Onset kOnsets[] = {
    {S, P}, {S, T}, {S, K}, {S, N}, {S, M}, {S, V}, {S, L}, {S, F}, {P, J}, {P, R}, {P, L}, {T, V}, {T, J}, {T, R}, {F, N},
    {F, J}, {F, R}, {F, L}, {B, J}, {B, R}, {B, L}, {M, J}, {N, J}, {D, J}, {D, V}, {D, R}, {G, N}, {G, V}, {G, J}, {G, R},
    {G, L}, {K, N}, {K, J}, {K, R}, {K, L}, {V, W}, {S, P, J}, {S, P, R}, {S, P, L}, {S, T, J}, {S, T, R}, {S, K, V},
    {S, K, J}, {S, K, R}};

struct WordPair
{
    std::string_view first, second;
};
constexpr WordPair kReductions[] = {
    {"for", "at"}, {"med", "at"}, {"ved", "at"}, {"til", "at"}, {"prøver", "at"}, {"der", "er"}, {"det", "er"}, {"jeg", "er"}, {"du", "er"}};

constexpr const char* kUnstressed[] = {
    "er", "at", "i", "og", "det", "jeg", "en", "på", "til", "der", "du", "for", "har", "af", "den", "de", "ikke", "med", "et", "vi",
    "kan", "fra", "som", "om", "så", "han", "dem", "men", "skal", "var", "vil", "over", "vores", "man", "når", "mig", "hvad", "min",
    "ved", "eller", "deres", "din", "være", "hvis", "sig", "hvor", "blev", "også", "dig", "hun", "efter", "bliver", "må", "kunne",
    "bør", "havde", "da", "hans", "have", "jo", "ville", "ham", "os", "skulle", "blevet", "sin", "mit", "dog", "blive", "jeres",
    "været", "dit", "mine", "dine", "end", "nok", "hendes", "hos"};

// Neighbours of which the first is dropped, by their numbers: of these vowels our own data have a name only for "er", 801B.
using VowelPair = std::array<std::uint16_t, 2>;
constexpr VowelPair kStrongPair = {0x801A, 0x800D};
constexpr VowelPair kWeakPairs[] = {{0x801B, 0x801B}, {0x8007, 0x8001}, {0x8007, 0x800D}};

// What follows the onset that begins at `start`, or nothing if another begins there.
const CPhoneme* BehindOnset(const CNamedSounds& sounds, const Onset& onset, const CWord& word, const CPhoneme* start)
{
    for (const Sound sound : onset)
    {
        if (start && start->m_id == kNoBoundary)
            start = NextInWord(word, start);
        if (!start || start->m_id != sounds[sound])
            return nullptr;
        start = NextInWord(word, start);
    }
    return start;
}

void Tag(CWord& word, std::uint8_t part)
{
    word.m_pos = word.m_g2p_pos = word.m_pos_class = part;
}

}

CDanish::CDanish(Context& context) : CLanguageDependent_1(context, kDanish) {}

std::uint32_t CDanish::PreG2P()
{
    CLanguageDependent_1::PreG2P();
    MarkReductions();
    GuessPostags();
    return 0;
}

std::uint32_t CDanish::PostSyllabify()
{
    CLanguageDependent_1::PostSyllabify();
    ContractVowels();
    return 0;
}

bool CDanish::bSylBoundary(const CWord& word, const SyllablePlace& at) const
{
    const CPhoneme* const next = NextInWord(word, &at.phoneme);
    if (!next)
        return true;
    if (at.vowels_left == 0 || !at.has_vowel)
        return false;
    if (bSyllableNucleus(next->m_id))
        return true;
    for (const CPhoneme* ahead = next; ahead && !bSyllableNucleus(ahead->m_id); ahead = NextInWord(word, ahead))
        if (ahead->m_id == kNoBoundary)
            return false;
    return bSyllableNucleus(at.next[1]) || std::ranges::any_of(kOnsets, [&](const Onset& onset) {
        const CPhoneme* const behind = BehindOnset(m_sounds, onset, word, next);
        return behind && bSyllableNucleus(behind->m_id);
    });
}

void CDanish::MarkReductions()
{
    for (CWord* word = m_utterance.m_words.m_first; word && word->m_next; word = word->m_next)
    {
        CWord& next = *word->m_next;
        if (std::ranges::none_of(kReductions, [&](const WordPair& pair) { return word->m_text == pair.first && next.m_text == pair.second; }))
            continue;
        Tag(*word, kReduced);
        Tag(next, next.m_text == "er" ? kElided : kReduced);
    }
}

void CDanish::GuessPostags()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        if (word->m_text == "sig")
            Tag(*word, !word->m_prev || IsBeforePause(*word->m_prev) ? kSigFirst : kSigElsewhere);
}

void CDanish::ExecuteElisions()
{
    for (CWord *word = m_utterance.m_words.m_first, *next; word; word = next)
    {
        next = word->m_next;
        if (word->m_pos != kElided || !word->m_prev || !next)
            continue;
        word->m_prev->m_break = word->m_break;
        m_utterance.DeleteWord(*word);
    }
}

void CDanish::FixStress()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        if (word->m_pos == kLeaning || IsOneOf(*word, kUnstressed))
            RemoveStress(*word);
}

void CDanish::ContractVowels()
{
    CPhoneme* first = m_utterance.m_phonemes.m_first;
    while (first && first->m_next)
    {
        CPhoneme* const second = first->m_next;
        const VowelPair pair = {first->m_id, second->m_id};
        if (!bSyllableNucleus(pair[0]) || !bSyllableNucleus(pair[1]) || !first->m_parent || !second->m_parent)
        {
            first = second;
            continue;
        }
        const CWord& firstWord = *first->m_parent->m_parent;
        const CWord& secondWord = *second->m_parent->m_parent;
        if (&firstWord != &secondWord && IsBeforePause(firstWord))
            first = second;
        else if (pair == kStrongPair && firstWord.m_child_count > 1)
        {
            m_utterance.RemoveSyllableNucleus(*first);
            first = second;
        }
        else if (std::ranges::find(kWeakPairs, pair) != std::end(kWeakPairs) && secondWord.m_child_count > 1 &&
                 (secondWord.m_child_count < 3 || &firstWord == &secondWord) && second->m_stress == 0)
        {
            m_utterance.RemoveSyllableNucleus(*first);
            first = second->m_next;
        }
        else
            first = second;
    }
}

}
