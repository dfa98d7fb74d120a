// Adds words to the dictionaries of the Korean analyser.
#pragma once

#include "datakit/korean/morphology.h"

#include <string_view>

namespace qlv::koreankit {

// A morpheme may be added several times, with other tags or features. `weight` tells how
// often it counts before any text is seen.
void AddMorpheme(datakit::Morphology& morphology, std::u32string_view text, korean::PosSet tags, korean::Features features,
                 double weight);

// A stem without 다. `irregular` is the letter or syllable that makes its forms irregular
// (ㅂ ㅅ ㄷ ㅎ 르 러 여 우), or empty.
void AddStem(datakit::Morphology& morphology, std::u32string_view stem, korean::tag::Id tag, std::u32string_view irregular,
             double weight);

}
