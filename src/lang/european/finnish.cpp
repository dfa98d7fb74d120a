#include "lang/european/finnish.h"

#include "lang/european/word_endings.h"
#include "lang/european/word_lists.h"

#include <string_view>

namespace qlv::european {

using namespace frontend;

namespace {

enum Sound { H, FirstLiquid, N = 2, J = 6, LastLiquid = J };
constexpr std::string_view kSounds = "h l n m ng r j";
constexpr std::uint16_t kVowel = 0x8000, kStress = 0x1000;

constexpr RulePhonology kFinnish = {
    LEXER_finnish, {.semivowel = 0x8000, .vowel = 0xA000, .consonant = 0x4000, .stress1 = kStress, .stress2 = 0x3010}, kSounds, J, U"aeiouyåäö", true};

constexpr std::string_view kEnding = "_n";  // EU:n

constexpr const char* kDoublingWords[] = {"kolme", "kiiru", "sinne", "tänne", "minne", "olla", "tulla", "mennä"};
constexpr const char* kNegations[] = {"en", "et", "ei", "emme", "ette", "eivät", "älä", "ettei", "etten", "ettet", "ettemme", "etteivät", "ellei", "ellen", "ellet"};
constexpr const char* kNoVerbs[] = {"se", "ne", "me", "te", "he", "minä", "sinä", "hän", "tämä", "joka", "mikä", "edes", "aina", "juuri", "enää", "vielä", "ihan"};
constexpr const char* kVerbsInSti[] = {"arvosti", "innosti", "järjesti", "kiinnosti", "korosti", "muodosti", "paljasti", "pelasti", "säesti"};

// The second half of a diphthong.
constexpr bool IsNonsyllabicVowel(std::uint16_t id) { return (id & 0xFF00) == 0x8000; }

// "osti", "valmisti" and "perusti", but not "nopeasti" and "kauniisti".
bool IsVerbInSti(const CWord& word)
{
    const std::string_view text = word.m_text;
    if (!text.ends_with("sti"))
        return false;
    if (word.m_child_count < 3 || text.size() < 5)
        return true;
    const char vowel = text[text.size() - 4], before = text[text.size() - 5];
    const bool isShort = std::string_view("iuy").find(vowel) != std::string_view::npos && std::string_view("aeiouy").find(before) == std::string_view::npos;
    return isShort || IsOneOf(word, kVerbsInSti);
}

// "ei sano", "älä kysy", but not "ei se" nor "eivät haussa".
bool IsNegatedVerb(const CWord& word)
{
    // Patterns know the verbs that end like "ei aikaa", "ei maitoa" and "ei lunta".
    constexpr const char* kEndsOfNouns[] = {"ssa", "ssä", "lta", "ltä", "nta", "ntä", "rta", "rtä", "ksi", "tta", "ttä", "ia", "iä", "aa", "ää", "oa", "öä", "ua", "ea", "eä"};
    return !EndsWithOneOf(word, kEndsOfNouns) && word.m_prev && !IsBeforePause(*word.m_prev) && IsOneOf(*word.m_prev, kNegations) && !IsOneOf(word, kNoVerbs) && (word.m_last_phoneme->m_id & kVowel) != 0;
}

// Patterns write this behind imperatives and infinitives.
constexpr std::string_view kDoubles = "ˣ";

// Whether the next word begins with a long consonant: "nopeasti", "tehdä".
bool TriggersDoubling(const CWord& word)
{
    constexpr const char* kEndings[] = {"nsa", "lle", "tse", "lti", "sti", "da", "dä"};
    const std::string_view text = word.m_text;
    return text.ends_with(kDoubles) || IsOneOf(word, kDoublingWords) || IsNegatedVerb(word) || (text.size() >= 4 && EndsWithOneOf(word, kEndings) && !IsVerbInSti(word)) || (text.size() >= 5 && text.ends_with("nsä"));
}

}

CFinnish::CFinnish(Context& context) : CLanguageDependent_1(context, kFinnish) {}

std::uint32_t CFinnish::Normalize_AddNewWords(const _sTypeParameterForAddNewWords& parameter)
{
    return AddWordsWithEnding(m_utterance, parameter, kEnding);
}

std::uint32_t CFinnish::PostG2P()
{
    CLanguageDependent_1::PostG2P();
    FixColonN();
    return 0;
}

std::uint32_t CFinnish::PostSyllabify()
{
    CLanguageDependent_1::PostSyllabify();
    ConsonantDoubling();
    return 0;
}

void CFinnish::TranslateStress()
{
    for (CPhoneme* phoneme = m_utterance.m_phonemes.m_first; phoneme; phoneme = phoneme->m_next)
        if (bVowel(phoneme->m_id) && Has(phoneme->m_id, kStress))
        {
            phoneme->m_id = static_cast<std::uint16_t>(phoneme->m_id & ~kStress);
            SetStress(*phoneme, 1);
        }
}

void CFinnish::AssignStress()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        if (word->m_first_child && !HasStress(*word) && !IsListed(*word))
            SetStress(*word->m_first_child, 1);
}

bool CFinnish::bSyllableNucleus(std::uint16_t id) const { return bVowel(id) && !IsNonsyllabicVowel(id); }

// Whether a long consonant comes before the next vowel, behind a phoneme of the word.
bool CFinnish::bHasGeminateBeforeNextVowel(const CWord& word, const CPhoneme& before) const
{
    std::uint16_t last = 0;
    for (const CPhoneme* phoneme = NextInWord(word, &before); phoneme && !bSyllableNucleus(phoneme->m_id); phoneme = NextInWord(word, phoneme))
    {
        if (phoneme->m_id == last)
            return true;
        last = phoneme->m_id;
    }
    return false;
}

bool CFinnish::bSylBoundary(const CWord& word, const SyllablePlace& at) const
{
    if (at.next[0] == 0)
        return true;
    if (at.vowels_left == 0 || !at.has_vowel)
        return false;
    if (bSyllableNucleus(at.next[0]))
        return true;
    if (bHasGeminateBeforeNextVowel(word, at.phoneme))
        return false;
    if (!bSyllableNucleus(at.phoneme.m_id) && !IsNonsyllabicVowel(at.phoneme.m_id))
        return true;
    if (IsNonsyllabicVowel(at.next[0]) || at.next[1] == 0)
        return false;
    const auto isLiquid = [&](std::uint16_t id) { return m_sounds.IsAmong(id, FirstLiquid, LastLiquid); };
    return bSyllableNucleus(at.next[1]) || (!isLiquid(at.next[0]) && isLiquid(at.next[1]));
}

// "EU:n": the ending joins its word.
void CFinnish::FixColonN()
{
    JoinEndings(m_utterance, kEnding, [&](CWord& word) { m_utterance.AddPhone(word, m_sounds[N]); });
}

void CFinnish::ConsonantDoubling()
{
    for (CWord* word = m_utterance.m_words.m_first; word && word->m_next; word = word->m_next)
    {
        const CPhoneme* const first = word->m_next->m_first_phoneme;
        if (!word->m_last_phoneme || !first || IsBeforePause(*word) || IsListed(*word) || !TriggersDoubling(*word))
            continue;
        if (bSyllableNucleus(first->m_id) || first->m_id == m_sounds[H])
            continue;
        m_utterance.AddPhone(*word, first->m_id).m_long = first->m_long;
    }
}

}
