// Layouts of labels in this family; see frontend/labels/label_layout.h.
#pragma once

#include "frontend/labels/label_layout.h"

namespace qlv::asian {

extern const frontend::LabelLayout kTurkishLabels;
extern const frontend::LabelLayout kIndonesianLabels;
extern const frontend::LabelLayout kVietnameseLabels;
extern const frontend::LabelLayout kThaiLabels;

}
