// Layouts of labels in this family; see frontend/labels/label_table.h.
#pragma once

#include "frontend/labels/label_layout.h"

namespace qlv::asian {

extern const frontend::LabelLayout kTurkishLabels;
extern const frontend::LabelLayout kIndonesianLabels;
extern const frontend::LabelLayout kMalayLabels;
extern const frontend::LabelLayout kHindiLabels;      // the last syllable of a word is named by its only morpheme
extern const frontend::LabelLayout kVietnameseLabels;
extern const frontend::LabelLayout kThaiLabels;

}
