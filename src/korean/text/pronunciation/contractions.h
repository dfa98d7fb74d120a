// Stems and endings that melted are spoken as they are written: 돕 and 아 sound like 도와.
// Kinds and rules are the marks of inflection.h.
#pragma once

#include "korean/text/pronunciation/junctions.h"

namespace qlv::korean {

// Joins `ending` to `stem`. With rule 0 the phones choose the row; when none fits, the
// ending is left out.
void ApplyInfRule(Pronunciation& stem, const Pronunciation& ending, int kind, int rule);

// Gives the word `phones` codes: too many go, missing ones are like the last.
void FitCodes(Pronunciation& word, std::size_t phones);

}
