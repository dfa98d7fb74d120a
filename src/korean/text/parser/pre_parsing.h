// Brings the sentence's morphemes into the shape that the grammar knows.
//
//   auxiliaries.h    먹어 보다, 할 수 있다: one predicate
//   time_phrases.h   스물 다섯, 지난주 월요일: one eojeol
//   corrections.h    compound particles, missing verbs, wrong tags
#pragma once

#include "korean/text/parser/records.h"

namespace qlv::korean {

ParseMorphList DoPreParsing(const TaggedList& tagged);

}
