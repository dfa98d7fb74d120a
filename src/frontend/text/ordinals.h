// Numbers whose stop makes them ordinals, and ends no sentence: "14. května", "am 3. Oktober".
#pragma once

#include "frontend/language_data.h"
#include "frontend/text/letter_walk.h"

#include <cstddef>
#include <string_view>

namespace qlv::frontend {

// Whether the number before a stop is one, by what stands behind; `length` is the stop's place, where the walk is. Languages
// that write nouns with capitals give their data.
bool IsOrdinal(std::string_view sentence, std::size_t length, const CLetterWalk& at, const CLanguageData* capitalNouns);

}
