#include "lang/european/polish.h"

#include "lang/european/voicing.h"
#include "lang/european/word_lists.h"

#include <span>

namespace qlv::european {

using namespace frontend;

namespace {

enum Sound { H = 20, J };
constexpr std::string_view kSounds = "p b t d tS dZ si zi s z ci dzi k g ts dz S Z f v h j";
constexpr std::size_t kPairs = 10;

constexpr RulePhonology kPolish = {LEXER_polish, {.vowel = 0x8000, .consonant = 0x4000, .stress1 = 0x1000}, kSounds, J, U"aeiouyóąę", true};


// How words behave beside others. The first list that has a word counts.
enum class Clitic { Conjunction, Preposition, LongPreposition, Conditional, Possessive, Not, Pronoun, Reflexive, Particle, Demonstrative, None };

constexpr const char* kConjunctions[] = {"a", "ani", "bo", "czy", "gdzie", "i", "lecz", "lub", "gdy", "gdyż", "ni", "więc", "że"};
constexpr const char* kPrepositions[] = {"bez", "do", "dla", "ku", "na", "nad", "o", "od", "per", "po", "pod",
                                         "prócz", "przed", "przez", "spod", "u", "we", "za", "ze", "zza"};
constexpr const char* kLongPrepositions[] = {"wbrew", "wśród"};
constexpr const char* kConditionals[] = {"bym", "byś", "by", "li"};
constexpr const char* kPossessives[] = {"me", "twe", "swe"};
constexpr const char* kNot[] = {"nie"};
constexpr const char* kPronouns[] = {"mnie", "mi", "mną", "cię", "ci", "go", "mu", "nim", "jej", "niej", "ją",
                                     "nią", "je", "nas", "nam", "was", "wam", "ich", "nich", "im"};
constexpr const char* kReflexives[] = {"się"};
constexpr const char* kParticles[] = {"niż", "już", "też", "zaś"};
constexpr const char* kDemonstratives[] = {"ten", "tego", "temu", "tym", "ta", "tej", "tę", "tą", "to", "te", "tych", "tymi"};
constexpr std::span<const char* const> kClitics[] = {kConjunctions, kPrepositions, kLongPrepositions, kConditionals, kPossessives,
                                                     kNot, kPronouns, kReflexives, kParticles, kDemonstratives};

constexpr const char* kNa[] = {"na"};
constexpr const char* kStressedNa[] = {"noc", "dwór"};  // "na noc" is said like one word

// Endings that don't count when the last syllable but one is looked for, and foreign words.
constexpr const char* kStressedThird[] = {
    "liśmy", "liście", "łyśmy", "łyście", "łbym", "łabym", "łbyś", "łabyś", "łby", "łoby", "łobyś", "łaby", "liby", "łyby",
    "kinderbal", "uniwersytet", "rzeczpospolita", "opera", "angeles", "czterysta", "czterystu", "pięciuset", "sześciuset", "siedemset",
    "siedmiuset", "osiemset", "dziewięćset", "dziewięciuset", "kilkaset", "kilkuset"};
constexpr const char* kStressedFourth[] = {"byśmy", "byście"};

constexpr const char* kNeverRead[] = {"ę"};
constexpr const char* kReadBeforeWords[] = {"w", "z"};
constexpr const char* kAlwaysRead[] = {"hm", "hmm", "mhm"};

constexpr const char* kVoicedBeforeVowels[] = {"bez", "nad", "od", "pod", "przed", "spod", "sprzed", "w", "z", "znad"};
constexpr const char* kSonorantWords[] = {"m", "n", "ni", "ng", "j", "r", "l", "w"};

Clitic CliticCategory(const CWord* word)
{
    int category = 0;
    for (const std::span<const char* const> list : kClitics)
    {
        if (word && IsOneOf(*word, list))
            return static_cast<Clitic>(category);
        ++category;
    }
    return Clitic::None;
}

// The syllable that the word stresses when it stands by itself.
CSyllable* StressedSyllable(const CWord& word)
{
    std::uint32_t fromEnd = word.m_word_type != WORD_spelled ? 2 : 1;
    if (word.m_child_count >= 4 && EndsWithOneOf(word, kStressedFourth))
        fromEnd = 4;
    else if (word.m_child_count >= 3 && EndsWithOneOf(word, kStressedThird))
        fromEnd = 3;
    CSyllable* syllable = word.m_last_child;
    while (--fromEnd > 0 && syllable && syllable->m_prev_sibling)
        syllable = syllable->m_prev_sibling;
    return syllable;
}

}

CPolish::CPolish(Context& context) : CLanguageDependent_1(context, kPolish) {}

bool CPolish::bPronouncable(const CWord& word) const
{
    if (IsOneOf(word, kNeverRead))
        return false;
    return (word.m_next && IsOneOf(word, kReadBeforeWords)) || IsOneOf(word, kAlwaysRead) || CLanguageDependent_1::bPronouncable(word);
}

void CPolish::AssignStress()
{
    bool isTaken = false;  // the word before stands for this one as well
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        if (IsListed(*word) || HasStress(*word))
            continue;
        if (isTaken)
        {
            isTaken = false;
            continue;
        }

        const CWord* const next = word->m_next;
        bool isStressed = false;
        switch (CliticCategory(word))
        {
        case Clitic::None:
            isStressed = true;
            break;
        case Clitic::Not:
            isTaken = next && next->m_child_count == 1 && CliticCategory(next) == Clitic::None;
            break;
        case Clitic::Demonstrative:
            isStressed = IsBeforePause(*word);
            break;
        case Clitic::Preposition:
            isTaken = CliticCategory(next) == Clitic::Pronoun || (next && IsOneOf(*word, kNa) && IsOneOf(*next, kStressedNa));
            isStressed = IsBeforePause(*word) || !next;
            break;
        default:
            break;
        }
        if (CSyllable* const syllable = isStressed || isTaken ? StressedSyllable(*word) : nullptr)
            SetStress(*syllable, 1);
    }
}

// From the end of the sentence to its beginning. A change at a word's end may go on
// through the consonants before it.
void CPolish::ApplyPostlexicalRules()
{
    const CVoicingPairs pairs(m_sounds, kPairs);
    Voicing behind = Voicing::Devoice;
    bool goesOn = false;
    for (CWord* word = m_utterance.m_words.m_last; word; word = word->m_prev)
    {
        if (IsBeforePause(*word))
            behind = Voicing::Devoice;
        const bool isFixed = word->m_text.empty() || IsListed(*word);
        for (CPhoneme* phoneme = word->m_last_phoneme; phoneme; phoneme = phoneme != word->m_first_phoneme ? phoneme->m_prev : nullptr)
        {
            const bool isLast = phoneme == word->m_last_phoneme;
            if (!isFixed && (isLast || goesOn))
            {
                const bool isDevoiced = behind == Voicing::Vowel && !IsOneOf(*word, kVoicedBeforeVowels);
                const std::uint16_t partner = pairs.PartnerFor(phoneme->m_id, isDevoiced ? Voicing::Devoice : behind);
                goesOn = partner != 0;
                phoneme->m_id = partner ? partner : phoneme->m_id;
            }

            const std::uint16_t id = phoneme->m_id;
            if (bVowel(id))
                behind = Voicing::Vowel;
            else if (pairs.IsVoiced(id))
                behind = Voicing::Voice;
            else if (pairs.IsVoiceless(id) || id == m_sounds[H])
                behind = Voicing::Devoice;
            else if (isLast && IsOneOf(*word, kSonorantWords))
                behind = Voicing::None;
        }
    }
}

}
