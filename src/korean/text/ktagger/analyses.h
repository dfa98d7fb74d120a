// Makes analyses of what the engine found. Each morpheme of a chain may have several tags;
// an analysis takes one for each, so that every two neighbours fit. Then the words' analyses
// are joined to those of the whole eojeol.
#pragma once

#include "korean/text/ktagger/koma.h"
#include "korean/text/ktagger/resources.h"

namespace qlv::korean {

// In the loose pass, for an eojeol without an analysis, more neighbours fit and nouns are
// guessed. Both answer false when a list is full or there is no dictionary.

// koma.words become koma.wordAnals.
bool AnalyzeWords(KomaInstance& koma, Connection pass);

// The same for a TG text.
bool AnalyzeHangulSymbol(KomaInstance& koma, std::string_view text, Connection pass);

}
