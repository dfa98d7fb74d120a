// Pauses where a text has none for long: the voice must breathe.
#pragma once

#include "frontend/language_data.h"
#include "frontend/utterance.h"

namespace qlv::european {

// Marks short pauses in long stretches without any, before words of the table
// [breaths 90]. For languages that have no model of their own for pauses.
void AddBreaths(frontend::CUtterance& utterance, const frontend::CLanguageData& data);

}
