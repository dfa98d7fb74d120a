/*
 * Gives Czech and Slovak their sounds, stress and voicing on top of the shared class for languages
 * read by rules. Both put stress on first syllables, with exceptions for prepositions, and both
 * settle voicing from the end of the sentence backwards, because a consonant follows the one
 * behind it. Czech also turns syllabic r and l beside vowels into plain ones before that.
 */
#include "lang/european/czech.h"

#include "lang/european/voicing.h"
#include "lang/european/word_lists.h"

#include <array>

namespace qlv::european {

using namespace frontend;

namespace {

constexpr PhonemeInfo kPhonemes = {.vowel = 0x8000, .consonant = 0x4000, .stress1 = 0x1000, .syllabic_sonorant = 0x2000};

// Indices into the lists below, so the order there must match. Rz and Ly share 30: each is the
// last sound of its own language's list.
enum Sound { T = 2, V = 9, S, FirstSonorant = 20, R = 24, L, J, LastSonorant = 27, SyllabicR, SyllabicL, Rz = 30, Ly = 30 };
constexpr std::string_view kCzechSounds = "p b t d ty dy k g f v s z S Z ch h ts dz tS dZ m n ny ng r l j w rr ll rz";
constexpr std::string_view kSlovakSounds = "p b t d ty dy k g f v s z S Z ch h ts dz tS dZ m n ny ng r l j w rr ll ly";
// The first twenty sounds of both lists are these pairs, the voiceless one first: p b, t d and so
// on to tS dZ.
constexpr std::size_t kPairs = 10;

constexpr RulePhonology kCzech = {LEXER_czech, kPhonemes, kCzechSounds, J, U"aeiouyáéěíóúůý", true};
constexpr RulePhonology kSlovak = {LEXER_slovak, kPhonemes, kSlovakSounds, J, U"aáäeéiíoóôuúyýåà", true};

// These have no vowel, and no inner liquid either, so they must be named to pass as pronounceable.
constexpr const char* kConsonantWords[] = {"v", "s", "z", "k"};

constexpr const char* kCzechPrepositions[] = {
    "bez", "do", "na", "nad", "o", "od", "po", "pod", "pro", "před", "přes", "při", "u", "ve", "za", "ze"};
constexpr const char* kCzechDemonstratives[] = {"ten", "ta", "to", "tu", "té", "tou", "ti", "ty"};
constexpr const char* kCzechClitics[] = {
    "li", "se", "si", "sis", "ses", "jsem", "jsi", "jsme", "jste", "jsou", "bych", "bysem", "bys", "bysi", "by", "bychom", "bysme",
    "byste", "mě", "mi", "tě", "ti", "ho", "jej", "něj", "mu", "ji", "jí", "ni", "ní", "ně", "a", "i"};

constexpr const char* kSlovakPrepositions[] = {
    "bez", "cez", "do", "na", "nad", "o", "od", "po", "pod", "pre", "pred", "pri", "u", "vo", "za", "zo"};

// "vlk" is read, "VLK" is an abbreviation. `liquids` are the letters that may take the
// place of a vowel, in lower case.
bool HasInnerLiquid(const CWord& word, std::u32string_view liquids)
{
    // In "vlk" the l is an inner letter, so the word passes. "VLK" has no small letter and fails.
    // Characters without case count as small, since they are their own lower case. The test for
    // three letters also keeps the range below valid for an empty text.
    const std::vector<Character> letters = CharactersOf(word.m_text);
    const auto isSmall = [](const Character& c) { return UNICODE_GetLowerCase(c.m_code) == c.m_code; };
    if (letters.size() < 3 || std::ranges::none_of(letters, isSmall))
        return false;
    return std::any_of(letters.begin() + 1, letters.end() - 1, [&](const Character& c) {
        return liquids.find(static_cast<char32_t>(UNICODE_GetLowerCase(c.m_code))) != std::u32string_view::npos;
    });
}

}

// ---- Czech ----

CCzech::CCzech(Context& context) : CLanguageDependent_1(context, kCzech) {}

bool CCzech::bSyllableNucleus(std::uint16_t id) const { return bVowel(id) || m_sounds.IsOneOf(id, {SyllabicR, SyllabicL}); }

// t and s begin a syllable together.
bool CCzech::bSylBoundary(const CWord& word, const SyllablePlace& at) const
{
    const bool isBeforeTs = at.next[0] == m_sounds[T] && at.next[1] == m_sounds[S];
    // The usual boundary is refused when a consonant stands directly before t and s; behind a
    // vowel or syllabic r or l it holds.
    return CLanguageDependent_1::bSylBoundary(word, at) && (bSyllableNucleus(at.phoneme.m_id) || !isBeforeTs);
}

bool CCzech::bPronouncable(const CWord& word) const
{
    return CLanguageDependent_1::bPronouncable(word) || HasInnerLiquid(word, U"rl") || IsOneOf(word, kConsonantWords);
}

std::uint32_t CCzech::PostSyllabify()
{
    CLanguageDependent_1::PostSyllabify();
    // Must come before the voicing: a change goes on through plain r and l, but the syllabic ones
    // lie outside the range of sonorants tested there.
    FixSyllabicSonorants();
    AssimilateVoicing();
    return 0;
}

void CCzech::AssignStress()
{
    constexpr std::uint32_t kLong = 4;  // syllables of a word that keeps its stress behind a preposition

    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        if (!word->m_first_child || HasStress(*word) || IsListed(*word))
            continue;
        // The first two conditions share one limit, so that just one of the pair is stressed. In
        // "na stole" the second word has two syllables and leans, and "na" takes the stress;
        // before a word of four or more, "na" leans instead.
        const bool leans = (word->m_next && word->m_next->m_child_count >= kLong && IsOneOf(*word, kCzechPrepositions)) ||
                           (word->m_prev && word->m_child_count < kLong && IsOneOf(*word->m_prev, kCzechPrepositions)) ||
                           IsOneOf(*word, kCzechClitics) || (IsBeforePause(*word) && IsOneOf(*word, kCzechDemonstratives));
        if (!leans)
            SetStress(*word->m_first_child, 1);
    }
}

