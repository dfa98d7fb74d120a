// Names that no list has, told by their characters: 曾昭抡, 埃尔南德斯.
#pragma once

#include "mandarin/lexicon/lexicon.h"

#include <cstddef>
#include <cstdint>
#include <string_view>

namespace qlv::mandarin {

// How usual such a name would be, as a word of the lexicon; without a part of speech if it is none.
UsedWord FindName(std::string_view word);

// The character's syllable in a name; 0 if it sounds there as elsewhere.
std::uint16_t SyllableInName(std::string_view name, std::size_t at);

}
