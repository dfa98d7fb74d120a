// Makes the tree describe the words of the sentence again: verbs that were put in go, and
// nouns that were parted from their suffixes come back to them.
#pragma once

#include "korean/text/parser/records.h"

namespace qlv::korean {

void RestoreSent(ParseWork& work);
void MergeEojeol(ParseWork& work);

// The nodes that are left.
ParserResult PrintPNode(ParseWork& work);

}
