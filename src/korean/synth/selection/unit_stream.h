// The sentence as the search sees it: an entry for each unit to find.
#pragma once

#include <cstdint>
#include <vector>

namespace qlv::korean {

// z-scores in ten-thousandths.
struct TargetUnit
{
    char farLeft = '$', left = '$', phone = 0, right = '$', farRight = '$';
    std::int32_t duration = 0;           // samples
    float durationZ = 0, f0Z = 0, powerZ = 0, f0StartZ = 0, f0EndZ = 0;
    std::uint8_t position = 0;           // 0 inside a word, 5 first, 6 last; in a phrase 1 first, 2 last, 7 both
    std::uint8_t besideH = 0;            // 1 an 'H' stands to the left, 2 to the right
    std::uint8_t flag = 0;
    std::int16_t style = 0;
    std::uint8_t cdbItem = 0;
    std::int32_t textStart = 0, textEnd = 0;
    std::uint32_t record = 0;            // the PhonemeProsody that it was made from
};

using UnitStream = std::vector<TargetUnit>;

}
