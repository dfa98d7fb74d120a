// Phones of the concatenative engine as labels for a statistical voice. Both engines read Korean
// text by rules of their own, so that the labels must come from the phones, not from the text.
#pragma once

#include "koreanvoice/spoken_sentence.h"

#include <string>
#include <vector>

namespace qlv::koreanvoice {

// A phrase between two pauses: units [first, end) of the sentence. A label for each, and for the
// silence before and behind them.
std::vector<std::string> MakeLabels(const PlannedSentence& sentence, std::size_t first, std::size_t end);

}
