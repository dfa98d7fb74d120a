// The chosen units of a sentence, ready to be joined.
#pragma once

#include <cstdint>
#include <vector>

namespace qlv::korean {

struct ConcatUnit
{
    char phone = 0;
    std::int32_t length = 0;             // of the speech, in samples
    std::int32_t unitLength = 0;         // as recorded
    float speedRatio = 1, pitchRatio = 1;
    float gain = 1;
    std::int32_t unit = -1;              // in the inventory; -1 a pause
    std::uint8_t flag = 0;
    std::int32_t textStart = 0, textEnd = 0;
};

using ConcatUnitList = std::vector<ConcatUnit>;

}
