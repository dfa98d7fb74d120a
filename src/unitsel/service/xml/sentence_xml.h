// What modules speak of a text: a document for each sentence, as the front end writes it.
#pragma once

#include "analyzer/language.h"
#include "frontend/labels/label.h"

#include <cstdint>
#include <functional>

namespace qlv::unitsel {

// Analyses the next sentence and hands over its document, none when the sentence holds
// nothing but signs. `labels` is the front end's own store. Answers 0, kUtteranceDone at the
// end of the text, or the code with which the front end gave up.
std::uint32_t TakeSentence(analyzer::ILanguage& frontEnd, frontend::CLabel& labels, const std::function<void(const char* xml)>& take);

}
