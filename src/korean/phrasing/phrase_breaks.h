// Where a sentence is parted into phrases: sets the break level behind each eojeol.
//
//   first_choice.cpp    by how the words hang together
//   adjustments.cpp     signs, numbers, words that lean on others; pauses too close to each other
//   word_breaks.cpp     words with breaks of their own
//   pause_rules.h       the voice's own rules
//   balancing.cpp       phrases that are still too long
#pragma once

#include "korean/text/types/elist.h"

namespace qlv::korean {

// A Korean sentence, by how its words hang together. `sentenceClass` as in the engine record.
// Also counts syllables, and turns the parser's status into the distance to the head.
void ProsodicSymbol(Elist& elist, char sentenceClass);

// A sentence that is read as an English one.
void EnglishPhrase(Elist& elist);

// Parts phrases that are too long to be spoken in one breath, and ends the sentence.
void CheckNumUE(Elist& elist);

// Takes away accentual breaks behind particles that belong to the next word.
void DeleteAP(Elist& elist);

// Two nouns that make a compound in which a speaker still hears two words. `c` stands behind
// them and may be null.
bool IsComplexNoun(const ElistMorph& a, const ElistMorph& b, const ElistMorph* c);

}
