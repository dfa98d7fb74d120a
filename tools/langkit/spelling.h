// Turns changes of spelling, made before a sentence is cut into tokens (spelling.txt, see
// data/README.md), into an automaton for frontend::CDFA::Rewrite.
#pragma once

#include "datakit/automaton.h"

#include <string_view>
#include <vector>

namespace qlv::langkit {

// Throws SourceError.
std::vector<datakit::AutomatonState> CompileSpelling(std::string_view source);

}
