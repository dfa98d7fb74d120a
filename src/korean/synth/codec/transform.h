// The cosine transform between the samples and the spectrum of a frame, in whole numbers so that
// every machine gives the same samples. Both directions work alike with figures of their own.
#pragma once

#include "korean/synth/codec/tables.h"

#include <algorithm>
#include <array>
#include <cstdint>

namespace qlv::g7221 {

using FrameValues = std::array<std::int32_t, kFrameSamples>;

inline std::int32_t Clip16(std::int32_t value) { return std::clamp(value, -32768, 32767); }

struct TransformFigures
{
    TransformFigures(double coreScale, double turnScale, int turnShift);

    std::array<std::array<std::int32_t, 10>, 10> core;

    // Cosine and sine for joining two halves, for blocks of 20, 40, 80, 160 and 320 values.
    std::array<std::array<std::array<std::int32_t, 2>, kFrameSamples / 2>, 5> turns;
    int turnShift;
};

// First stage, one pass: each block of `size` values gets the sums of its pairs in front and
// their differences, in reverse, behind.
template <typename Sum, typename Difference>
void SplitPass(FrameValues& values, std::size_t size, Sum sum, Difference difference)
{
    FrameValues out;
    for (std::size_t start = 0; start < kFrameSamples; start += size)
        for (std::size_t j = 0; j < size / 2; ++j)
        {
            const std::int32_t a = values[start + 2 * j], b = values[start + 2 * j + 1];
            out[start + j] = sum(a, b, j);
            out[start + size - 1 - j] = difference(a, b, j);
        }
    values = out;
}

// The other stages.
void TransformBlocks(FrameValues& values, const TransformFigures& figures);

}
