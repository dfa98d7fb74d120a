// Tells titles, items of lists and wrapped paragraphs apart, so that texts with hard line
// breaks are cut where a reader would pause.
#pragma once

#include "korean/text/codes/ks_text.h"
#include "korean/text/types/text_data.h"

namespace qlv::korean {

// Counts a character into the line at hand. A line feed, or the text's end, closes it.
void LFcheck(TextData& data, KsChar character, KsChar previous);

// Closes the line in its middle.
void CloseLine(TextData& data);

// Gives each line its category and sentence class. `continuesLine`: the first one began
// before this pre-sentence; `endedByMark`: the last one ends with a sentence.
void ClassifyLine(TextData& data, bool continuesLine, bool endedByMark);

}
