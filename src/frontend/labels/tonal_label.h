// What the labels of languages with tones share.
#pragma once

#include "frontend/labels/label_layout.h"

namespace qlv::frontend {

// A pause before a word hides A3 and D2, and behind a word of one phoneme C3 and F2, too.
bool IsHidden(const CLabelCursor& at, LabelField count);
template<LabelField count>
LabelValue Visible(const CLabelCursor& at) { return IsHidden(at, count) ? LabelValue() : at[count]; }

// Vietnamese voices have it as it is; others change it.
inline constexpr FullLabelRows kTonalLabel = FullLabel({
    {{P1, P2, P4, P5}, Or(Own, "X"), Same},
    {{A1}, Or(ToneBefore, "X")},
    {{A2, B2, C2}, "X"},
    {{A3}, Or(OfSyllable(Visible<A3>), "X")},
    {{B1}, Or(Tone, "X")},
    {{B6, B7, E3, H4}, Own + 1},
    {{B8, B9, B10, B11, E5, E6}, "1"},
    {{B12, B13, B14, B15, E7, E8}, "0"},
    {{B16, D1, F1, G1, G2, I1, I2}, Or(Own, "X")},
    {{C1}, Or(ToneAfter, "X")},
    {{C3}, Or(OfSyllable(Visible<C3>), "X")},
    {{D2}, Or(OfSyllable(Visible<D2>), "X")},
    {{F2}, Or(OfSyllable(Visible<F2>), "X")},
    {.places = {H3}, .before = "^"},
    {{H5}, EndingOrExclamation},
}, "X");

}
