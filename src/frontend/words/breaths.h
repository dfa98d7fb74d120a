// Pauses where a text has none for long: the voice must breathe.
#pragma once

#include "frontend/data/decision_tree.h"
#include "frontend/utterance.h"

namespace qlv::frontend {

// Marks short pauses in stretches that are too long for one breath. The tree has points for
// words beside a pause; data/README.md tells more. Without it only what is far too long is cut, between
// its numbers and signs.
void AddBreaths(CUtterance& utterance, const CDecisionTree& tree);

}
