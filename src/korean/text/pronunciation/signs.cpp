#include "korean/text/pronunciation/signs.h"

#include "korean/text/ktagger/tags.h"
#include "korean/text/pronunciation/dictionaries.h"

namespace qlv::korean {

std::string ReadSymbol(const ElistMorph& sign) { return GetPsymFromDict(sign.text, pos::SY).value_or(""); }

}
