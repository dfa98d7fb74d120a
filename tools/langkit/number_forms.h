// Turns what tells in which form numbers are read (forms.txt, see data/README.md) into the tables
// of frontend::CNumberForms.
#pragma once

#include "datakit/lexicon.h"
#include "langkit/patterns.h"
#include "langkit/source.h"

#include <span>
#include <vector>

namespace qlv::langkit {

// Throws SourceError.
std::vector<datakit::LexiconTable> CompileNumberForms(std::span<const SourceSection> source, const PatternNames& names);

}
