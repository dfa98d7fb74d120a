// Learns how often words and tags come, from text that our own analyser tags.
#pragma once

#include "koreankit/morphology_source.h"

#include <string_view>

namespace qlv::koreankit {

// Replaces the morphology's weights by probabilities. `text` holds a sentence on each line,
// in UTF-8. Behind a word may stand its tags, as in "그/MMD 집에": then only an analysis with
// these counts. Uses the engine's dictionaries, of which a process has but one set.
void LearnProbabilities(CompiledMorphology& compiled, std::string_view text);

}
