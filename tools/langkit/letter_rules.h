// Compiles the rules by which people tell how letters sound, see "rules.txt" in
// data/README.md, into trees that the engine reads words with.
#pragma once

#include "datakit/letter_to_sound.h"
#include "langkit/source.h"

#include <set>
#include <string>
#include <vector>

namespace qlv::langkit {

// `phonemes` are the names that rules may use. Throws SourceError for a mistake.
datakit::LetterTrees CompileLetterRules(const std::vector<SourceSection>& sections, const std::set<std::string>& phonemes);

}