// r and l are syllables only between consonants. Beside a vowel they join its syllable.
void CCzech::FixSyllabicSonorants()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        for (CPhoneme* phoneme = word->m_first_phoneme; phoneme; phoneme = NextInWord(*word, phoneme))
        {
            if (!m_sounds.IsOneOf(phoneme->m_id, {SyllabicR, SyllabicL}))
                continue;
            // Both neighbours are sought within the word only, so a vowel in the next or previous
            // word does not count. With vowels on both sides, the one behind wins.
            CPhoneme* const next = NextInWord(*word, phoneme);
            CPhoneme* const before = phoneme != word->m_first_phoneme ? phoneme->m_prev : nullptr;
            const bool isBeforeVowel = next && bVowel(next->m_id);
            if (!isBeforeVowel && !(before && bVowel(before->m_id)))
                continue;

            CSyllable& syllable = *phoneme->m_parent;
            CPhoneme& vowel = isBeforeVowel ? *next : *before;
            // The stress must move to the vowel now, as its old syllable is about to be dissolved.
            if (syllable.m_stress)
                SetStress(vowel, syllable.m_stress);
            phoneme->m_id = m_sounds[phoneme->m_id == m_sounds[SyllabicR] ? R : L];
            phoneme->m_stress = 0;
            // The place given is the sonorant itself if its vowel follows, otherwise the phoneme
            // behind it, so that it falls on the vowel's side.
            m_utterance.DissolveSyllable(syllable, isBeforeVowel ? phoneme : phoneme->m_next_sibling);
        }
}

// From the end of the sentence to its beginning. A change at a word's end may go on
// through the consonants before it.
void CCzech::AssimilateVoicing()
{
    const CVoicingPairs pairs(m_sounds, kPairs);
    // The end of the sentence acts like a voiceless sound.
    Voicing behind = Voicing::Devoice;
    bool goesOn = false;
    for (CWord* word = m_utterance.m_words.m_last; word; word = word->m_prev)
    {
        const bool isListed = IsListed(*word);
        const bool followsPause = word->m_prev && IsBeforePause(*word->m_prev);
        // The list of phonemes runs on into the previous word, so the walk must stop at the word's
        // first one.
        for (CPhoneme* phoneme = word->m_last_phoneme; phoneme; phoneme = phoneme != word->m_first_phoneme ? phoneme->m_prev : nullptr)
        {
            const bool isLast = phoneme == word->m_last_phoneme, isFirst = phoneme == word->m_first_phoneme;
            if (!isListed && isLast && IsBeforePause(*word))
                behind = Voicing::Devoice;
            // Inside a word nothing changes unless the change began at its end. Listed words keep
            // their sounds, but below they still influence the word before.
            if (!isListed && (isLast || goesOn))
            {
                const std::uint16_t partner = pairs.PartnerFor(phoneme->m_id, behind);
                // Goes on behind a changed consonant, and passes through sonorants without
                // changing them. Any other unchanged sound ends it.
                goesOn = partner != 0 || (goesOn && m_sounds.IsAmong(phoneme->m_id, FirstSonorant, LastSonorant));
                phoneme->m_id = partner ? partner : phoneme->m_id;
            }

            // Read again, because the changed sound is what the one before it meets. A v does not
            // voice its neighbour, and like a sonorant it normally leaves the influence from
            // behind as it was. A vowel that begins a word devoices the end of the previous word,
            // while one inside a word has no effect.
            const std::uint16_t id = phoneme->m_id;
            if ((pairs.IsVoiced(id) && id != m_sounds[V]) || id == m_sounds[Rz])
                behind = Voicing::Voice;
            else if (pairs.IsVoiceless(id) || (isFirst && (bVowel(id) || followsPause)))
                behind = Voicing::Devoice;
            else if (bVowel(id))
                behind = Voicing::None;
        }
    }
}

