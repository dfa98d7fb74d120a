// Layouts of labels in this family; see frontend/labels/label_table.h.
#pragma once

#include "frontend/labels/label_layout.h"

namespace qlv::eastasian {

extern const frontend::LabelLayout kMandarinLabels;  // shows rhythm groups, if syllables know theirs
extern const frontend::LabelLayout kTaiwanLabels;
extern const frontend::LabelLayout kCantoneseLabels;
extern const frontend::LabelLayout kJapaneseLabels;
extern const frontend::LabelLayout kKoreanLabels;
extern const frontend::LabelLayout kKoreanBorderLabels;  // for statements; questions end with "#q"

}
