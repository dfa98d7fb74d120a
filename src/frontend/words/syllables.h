// Cuts words into syllables. A language with rules of its own hands them to CutWord:
//
//     MarkVowels(language, word);
//     CutWord(utterance, word, [&](std::uint16_t id) { return bVowel(id); },
//             [&](const SyllablePlace& at) { return at.has_vowel && at.vowels_left > 0 && bVowel(at.next[1]); });
#pragma once

#include "frontend/language_dependent.h"

#include <array>
#include <cstddef>
#include <cstdint>

namespace qlv::frontend {

// What rules see when they decide whether the syllable ends behind a phoneme.
struct SyllablePlace
{
    const CPhoneme& phoneme;            // the last one of the open syllable, its parent
    std::array<std::uint16_t, 3> next;  // the ids behind it, 0 past the word's end
    bool has_vowel = false;             // the syllable
    bool had_vowel = false;             // the word so far
    std::uint32_t vowels_left = 0;      // behind the phoneme
};

inline const CPhoneme* NextInWord(const CWord& word, const CPhoneme* phoneme)
{
    return phoneme && phoneme != word.m_last_phoneme ? phoneme->m_next : nullptr;
}
inline CPhoneme* NextInWord(const CWord& word, CPhoneme* phoneme) { return phoneme != word.m_last_phoneme ? phoneme->m_next : nullptr; }

// Gives the word its syllables, each with its vowel and that one's stress. For every word
// once, when it has its phonemes.
template<class IsVowel, class EndsBehind>
void CutWord(CUtterance& utterance, CWord& word, IsVowel isVowel, EndsBehind endsBehind)
{
    std::uint32_t vowels = 0;
    for (const CPhoneme* phoneme = word.m_first_phoneme; phoneme; phoneme = NextInWord(word, phoneme))
        vowels += isVowel(phoneme->m_id);

    CSyllable* syllable = nullptr;
    const std::uint32_t all = vowels;
    for (CPhoneme* phoneme = word.m_first_phoneme; phoneme; phoneme = NextInWord(word, phoneme))
    {
        if (!syllable)
            Adopt(word, *(syllable = &utterance.m_syllables.Append()));
        Adopt(*syllable, *phoneme);
        if (isVowel(phoneme->m_id))
        {
            syllable->m_stress = phoneme->m_stress;
            syllable->m_nucleus = phoneme;
            --vowels;
        }

        SyllablePlace at{*phoneme, {}, syllable->m_nucleus != nullptr, vowels < all, vowels};
        const CPhoneme* ahead = phoneme;
        for (std::uint16_t& id : at.next)
            id = (ahead = NextInWord(word, ahead)) ? ahead->m_id : 0;
        if (endsBehind(at))
            syllable = nullptr;
    }
}

// How strong each vowel is, and whether it is long. Tone languages keep other marks for
// no, the first and the second stress.
void MarkVowels(const ILanguageDependent& language, CWord& word, std::array<std::uint8_t, 3> marks = {0, 1, 2});

// Cuts where the pronunciation tells, or else by the classes of phonemes, as suits English
// and many others: also for Latin words in text of another script.
void CutByClasses(CUtterance& utterance, const ILanguageDependent& language, CWord& word);

// The syllables of a Latin word in text of another script, from the phonemes it was read
// with. Asian languages call it, each with its own marks of stress.
void CutLatinWord(CUtterance& utterance, const ILanguageDependent& language, CWord& word, std::array<std::uint8_t, 3> marks);

}
