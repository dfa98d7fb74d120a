#pragma once

#include "frontend/data/lexicon.h"

#include <string>
#include <string_view>

namespace qlv::eastasian {

// As the mainland writes: simplified characters, 着 where others write 著, 只 for 祇 and the like.
std::string MainlandText(std::string_view text, const frontend::CLexicon& tables);

}
