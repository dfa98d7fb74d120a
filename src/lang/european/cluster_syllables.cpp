/*
 * Cuts words into syllables by asking behind each phoneme whether the syllable ends there. The
 * answer depends on the kinds of up to three phonemes that follow, with one rule behind vowels and
 * another behind consonants.
 */
#include "lang/european/cluster_syllables.h"

#include "frontend/language_data.h"
#include "frontend/words/syllables.h"
#include "lang/european/word_lists.h"

namespace qlv::european {

using namespace frontend;

void CutClusters(CUtterance& utterance, const CLanguageData& data, const CLanguageDependent& language, const ClusterExceptions& exceptions)
{
    const auto isVowel = [&](std::uint16_t id) { return language.bVowel(id); };
    const auto endsBehindVowel = [&](const std::array<std::uint16_t, 3>& next) {
        if (isVowel(next[0]))
            return true;
        // A single consonant goes to the next vowel, a.ta, unless it is a closing one: at.a.
        if (isVowel(next[1]))
            return !IsNamedOneOf(data, next[0], exceptions.closing);
        // The second consonant will begin the next syllable, so the first stays here: in "anta"
        // the cut comes behind n.
        if (language.bFricative(next[1]) || language.bNasal(next[1]) || language.bPlosive(next[1]))
            return false;
        if (language.bFricative(next[0]))
            return isVowel(next[2]) && !IsNamedOneOf(data, next[0], exceptions.never_in_onset);
        return language.bPlosive(next[0]) || (!language.bGlide(next[0]) && language.bGlide(next[1]));
    };
    // A fricative before a plosive still joins this syllable: "ansta" gives ans.ta.
    const auto endsBehindConsonant = [&](std::uint16_t at, const std::array<std::uint16_t, 3>& next) {
        if (language.bFricative(next[0]))
            return !language.bFricative(next[1]) && !language.bPlosive(next[1]);
        return !(language.bGlide(at) && language.bNasal(next[0]) && language.bPlosive(next[1]));
    };

    for (CWord* word = utterance.m_words.m_first; word; word = word->m_next)
    {
        MarkVowels(language, *word);
        CutWord(utterance, *word, isVowel, [&](const SyllablePlace& at) {
            // Consonants before the first vowel and behind the last one thus make no syllable of
            // their own.
            if (!at.has_vowel || at.vowels_left == 0)
                return false;
            return isVowel(at.phoneme.m_id) ? endsBehindVowel(at.next) : endsBehindConsonant(at.phoneme.m_id, at.next);
        });
    }
}

}
