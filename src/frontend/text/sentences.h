// Cuts a text into sentences and tells questions and exclamations from statements.
#pragma once

#include "frontend/language_dependent.h"

#include <cstdint>

namespace qlv::frontend {

// Takes the next sentence of the utterance's text. The language may cut in its own way,
// or be null. Answers 0, kUtteranceDone or a code.
std::uint32_t BreakSentence(Context& context, ILanguageDependent* language);

}
