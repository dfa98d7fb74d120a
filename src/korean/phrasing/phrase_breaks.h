// Where a sentence is parted into phrases: sets the break level behind each eojeol.
#pragma once

#include "korean/text/types/elist.h"

namespace qlv::korean {

// A Korean sentence, by how its words hang together.
void ProsodicSymbol(Elist& elist);

// A sentence that is read as an English one.
void EnglishPhrase(Elist& elist);

// Parts phrases that are too long to be spoken in one breath, and ends the sentence.
void CheckNumUE(Elist& elist);

// Two nouns that make a compound in which a speaker still hears two words. `c` stands behind
// them and may be null.
bool IsComplexNoun(const ElistMorph& a, const ElistMorph& b, const ElistMorph* c);

}
