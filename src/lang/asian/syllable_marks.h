// How Turkish, Indonesian and Malay tell where syllables end: among the names of a word's
// phonemes stands a ".", as in "k a0 . l e1 m".
#pragma once

#include "frontend/data/resources.h"
#include "frontend/language_data.h"
#include "frontend/words/syllables.h"

#include <string>
#include <string_view>

namespace qlv::asian {

// Puts the dots where the language's data want them (see syllables.txt in data/README.md),
// unless there are some. Names with one of the letters `vowels` are vowels, with a digit
// behind.
std::string MarkSyllables(const frontend::CLanguageData& data, std::string_view names, std::string_view vowels);

// Gives the word phonemes by their names, with the dots among them. Names that the set
// lacks are left out.
void SetMarkedPhonemes(frontend::CUtterance& utterance, const frontend::CPhonemeSet& set, frontend::CWord& word, std::string_view names);

// Makes its syllables. `mark` notes what the language knows of a vowel. The names of letters have
// no dots, so a spelled word is cut before the consonant of each vowel.
template<class IsVowel, class Mark>
void CutAtMarks(frontend::CUtterance& utterance, frontend::CWord& word, IsVowel isVowel, Mark mark, bool isSpelled = false)
{
    for (frontend::CPhoneme* phoneme = word.m_first_phoneme; phoneme; phoneme = frontend::NextInWord(word, phoneme))
        if (isVowel(phoneme->m_id))
            mark(*phoneme);
    frontend::CutWord(utterance, word, isVowel, [&](const frontend::SyllablePlace& at) {
        return at.phoneme.m_flag != 0 || (isSpelled && at.has_vowel && (isVowel(at.next[0]) || isVowel(at.next[1])));
    });
}

}
