// Shares the bits of a frame among its regions. Encoder and decoder do it alike, from what both
// know: the levels and the number of bits.
#pragma once

#include "korean/synth/codec/tables.h"

#include <array>

namespace qlv::g7221 {

using Levels = std::array<int, kRegions>;
using Categories = std::array<std::uint8_t, kRegions>;

constexpr std::size_t kMoves = 15;

struct BitAllocation
{
    Categories finest;
    std::array<std::uint8_t, kMoves> coarser;  // regions to send more coarsely, one after the other

    // The control number of a frame says how many of the moves to make.
    Categories After(std::size_t moves) const;
};

// `left`: bits behind the levels and the control number.
BitAllocation AllocateBits(const Levels& levels, int left);

}
