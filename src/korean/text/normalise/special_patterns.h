// Finds what the morphological analysis would mangle: formulas, car and phone numbers, mail
// and web addresses, file names and the like. Marks their tokens with a reading mode and
// sets the blanks between them.
#pragma once

#include "korean/text/types/engine_record.h"

#include <string_view>

namespace qlv::korean {

// Also tells sentences that are to be spoken as English ones: sentence class F.
void ProcSpecialPattern(TTSThread& engine, TokenList& sentence);

// pdf, JPG
bool IsFileExtension(std::string_view word);

}
