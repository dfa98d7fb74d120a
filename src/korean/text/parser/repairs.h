// Attachments that the grammar gets wrong in typical ways: lists of nouns, bound nouns, and
// who says something in reported speech.
#pragma once

#include "korean/text/parser/tree.h"

namespace qlv::korean {

void AnalyzeParallelNoun(CTree& tree);

}
