// Cuts an eojeol into words of one kind each: Hangul runs, numbers, foreign words, units
// and signs. Only the Hangul runs are analysed any further.
#pragma once

#include "korean/text/ktagger/koma.h"

namespace qlv::korean {

// Adds the words of a TG text to koma.words. False for an empty text.
bool SplitHangulSymbol(KomaInstance& koma, std::string_view text);

// Whether a unit may follow: the last word is a number, or 여 ("and some") behind one.
bool CheckPrevNN(const KomaInstance& koma);

// A letter that stands by itself.
bool isKOR_One(std::uint8_t lead, std::uint8_t second);

}
