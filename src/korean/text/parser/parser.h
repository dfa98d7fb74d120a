// The dependency parser: who belongs to whom in the sentence.
#pragma once

#include "korean/text/parser/records.h"

namespace qlv::korean {

// One record for each eojeol of the sentence, the last of them the root.
ParserResult GetKoreanParsingResult(const TaggedList& morphs);

}
