// Decides what numbers are with a sign between them: 12:30 is a time, 3-2 a score, 02-123-4567 a phone number. One by itself
// is read by counted_numbers.h.
#pragma once

#include "korean/text/types/elist.h"

#include <string>

namespace qlv::korean {

// How numbers joined by ":" and "/" are read.
//   sys_opt_colon  0: silent unless a time; 1: a time where it could be one; 2: a score
//                  unless it has a leading zero
//   sys_opt_slash  0: a pause; 1: month and day; 2: a fraction
extern int sys_opt_colon;
extern int sys_opt_slash;

// Reads a whole expression that begins with `number`, as the morphemes behind it in the
// eojeol tell. False when there is none; then only the classes of signs may have changed.
// `before` and `behind` are the neighbours in the sentence: the morpheme read last, and the
// first one of the next eojeol. Both may be null.
bool ReadNumberPattern(int speaker, ElistMorph& number, char mode, ElistMorph* before, ElistMorph* behind);

// "(" with an area code, ")", exchange, "-" and line
void ReadBracketedCallNumber(int speaker, ElistMorph& opening, ElistMorph& area);

// The time that begins with `hour`: its own phones, those of the minutes and the sign between.
void ReadTimeNumberSimple(int speaker, ElistMorph& hour, std::string_view suffix);

}
