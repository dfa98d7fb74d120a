// Which phones may stand in for others beside a unit when the right ones were never recorded.
#pragma once

#include "korean/synth/selection/inventory.h"

namespace qlv::korean {

// The vowel that a diphthong ends in; any other phone as it is.
char Replace_diphthong_By_monothong(char phone);

// How far a unit between `candidatePrev` and `candidateNext` is from one between `prev` and
// `next`: 0 for the same.
int Unit_Replacement_Rule(const Measures& measures, char prev, char candidatePrev, char centre, char next, char candidateNext);

// For makers of an inventory: phones that colour their neighbour alike become the same one.
// Each is named after the neighbour.
void Allophonic_Rule_For_Voiceless_Onset(char& left, char right);
void Allophonic_Rule_For_Voice_Onset(char& left);
void Allophonic_Rule_For_Voice_Coda(char& right);
void Allophonic_Rule_For_Vowel(char& left, char& right);
void Allophonic_Rule_For_Coda_Lenis(char& left, char& right);
void Merge_Rule_SimilarUnits(char& left, char centre, char& right);

}
