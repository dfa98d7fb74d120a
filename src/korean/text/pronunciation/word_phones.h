// Puts the phones of an eojeol's morphemes together, with the pauses that a speaker makes
// inside long ones, and then lets the eojeols change each other.
#pragma once

#include "korean/text/types/elist.h"

namespace qlv::korean {

void InterMorphVar(int speaker, Elist& elist);

// Needs the break levels.
void InterEojeolVar(Elist& elist);

}
