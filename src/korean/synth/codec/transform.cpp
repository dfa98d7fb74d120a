/*
 * Carries out the later stages of a fast cosine transform on values that SplitPass has already
 * sorted into blocks of ten. TransformBlocks multiplies each block by a cosine table, then joins
 * neighbouring blocks in five rounds, from 20 values up to the whole 320. TransformFigures
 * computes the factors in floating point and rounds them beforehand, so the work on a frame is in
 * whole numbers only.
 */
#include "korean/synth/codec/transform.h"

#include <cmath>
#include <limits>
#include <numbers>

namespace qlv::g7221 {

namespace {

std::int32_t Rounded(double value) { return static_cast<std::int32_t>(std::floor(value + 0.5)); }

std::int64_t Clip32(std::int64_t value)
{
    return std::clamp<std::int64_t>(value, std::numeric_limits<std::int32_t>::min(), std::numeric_limits<std::int32_t>::max());
}

void TransformTen(std::int32_t* x, const TransformFigures& figures)
{
    // Sums of less than this can't leave 32 bits, whatever the figures.
    constexpr std::int32_t kQuiet = 3600;
    std::int32_t largest = 0;
    for (int i = 0; i < 10; ++i)
        largest = std::max(largest, std::abs(x[i]));

    std::array<std::int32_t, 10> out;
    // The quick way gives the same result as the other one, since nothing can clip: with the
    // decoder's figures, ten products of at most 2 * 3599 * 29491 stay below 2^31.
    if (largest < kQuiet)
    {
        out.fill(1 << 15);
        for (int i = 0; i < 10; ++i)
            for (int k = 0; k < 10; ++k)
                out[k] += 2 * x[i] * figures.core[i][k];
        for (std::int32_t& value : out)
            value >>= 16;
    }
    else
        for (int k = 0; k < 10; ++k)
        {
            // The sum is clipped after each term, so the order of the terms matters: clipping only
            // at the end could give another result.
            std::int64_t sum = 0;
            for (int i = 0; i < 10; ++i)
                sum = Clip32(sum + std::int64_t{2} * x[i] * figures.core[i][k]);
            out[k] = static_cast<std::int32_t>(Clip32(sum + (1 << 15)) >> 16);
        }
    std::ranges::copy(out, x);
}

}

TransformFigures::TransformFigures(double coreScale, double turnScale, int shift)
    : turns{}, turnShift(shift)
{
    using std::numbers::pi;
    for (int i = 0; i < 10; ++i)
        for (int k = 0; k < 10; ++k)
            core[i][k] = Rounded(coreScale * std::cos(pi * (i + 0.5) * (k + 0.5) / 10));
    std::size_t size = 20;
    for (auto& turn : turns)
    {
        // Only the first size / 2 entries of a turn are filled, 10 for blocks of 20; the rest stay
        // 0 and aren't read.
        for (std::size_t j = 0; j < size / 2; ++j)
        {
            const double angle = pi * (static_cast<double>(j) + 0.5) / (2.0 * static_cast<double>(size));
            turn[j] = {Rounded(turnScale * std::cos(angle)), Rounded(turnScale * std::sin(angle))};
        }
        size *= 2;
    }
}

void TransformBlocks(FrameValues& values, const TransformFigures& figures)
{
    for (std::size_t start = 0; start < kFrameSamples; start += 10)
        TransformTen(&values[start], figures);

    const int shift = figures.turnShift;
    // Values come in within 16 bits, from the shift in TransformTen or the clip here. That keeps
    // the sum of two products inside 32 bits for a scale such as 18427.
    const auto round = [shift](std::int32_t value) { return Clip16((value + (1 << (shift - 1))) >> shift); };
    std::size_t size = 20;
    for (const auto& turn : figures.turns)
    {
        FrameValues out;
        for (std::size_t start = 0; start < kFrameSamples; start += size)
        {
            const std::int32_t* const p = &values[start];
            const std::int32_t* const q = p + size / 2;
            std::int32_t* const front = &out[start];
            std::int32_t* const back = front + size - 1;
            // Signs differ between even and odd j, so two are done at a time. Each p[j] and q[j]
            // give one value counted from the front and one from the back.
            for (std::size_t j = 0; j < size / 2; j += 2)
            {
                const auto [c, s] = turn[j];
                front[j] = round(c * p[j] + s * q[j]);
                *(back - j) = round(c * q[j] - s * p[j]);
                const auto [c1, s1] = turn[j + 1];
                front[j + 1] = round(c1 * p[j + 1] - s1 * q[j + 1]);
                *(back - j - 1) = round(-c1 * q[j + 1] - s1 * p[j + 1]);
            }
        }
        values = out;
        size *= 2;
    }
}

}
