// Turns rules about words into a decision tree for frontend::CDecisionTree (trees.txt,
// see data/README.md).
#pragma once

#include "datakit/language.h"
#include "datakit/source.h"

namespace qlv::datakit {

// Throws SourceError.
Bytes CompileTree(const SourceSection& section);

}
