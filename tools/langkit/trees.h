// Turns rules about words into a decision tree for frontend::CDecisionTree (trees.txt,
// see data/README.md).
#pragma once

#include "datakit/language.h"
#include "langkit/source.h"

namespace qlv::langkit {

// `tags` are the parts of speech that rules may name. Throws SourceError.
datakit::Bytes CompileTree(const SourceSection& section, const std::map<std::string, std::uint8_t>& tags = {});

}
