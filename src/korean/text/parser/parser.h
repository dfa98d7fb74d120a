// The dependency parser: who belongs to whom in the sentence. Heads stand further right than
// what belongs to them.
//
//   pre_parsing.h   morphemes into the shape that the grammar knows
//   nodes.h         a node for each eojeol, or two
//   dependency.h    a first tree, by the grammar
//   repairs.h       lists of nouns, bound nouns, reported speech
//   case_frames.h   what a verb can have beside it
//   restore.h       the eojeols of the sentence again
#pragma once

#include "korean/text/parser/records.h"

namespace qlv::korean {

// One record for each eojeol of the sentence, the last of them the root. Some are still in
// two: the first then has the status -1, as all have that are bound to the next one.
ParserResult GetKoreanParsingResult(const TaggedList& morphs);

}
