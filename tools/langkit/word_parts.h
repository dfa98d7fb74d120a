// Finds the parts that many words begin or end with, so that unknown words can be made of them, see
// frontend/words/known_parts.h.
#pragma once

#include "frontend/words/known_parts.h"

#include <map>
#include <string>

namespace qlv::langkit {

using SpokenWords = std::map<std::string, frontend::CKnownParts::Names>;  // in small letters

// The parts as "pensions-", with how they sound there, and as "-fond".
SpokenWords CommonParts(const SpokenWords& words, const frontend::CKnownParts& rules);

}