// ---- Slovak ----

CSlovak::CSlovak(Context& context) : CLanguageDependent_1(context, kSlovak) {}

bool CSlovak::bPronouncable(const CWord& word) const
{
    // Slovak writes long syllabic liquids with letters of their own, so these count too.
    return CLanguageDependent_1::bPronouncable(word) || HasInnerLiquid(word, U"rlŕĺ") || IsOneOf(word, kConsonantWords);
}

void CSlovak::AssignStress()
{
    constexpr std::uint32_t kShort = 3;  // syllables of a word that gives its stress to a preposition

    // A preposition that takes the stress sets isTaken, and the next word with a syllable goes
    // without. In "ide do mesta", "do" is stressed and "mesta" is not. At the beginning of a
    // sentence it is the other way round: "do" stays unstressed.
    bool isTaken = false, isFirst = true;
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        if (!word->m_first_child || HasStress(*word))
            continue;
        if (isTaken)
        {
            isTaken = false;
            continue;
        }
        if (IsListed(*word))
            continue;

        // Words without a syllable, such as "v", are passed over, so the length tested is that of
        // the word that would lose its stress.
        const CWord* next = word->m_next;
        while (next && !next->m_first_child)
            next = next->m_next;
        const bool isPreposition = IsOneOf(*word, kSlovakPrepositions);
        // A preposition with no such word behind it keeps the stress itself.
        isTaken = isPreposition && !isFirst && (!next || next->m_child_count <= kShort);
        isFirst = false;
        if (!isPreposition || isTaken)
            SetStress(*word->m_first_child, 1);
    }
}

void CSlovak::ApplyPostlexicalRules()
{
    const CVoicingPairs pairs(m_sounds, kPairs);
    // Ly has its place at the end of the list, outside the range of the other sonorants.
    const auto isSonorant = [&](std::uint16_t id) { return m_sounds.IsAmong(id, FirstSonorant, LastSonorant) || id == m_sounds[Ly]; };
    // Unlike in Czech, sonorants voice the end of the word before, and every vowel devoices it. A
    // v does neither.
    const auto voicingOf = [&](std::uint16_t id) {
        if ((pairs.IsVoiced(id) && id != m_sounds[V]) || isSonorant(id))
            return Voicing::Voice;
        return pairs.IsVoiceless(id) || bVowel(id) ? Voicing::Devoice : Voicing::None;
    };
    constexpr const char* kSo[] = {"so"};
    constexpr const char* kMnou[] = {"mnou"};

    Voicing behind = Voicing::Devoice;
    bool goesOn = false;
    for (CWord* word = m_utterance.m_words.m_last; word; word = word->m_prev)
    {
        // Done before the word's influence is worked out, so that the word in front of "so mnou"
        // meets a voiceless s.
        if (word->m_first_phoneme && word->m_next && IsOneOf(*word, kSo) && IsOneOf(*word->m_next, kMnou))
            word->m_first_phoneme->m_id = m_sounds[S];
        if (IsBeforePause(*word))
        {
            // Both are reset, so that no change crosses a pause.
            behind = Voicing::Devoice;
            goesOn = false;
        }
        const bool isListed = IsListed(*word);
        for (CPhoneme* phoneme = word->m_last_phoneme; phoneme; phoneme = phoneme != word->m_first_phoneme ? phoneme->m_prev : nullptr)
        {
            // The last phoneme may change even in a listed word, but there the change does not
            // reach the phonemes before it.
            const bool mayChange = phoneme == word->m_last_phoneme || (goesOn && !isListed);
            const std::uint16_t partner = mayChange ? pairs.PartnerFor(phoneme->m_id, behind) : std::uint16_t{0};
            if (partner)
                phoneme->m_id = partner;
            goesOn = partner || (goesOn && (!mayChange || isSonorant(phoneme->m_id)));
            // In "pes doma" the d voices the s to z. The vowel before it ends the change, so the
            // influence becomes None and p stays. As the first phoneme, p then sets the influence
            // on the word before.
            behind = goesOn || phoneme == word->m_first_phoneme ? voicingOf(phoneme->m_id) : Voicing::None;
        }
    }
}

}
