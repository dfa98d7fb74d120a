#include "lang/european/rule_phonology.h"

#include "frontend/language_data.h"
#include "frontend/text/sentences.h"
#include "lang/european/labels.h"
#include "util/plain_letters.h"
#include "util/unicode.h"

#include <algorithm>

namespace qlv::european {

using namespace frontend;

std::uint32_t CLanguageDependent_1::Sentence_End(std::string_view text, std::size_t& length)
{
    length = FindSentenceEnd(text, {.knows_ordinals = m_phonology.has_ordinal_stops}, this);
    return 0;
}

// Lexicons know words without vowels that are read all the same. What patterns want
// spelled or tell phonemes of stays as it is.
std::uint32_t CLanguageDependent_1::PreG2P()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        if (word->m_word_type == WORD_phonemes || word->m_word_type == WORD_break)
            continue;
        // The lexicons are asked last, as nearly all words can be read anyway.
        const bool isRead = (word->m_word_type != WORD_spelled && bPronouncable(*word)) ||
                            Data().m_g2p_last_lexicon.Has(word->m_text.c_str(), word->m_g2p_pos) || IsListed(*word);
        word->m_word_type = isRead ? WORD_read : WORD_spelled;
    }
    return 0;
}

std::uint32_t CLanguageDependent_1::PostG2P()
{
    ApplyPostlexicalRules();
    return 0;
}

std::uint32_t CLanguageDependent_1::Syllabify()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        CutWord(m_utterance, *word, [&](std::uint16_t id) { return bSyllableNucleus(id); },
                [&](const SyllablePlace& at) { return bSylBoundary(*word, at); });
    return 0;
}

std::uint32_t CLanguageDependent_1::PostSyllabify()
{
    TranslateStress();
    AssignStress();
    return 0;
}

std::uint32_t CLanguageDependent_1::PreGenerateLabel()
{
    for (const CPhoneme* phoneme = m_utterance.m_phonemes.m_first; phoneme; phoneme = phoneme->m_next)
        if (CSyllable* const syllable = phoneme->m_parent)
            syllable->m_stress = std::max(syllable->m_stress, phoneme->m_stress);
    return 0;
}

std::uint32_t CLanguageDependent_1::GenerateLabel()
{
    return WriteLabels(m_context, kRuleLabels);
}

void CLanguageDependent_1::TranslateStress()
{
    for (CPhoneme* phoneme = m_utterance.m_phonemes.m_first; phoneme; phoneme = phoneme->m_next)
    {
        if (!bVowel(phoneme->m_id) && !bSyllabicSonorant(phoneme->m_id))
            continue;
        const auto take = [&](std::uint16_t mark, std::uint8_t stress) {
            if (!Has(phoneme->m_id, mark))
                return;
            phoneme->m_id = static_cast<std::uint16_t>(phoneme->m_id & ~mark);
            SetStress(*phoneme, stress);
        };
        take(m_phoneme_info.stress1, 1);
        take(m_phoneme_info.stress2, 2);
    }
}

// The consonant before a vowel begins a syllable, with its yod; of others, the first stays
// behind.
bool CLanguageDependent_1::bSylBoundary(const CWord&, const SyllablePlace& at) const
{
    if (at.vowels_left == 0 || !at.has_vowel)
        return false;
    return bSyllableNucleus(at.next[0]) || !bSyllableNucleus(at.phoneme.m_id) || at.next[1] == 0 ||
           bSyllableNucleus(at.next[1]) || bYod(at.next[1]);
}

bool CLanguageDependent_1::bPronouncable(const CWord& word) const
{
    return std::ranges::any_of(CharactersOf(word.m_text), [&](const Character& c) {
        const std::uint32_t letter = UNICODE_GetLowerCase(c.m_code);
        return bVowelLetter(letter) || bVowelLetter(util::PlainLetter(letter));  // "Köln"
    });
}

bool CLanguageDependent_1::IsListed(const CWord& word) const
{
    return Data().m_g2p_lexicons[0].Has(word.m_text.c_str(), word.m_g2p_pos);
}

bool CLanguageDependent_1::bVowelLetter(std::uint32_t codePoint) const
{
    return m_phonology.vowel_letters.find(static_cast<char32_t>(codePoint)) != std::u32string_view::npos;
}

bool CLanguageDependent_1::HasStress(const CWord& word)
{
    const CPhoneme* phoneme = word.m_first_phoneme;
    while (phoneme && phoneme->m_stress == 0)
        phoneme = NextInWord(word, phoneme);
    return phoneme != nullptr;
}

void CLanguageDependent_1::RemoveStress(CWord& word)
{
    for (CPhoneme* phoneme = word.m_first_phoneme; phoneme; phoneme = NextInWord(word, phoneme))
        phoneme->m_stress = 0;
    for (CSyllable* syllable = word.m_first_child; syllable; syllable = syllable->m_next_sibling)
        syllable->m_stress = 0;
}

void CLanguageDependent_1::SetStress(CSyllable& syllable, std::uint8_t stress)
{
    syllable.m_stress = stress;
    if (syllable.m_nucleus)
        syllable.m_nucleus->m_stress = stress;
}

void CLanguageDependent_1::SetStress(CPhoneme& phoneme, std::uint8_t stress)
{
    phoneme.m_stress = stress;
    if (phoneme.m_parent)
        phoneme.m_parent->m_stress = stress;
}

}
