// How signs are read: most of them not at all.
#pragma once

#include "korean/text/types/elist.h"

#include <string>

namespace qlv::korean {

// Empty for a silent one.
std::string ReadSymbol(const ElistMorph& sign);

}
