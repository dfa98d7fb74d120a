// Before the analysis: gives each eojeol its text and cuts it into parts. Some have their
// tag already, since the caller forced it, a ready analysis is stored, or they are a name.
#pragma once

#include "korean/text/ktagger/koma.h"
#include "korean/text/types/eojeols.h"

#include <string_view>

namespace qlv::korean {

// A ready analysis may span several eojeols: the first takes in the others.
void PreTagging(KomaInstance& koma, std::string_view sentence, EojList& eojeols);

}
