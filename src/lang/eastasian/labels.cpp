#include "lang/eastasian/labels.h"

#include "frontend/labels/tonal_label.h"

namespace qlv::eastasian {

using namespace frontend;

namespace {

// What begins with the syllable: 0 nothing, 1 a word, 2 a phrase, 3 the sentence.
LabelValue BoundaryBefore(const CLabelCursor& at)
{
    return at.Syllable()->m_position != 1 ? 0u : at.Word()->m_position != 1 ? 1u : at.Phrase()->m_position != 1 ? 2u : 3u;
}

constexpr auto kTaiwan = Changed(kTonalLabel, {
    {{P1, P5}, Or(Own, "x"), Same, Or(Own, "X")},
    {{B2}, "0"},
    {{B14, B15}, OfSyllable(BoundaryBefore)},
    {{B16}, Or(Own, "no")},
    {{D1, F1}, Or(Own, "x")},
    {{H1}, B7 + 1},
});

}

const LabelLayout kTaiwanLabels = {.rows = kTaiwan, .is_strict = true};

}
