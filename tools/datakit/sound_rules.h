// Writes the tables that tell how Korean letters sound beside others: what
// eastasian::CG2PRules loads.
#pragma once

#include "datakit/byte_writer.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace qlv::datakit {

struct SoundRule
{
    std::u16string letters;
    std::string tags;        // as many
    std::u16string spoken;
    std::uint16_t weight;
};

// By the names of the tables. Of rules for the same letters the first that fits counts.
// Throws std::length_error for more than 255 of them, or longer ones.
Bytes WriteSoundRules(const std::map<std::string, std::vector<SoundRule>>& tables);

}
