// All analyses of all eojeols of a sentence.
#pragma once

#include "korean/text/ktagger/koma.h"
#include "korean/text/ktagger/results.h"
#include "korean/text/types/eojeols.h"

#include <span>
#include <string_view>

namespace qlv::korean {

// Tags and joins eojeols beforehand, then gives each one up to 62 candidates; one that
// nothing explains gets its words as they stand, the Hangul ones tagged UNK.
void AnalyzeSentence(KomaInstance& koma, std::string_view sentence, EojList& eojeols, CResultBuffer& results);

// Analyses one eojeol: koma.wordAnals. False when a list was full.
bool AnalyzeWord(KomaInstance& koma, std::span<const KomaPart> parts);

}
