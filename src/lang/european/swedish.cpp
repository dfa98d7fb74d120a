#include "lang/european/swedish.h"

#include "lang/european/word_lists.h"

namespace qlv::european {

using namespace frontend;

namespace {

enum Sound { I, J, K, T };
constexpr std::string_view kSounds = "i j k t";

constexpr RulePhonology kSwedish = {
    LEXER_swedish, {.vowel = 0x8000, .consonant = 0x4000, .stress1 = 0x1000, .stress2 = 0x2000}, kSounds, J, U"aeiouyäåèéöü"};

constexpr const char* kUnstressed[] = {
    "att", "av", "än", "är", "åt", "den", "det", "dig", "dom", "du", "en", "ett", "för", "ha", "han", "har", "hon", "i", "jag", "kan",
    "man", "med", "men", "mig", "min", "när", "ni", "och", "om", "oss", "på", "sa", "så", "sig", "som", "till", "vad", "var", "vi", "vill"};

// The lexicon has a short form of them.
constexpr const char* kReduced[] = {"med", "och", "vad", "var"};
constexpr std::uint8_t kReducedTag = 17;

}

CSwedish::CSwedish(Context& context) : CLanguageDependent_1(context, kSwedish) {}

std::uint32_t CSwedish::PreG2P()
{
    CLanguageDependent_1::PreG2P();
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        if (IsOneOf(*word, kReduced))
            word->m_pos = word->m_g2p_pos = word->m_pos_class = kReducedTag;
    return 0;
}

std::uint32_t CSwedish::PostSyllabify()
{
    CLanguageDependent_1::PostSyllabify();
    ReduceK();
    return 0;
}

void CSwedish::AssignStress()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        if (IsOneOf(*word, kUnstressed))
            RemoveStress(*word);
        else if (word->m_child_count == 1 && word->m_first_child->m_nucleus && word->m_first_child->m_nucleus->m_stress == 2)
            SetStress(*word->m_first_child, 1);
}

// "viktigt" is said "viktit". The k of "konflikt" stays.
void CSwedish::ReduceK()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        if (!word->m_text.ends_with("igt") || word->m_phoneme_count < 3 || word->m_last_phoneme->m_id != m_sounds[T])
            continue;
        CPhoneme& before = *word->m_last_phoneme->m_prev;
        if (before.m_id == m_sounds[K] && before.m_prev && before.m_prev->m_id == m_sounds[I])
            m_utterance.RemovePhoneme(*word, before);
    }
}

}
