// Layouts of labels in this family; see frontend/labels/label_layout.h.
#pragma once

#include "frontend/labels/label_layout.h"

namespace qlv::eastasian {

extern const frontend::LabelLayout kTaiwanLabels;

}
