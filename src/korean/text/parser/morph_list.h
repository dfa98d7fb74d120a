// Changes to the sentence's morphemes before they become nodes. Eojeols are numbered from 0
// on without gaps; an empty morpheme stands before the first word, so that each has a
// neighbour to look at.
#pragma once

#include "korean/text/parser/records.h"

#include <string_view>

namespace qlv::korean {

using MorphIt = ParseMorphList::iterator;

// Makes one eojeol of all from that of `first` up to `stop`, which may be the end, unless a
// break was asked for in between.
void MergeEjels(ParseMorphList& morphs, MorphIt first, MorphIt stop);

// The eojeol behind m's becomes part of it.
void JoinNextEojeol(ParseMorphList& morphs, MorphIt m);

// From m on it is another eojeol.
void StartEojeol(ParseMorphList& morphs, MorphIt m);

// Takes `gone` out; what it came from is now part of `kept`. Its text isn't.
void Absorb(ParseMorphList& morphs, MorphIt kept, MorphIt gone);

// Puts 하 and an ending (고, 어 or 는) that the sentence leaves out behind a noun.
void ExtendXSV(ParseMorphList& morphs, MorphIt noun, std::string_view ending);

}
