// Gives the words of a sentence their phonemes: as the word asks for, from the
// language's lexicons, or by its letters.
#pragma once

#include "config/language_id.h"

namespace qlv::frontend {

class CLanguageData;
class CUtterance;
class ILanguageDependent;

// A word that can't be pronounced stays without phonemes; the others don't suffer.
void PronounceWords(CUtterance& utterance, const CLanguageData& data, ILanguageDependent& language, _eTypeLanguage id);

}
