/*
 * Marks the vowels of a word and cuts it into syllables, with CutWord doing the walk and the code
 * here supplying the rules. MarkVowels has to come before the cut, because CutWord copies each
 * vowel's stress into its syllable. CutLatinWord does both in this order.
 */
#include "frontend/words/syllables.h"

namespace qlv::frontend {

void MarkVowels(const ILanguageDependent& language, CWord& word, std::array<std::uint8_t, 3> marks)
{
    for (CPhoneme* phoneme = word.m_first_phoneme; phoneme; phoneme = NextInWord(word, phoneme))
        if (language.bVowel(phoneme->m_id))
        {
            phoneme->m_long = language.bLongVowel(phoneme->m_id);
            // The stress from the language is an index into the three marks, so it must be 0, 1 or
            // 2.
            phoneme->m_stress = marks[language.GetVowel_Stress(phoneme->m_id)];
        }
}

void CutByClasses(CUtterance& utterance, const ILanguageDependent& language, CWord& word)
{
    const auto isVowel = [&](std::uint16_t id) { return language.bVowel(id); };
    const auto isSemivowel = [&](std::uint16_t id) { return language.bSemiVowel(id); };
    const auto isCoda = [&](std::uint16_t id) { return language.bNG(id) || language.bNF(id); };
    const auto isOnset = [&](std::uint16_t id) { return language.bConsonant(id) && !isCoda(id); };

    // The pronunciation brought its own borders: a phoneme with a flag ends its syllable, and the
    // classes aren't asked.
    if (word.m_pronunciation_state == PRONUNCIATION_syllables)
        return CutWord(utterance, word, isVowel, [](const SyllablePlace& at) { return at.phoneme.m_flag != 0; });

    // Once the word has had a vowel, the consonant before the next vowel begins a syllable,
    // with its semivowel; NG and NF stay behind.
    CutWord(utterance, word, isVowel, [&](const SyllablePlace& place) {
        const std::uint16_t at = place.phoneme.m_id;
        const auto& next = place.next;
        if (!place.had_vowel)
            return false;
        if (isVowel(at) && (isVowel(next[0]) || (isSemivowel(next[0]) && isVowel(next[1]))))
            return true;
        // A coda closes the syllable before a vowel, or before one consonant or semivowel with a
        // vowel behind it.
        if (isCoda(at) && (isVowel(next[0]) || ((language.bConsonant(next[0]) || isSemivowel(next[0])) && isVowel(next[1]))))
            return true;
        if (isOnset(next[0]) && isVowel(next[1]))
            return true;
        // An onset and its semivowel stay together: in a t t w A the cut falls behind the first t,
        // which sees t, w, A ahead.
        return (isSemivowel(next[0]) || isOnset(next[0])) && isSemivowel(next[1]) && isVowel(next[2]);
    });
}

void CutLatinWord(CUtterance& utterance, const ILanguageDependent& language, CWord& word, std::array<std::uint8_t, 3> marks)
{
    MarkVowels(language, word, marks);
    CutByClasses(utterance, language, word);
}

}
