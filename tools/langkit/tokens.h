// Turns a language's own way to cut sentences (tokens.txt, see data/README.md) into an
// automaton for frontend::CLexer.
#pragma once

#include "datakit/automaton.h"

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

namespace qlv::langkit {

// Throws SourceError.
std::vector<datakit::AutomatonState> CompileTokens(std::string_view source);

// NUMBER, T_NUMBER and so on; nothing for other names.
std::optional<std::uint16_t> TokenTypeNamed(std::string_view name);

}
