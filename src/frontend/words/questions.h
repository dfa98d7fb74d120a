// Questions that end as low as statements: "Where is it?", but not "Is it there?".
#pragma once

#include "frontend/utterance.h"

namespace qlv::frontend {

class CLanguageData;

// The words tell, by the language's questions.txt, see data/README.md. False for anything but a question.
bool IsFallingQuestion(const CUtterance& utterance, const CLanguageData& data);

}
