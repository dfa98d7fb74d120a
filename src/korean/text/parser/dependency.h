// The first tree: each node looks for its head among the next one and those above it, by the
// rules of the grammar.
#pragma once

#include "korean/text/parser/case_frames.h"
#include "korean/text/parser/records.h"

namespace qlv::korean {

// Answers the sentence's predicates, the last one first.
PrediStack AnalyzeDepStruct(ParseWork& work);

}
