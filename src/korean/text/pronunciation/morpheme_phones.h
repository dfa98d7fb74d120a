// Gives each morpheme of a sentence its phones: from the dictionary, as a number, a foreign
// word or a sign, or by the rules of letter_to_sound.h. How they join comes later.
#pragma once

#include "korean/text/types/elist.h"

namespace qlv::korean {

void PhoneticSymbol(int speaker, char sentenceClass, Elist& elist);

}
