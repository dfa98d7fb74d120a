// Turns the rules by which a language reads numbers (numbers.txt, see data/README.md)
// into an automaton for frontend::CDFA.
#pragma once

#include "datakit/automaton.h"
#include "langkit/source.h"

#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <vector>

namespace qlv::langkit {

struct NumberReader
{
    std::vector<datakit::AutomatonState> states;
    std::map<std::string, std::uint16_t> rules;  // the state in which each rule begins
};

// Throws SourceError.
NumberReader CompileNumbers(std::span<const SourceSection> source);

}
