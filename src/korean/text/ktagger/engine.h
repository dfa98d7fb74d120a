// Cuts a Hangul run into morphemes, from its end towards its start.
//
// A head is a stretch still to be analysed, with what its last morpheme may be. The engine
// takes one head, tries to cut it before each syllable, and has the rules judge each cut:
//
//   rule_itself   is the whole head one morpheme? (stem_rules.cpp)
//   rule_initial  does a morpheme begin at this syllable? (stem_rules.cpp, ending_rules.cpp)
//   rule_final    ... or with its last consonant, as the ending ㄴ of 간?
//   rule_inf      ... or have stem and ending merged, as 돕 + 아 in 도와? (irregular_forms.cpp)
//
// A morpheme that fits goes to koma.morphs, what is left of it becomes a new head, and
// where nothing is left an analysis is known.
#pragma once

#include "korean/text/ktagger/koma.h"

namespace qlv::korean {

// Analyses the head that PopHead took. False when a list is full or there is no dictionary;
// what was found until then stays.
bool engine(KomaInstance& koma);

// Cuts szHead at nPos into szFront and szRear.
void split(KomaInstance& koma);

// Looks szRear up: posRear and flagRear. Particles and endings without conditions fit
// everywhere. False without a dictionary.
bool lookup(KomaInstance& koma);

}
