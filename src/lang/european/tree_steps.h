// Steps that ask the trees in the language's data.
#pragma once

#include "frontend/data/decision_tree.h"
#include "frontend/utterance.h"

#include <cstdint>

namespace qlv::european {

constexpr std::uint8_t kContentWord = 17;  // a word that the dictionary doesn't have

// Parts of speech from a dictionary, whatever stands beside the word. The tree holds the
// dictionary. Answers 0, a code of words/tree_models.h or one of the tree.
std::uint32_t TagByDictionary(frontend::CUtterance& utterance, const frontend::CDecisionTree& dictionary);

// Pauses where the trees vote for them, and phrases between them. Answers 0 or a code of
// PredictBreaks; then there are no phrases.
std::uint32_t PhraseByTrees(frontend::CUtterance& utterance, const frontend::CDecisionTree& models);

}
