// Writes rows of numbers as frontend::CPairCode reads them.
#pragma once

#include "datakit/byte_writer.h"

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace qlv::datakit {

struct PairCodes
{
    Bytes table;
    std::vector<std::string> rows;
};

// Throws std::length_error when the rows have more than 254 different numbers.
PairCodes EncodePairs(std::span<const std::vector<std::uint16_t>> rows);

}
