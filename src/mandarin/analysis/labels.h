// Writes what the analysis found out as labels, one for each phone.
#pragma once

#include "mandarin/analysis/sentence.h"

#include <cstddef>
#include <string>

namespace qlv::mandarin {

// The label of a phone. Voices with a known vocoder have one phone for the "r" behind a
// vowel, without a tone.
std::string WriteLabel(const CHINESE_InfoLab& table, std::size_t record, bool hasStraightVocoder);

}
