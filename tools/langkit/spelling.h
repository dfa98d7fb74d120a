// Turns changes of spelling, made before a sentence is cut into tokens (spelling.txt, see
// data/README.md), into an automaton for frontend::CDFA::Rewrite.
#pragma once

#include "datakit/automaton.h"

#include <string_view>
#include <vector>

namespace qlv::datakit {

// Throws SourceError.
std::vector<AutomatonState> CompileSpelling(std::string_view source);

}
