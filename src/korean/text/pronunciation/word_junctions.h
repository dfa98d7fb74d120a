// Sounds change where morphemes of a word meet (밭+이 바치), and where words do that are
// spoken in one go (책 안 채간). The letters of both sides decide.
#pragma once

#include "korean/text/pronunciation/junctions.h"
#include "korean/text/types/elist.h"

namespace qlv::korean {

// Appends `next` to the word whose last morpheme is `prev`.
void ReadKoreanInterMorph(Pronunciation& word, const ElistMorph& prev, const ElistMorph& next);

// Both eojeols have their phones. A "#" keeps the place of a final that `right` begins with now.
void ReadKoreanInterEoj(EojeolNode& left, EojeolNode& right);

}
