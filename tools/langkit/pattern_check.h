// Tries the patterns of a language on texts that they would write themselves.
#pragma once

#include "frontend/text/patterns.h"

#include <span>

namespace qlv::langkit {

// A pattern of [tokens] that moves a sign, as "USD 50" to "50 USD", must not find another one in what it wrote: of
// "USD 50 USD 40" it would make "50 40 USD USD". Throws SourceError for the first that does, with such a text. `lines` has the
// line of each pattern. What another line keeps away, or can't be tried without words, passes.
void CheckMoves(const frontend::PatternTables& tables, std::span<const int> lines);

}
