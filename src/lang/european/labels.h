// Layouts of labels in this family; see frontend/labels/label_table.h.
#pragma once

#include "frontend/labels/label_layout.h"

#include <span>

namespace qlv::european {

extern const frontend::LabelLayout kGermanLabels;
extern const frontend::LabelLayout kCastilianLabels;
extern const frontend::LabelLayout kLatinAmericanLabels;  // Mexican and US Spanish
extern const frontend::LabelLayout kFrenchLabels;         // also in Canada
extern const frontend::LabelLayout kPortugueseLabels;     // in Europe
extern const frontend::LabelLayout kBrazilianLabels;
extern const frontend::LabelLayout kItalianLabels;
extern const frontend::LabelLayout kRussianLabels;

// Czech, Danish, Dutch, Finnish, Greek, Hungarian, Norwegian, Polish, Romanian, Slovak
// and Swedish. Stress must stand on the syllables.
extern const frontend::LabelLayout kRuleLabels;

// Questions that end like statements: "Tea or coffee?" and "When does it leave?"
struct FallingQuestions
{
    std::span<const char* const> alternatives;         // "or" before the sentence's last word, whatever the case
    bool (*is_question_word)(const frontend::CWord&);  // at the beginning of a phrase
    bool (*is_passed)(const frontend::CWord&);         // may stand before it
};

// H5, but "L" for such questions.
frontend::LabelValue EndToneOf(const frontend::CLabelCursor& at, const FallingQuestions& questions);

}
