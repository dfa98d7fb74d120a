// A step that asks a tree in the language's data; those that vote stand in
// frontend/words/tree_models.h.
#pragma once

#include "frontend/data/decision_tree.h"
#include "frontend/utterance.h"

#include <cstdint>

namespace qlv::european {

constexpr std::uint8_t kContentWord = 17;  // a word that the dictionary doesn't have

// Parts of speech from a dictionary, whatever stands beside the word. The tree holds the
// dictionary. Answers 0, a code of words/tree_models.h or one of the tree.
std::uint32_t TagByDictionary(frontend::CUtterance& utterance, const frontend::CDecisionTree& dictionary);

}
