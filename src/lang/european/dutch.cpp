#include "lang/european/dutch.h"

#include "lang/european/word_endings.h"

#include <string_view>

namespace qlv::european {

using namespace frontend;

namespace {

constexpr std::uint16_t kYod = 0x4014, kW = 0x4015, kS = 0x4008, kSchwa = 0x8000;

constexpr RulePhonology kDutch = {LEXER_dutch, {.vowel = 0x8000, .consonant = 0x4000, .stress1 = 0x1000}, kYod, U"aeiouyé"};

constexpr std::string_view kEnding = "_s";  // foto's

}

CDutch::CDutch(Context& context) : CLanguageDependent_1(context, kDutch) {}

std::uint32_t CDutch::Normalize_AddNewWords(const _sTypeParameterForAddNewWords& parameter)
{
    return AddWordsWithEnding(m_utterance, parameter, kEnding);
}

std::uint32_t CDutch::PostG2P()
{
    JoinEndings(m_utterance, kEnding, [&](CWord& word) { m_utterance.AddPhone(word, kS); });
    return 0;
}

std::uint32_t CDutch::PostSyllabify()
{
    CLanguageDependent_1::PostSyllabify();
    ModifyHet();
    return 0;
}

bool CDutch::bSylBoundary(const CWord&, const SyllablePlace& at) const
{
    if (at.next[0] == 0)
        return true;
    if (at.vowels_left == 0 || !at.has_vowel)
        return false;
    return bVowel(at.next[0]) || !bVowel(at.phoneme.m_id) || at.next[1] == 0 || bVowel(at.next[1]) || at.next[1] == kYod || at.next[1] == kW;
}

void CDutch::AssignStress()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        if (word->m_child_count < 2)
            continue;
        bool isStressed = false;
        for (CSyllable* syllable = word->m_first_child; syllable; syllable = syllable->m_next_sibling)
        {
            if (isStressed && syllable->m_stress)
                SetStress(*syllable, 0);
            isStressed |= syllable->m_stress != 0;
        }
        if (!isStressed)
            SetStress(word->m_word_type == WORD_spelled ? *word->m_last_child : *word->m_last_child->m_prev_sibling, 1);
    }
}

void CDutch::ModifyHet()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        if (word->m_text != "het" || !word->m_prev || IsBeforePause(*word->m_prev) || word->m_phoneme_count < 2)
            continue;
        CPhoneme& vowel = *word->m_first_phoneme->m_next;
        vowel.m_id = kSchwa;
        SetStress(vowel, 0);
        m_utterance.RemovePhoneme(*word, *word->m_first_phoneme);
    }
}

}
