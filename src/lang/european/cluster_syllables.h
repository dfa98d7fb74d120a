// Syllables of Spanish and German: what stands between two vowels is shared out by the
// kinds of the consonants.
#pragma once

#include "frontend/language_dependent.h"

#include <span>

namespace qlv::european {

// Consonants, by their names, that go another way than their kind.
struct ClusterExceptions
{
    std::span<const char* const> closing = {};        // end the syllable, even alone between vowels
    std::span<const char* const> never_in_onset = {}; // begin no syllable together with another one
};

// For all words of the sentence, which have their phonemes.
void CutClusters(frontend::CUtterance& utterance, const frontend::CLanguageData& data, const frontend::CLanguageDependent& language,
                 const ClusterExceptions& exceptions = {});

}
