// How signs are read: most of them not at all, and many differently in different places. "-"
// is a minus sign, a dash in a number, a pause, "from ... to", or nothing.
#pragma once

#include "korean/text/types/elist.h"

#include <string>

namespace qlv::korean {

// Empty for a silent one. `before` was read before it and may be null.
std::string ReadSymbol(const ElistMorph& sign, const ElistMorph* before, const EojeolNode& eojeol, char sentenceClass);

}
