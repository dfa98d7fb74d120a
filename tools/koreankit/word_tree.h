// Whole words with their parts of speech, for a tree that the language ko_KR asks before the one of
// single syllables.
#pragma once

#include "datakit/korean/morphology.h"
#include "datakit/language.h"

namespace qlv::koreankit {

datakit::Bytes CompileWordTree(const datakit::Morphology& morphology);

}
