// Foreign words in Korean text, spoken with Korean sounds.
#pragma once

#include "korean/text/types/elist.h"

#include <string>

namespace qlv::korean {

// A word in Latin letters that no dictionary has. Letters and digits are spelled out.
std::string ReadEnglish(const ElistMorph& word);

}
