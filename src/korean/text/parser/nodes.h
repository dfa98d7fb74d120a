// Makes the nodes of the tree: one for each eojeol, or two where a noun carries a verb, the
// copula or a nominal ending, since both can have words that belong to them.
#pragma once

#include "korean/text/parser/records.h"

namespace qlv::korean {

ParseWork ConvertMorph2Ejel(const ParseMorphList& morphs);

}
