// Full-context labels for voices that describe no layout of their own.
#include "frontend/labels/label_layout.h"
#include "frontend/steps.h"

namespace qlv::frontend {
namespace {

constexpr auto kRows = FullLabel({
    {{A1, A2, A3, C1, C2, C3}, Or(Own, "0")},
    {{B4}, AtMost(Own, 20)},
    {{B5, E2, E4, H1, H2, J1, J2}, AtMost(Own, 19)},
    {{B6, B7, B8, B9, E3}, AtMost(Own + 1, 20)},
    {{B10, B11, E5, E6, H4}, Own + 1},
    {{B16}, Or(Own, "novowel"), VowelOfPause},
    {{D1}, Or(PartBefore, "0")},
    {{E1}, Part},
    {{F1}, Or(PartAfter, "0")},
    {{D2, F2, G1, G2, I1, I2}, Or(AtMost(Own, 19), "0")},
    {{H5}, Ending},
});

}

std::uint32_t CGenericSteps::GenerateLabel()
{
    return WriteLabels(m_context, {kRows});
}

}
