// Numbers with their units, and times of several words (지난주 월요일 오후 3시에), become one
// eojeol each.
#pragma once

#include "korean/text/parser/morph_list.h"

namespace qlv::korean {

// From a number on. Answers the last number of those that make one: 스물 다섯.
MorphIt MergeNNPhrase(ParseMorphList& morphs, MorphIt first);

// Joins a number with its units: 3 개 월.
void MergeNBUXSN(ParseMorphList& morphs, MorphIt number);

// Joins the phrase that begins at `first`, if one does. Answers behind what the search for
// phrases goes on; the end when the sentence is used up.
MorphIt MergeTimePhrase(ParseMorphList& morphs, MorphIt first);

}
