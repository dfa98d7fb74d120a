// The sentence as the search sees it: an entry for each unit to find.
#pragma once

#include "korean/synth/prosody/phoneme_prosody.h"
#include "korean/synth/selection/inventory.h"

#include <cstdint>
#include <span>
#include <vector>

namespace qlv::korean {

// z-scores in ten-thousandths.
struct TargetUnit
{
    char farLeft = '$', left = '$', phone = 0, right = '$', farRight = '$';
    std::int32_t duration = 0;           // samples
    std::int32_t durationZ = 0, powerZ = 0, f0Z = 0, f0StartZ = 0, f0EndZ = 0;
    std::uint8_t position = 0;           // 0 inside a word, 5 first, 6 last; in a phrase 1 first, 2 last, 7 both
    std::uint8_t besideH = 0;            // 1 an 'H' stands to the left, 2 to the right
    std::uint8_t flag = 0;
    std::uint8_t style = 0;
    std::uint8_t cdbItem = 0;
    std::int32_t textStart = 0, textEnd = 0;
    std::size_t record = 0;              // the PhonemeProsody that it was made from
};

using UnitStream = std::vector<TargetUnit>;

// Sounds that belong to their neighbours, such as a ㅎ between vowels, make no units.
UnitStream BuildUnitStreamFromPro(std::span<const PhonemeProsody> records, const SynConfig& config);

}
