// Compiles where syllables end (syllables.txt, see data/README.md), for languages that ask
// their data.
#pragma once

#include "datakit/letter_to_sound.h"
#include "langkit/source.h"

#include <set>
#include <string>
#include <vector>

namespace qlv::langkit {

// The trees read phonemes as others read letters, and say "1" behind the last one of a
// syllable. Names that end with a digit are vowels, called "V0", "V1" and so on there. Throws
// SourceError.
datakit::LetterTrees CompileSyllables(const std::vector<SourceSection>& sections, const std::set<std::string>& phonemes);

}
