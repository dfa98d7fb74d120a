/*
 * Raises speech from 8000 to 11025 samples a second by linear interpolation. FillPlaces finds the
 * two input samples around each output sample and asks a lambda for the value between them.
 * NewUpSampling8KTo11K sends that value through the filter sBPF, while UpSampling8KTo11K averages
 * it with the one before. Room for count * 441 / 320 + 2 samples is enough for the output.
 */
#include <qlv/korean_tools.h>

#include <algorithm>
#include <array>
#include <span>
#include <utility>

namespace {

// In 1/32768
constexpr std::array<std::int64_t, 9> sB = {15771, -5052, -51989, 4125, 74294, 4125, -51989, -5052, 15771};
// The first is 1 in this scale and belongs to the output being computed, so the sum in sBPF leaves
// it out.
constexpr std::array<std::int64_t, 9> sA = {32768, -39750, -48132, 40127, 59041, -23196, -32718, 4322, 7592};

constexpr int kStep = 320, kInterval = 441;  // 8000 to 11025

// Fills `output` with what `make` answers for two neighbours and how far between them, in 1/441,
// a sample lies. Answers how many there are.
template<class Make>
std::int32_t FillPlaces(std::span<const std::int16_t> samples, std::int16_t* output, Make make)
{
    std::int32_t count = 0;
    const auto write = [&](int from, int to, int phase) { output[count++] = make(from, to, phase); };
    if (samples.empty())
        return 0;
    write(samples[0], samples[0], 0);
    // The index is 0 or 1, so a lone sample is its own neighbour.
    write(samples[0], samples[samples.size() > 1], kStep);
    if (samples.size() < 3)
        return count;
    // The third place is 2 * 320 = 640, which is 199 past sample 1.
    int phase = 2 * kStep - kInterval;
    for (std::size_t j = 1; j + 1 < samples.size(); ++j)
    {
        for (; phase < kInterval; phase += kStep)
            write(samples[j], samples[j + 1], phase);
        phase -= kInterval;
    }
    // The last sample has no right neighbour, so it is written only when a place falls exactly on
    // it. With 321 samples, place 441 does: 441 * 320 / 441 = 320.
    if (phase == 0)
        write(samples.back(), samples.back(), 0);
    return count;
}

std::span<const std::int16_t> Samples(const std::int16_t* samples, std::int32_t count)
{
    return {samples, static_cast<std::size_t>(std::max(count, 0))};
}

}

// Both arrays need 9 slots: 0 for this call, 1 to 8 for the calls before, newest first.
std::int16_t sBPF(std::int16_t sample, std::int64_t* inputs, std::int64_t* outputs)
{
    inputs[0] = sample;
    // Half of 32768, so that the shift by 15 rounds.
    std::int64_t sum = 1 << 14;
    for (std::size_t k = 0; k < sB.size(); ++k)
        sum += sB[k] * inputs[k] - (k > 0 ? sA[k] * outputs[k] : 0);
    outputs[0] = sum >> 15;
    std::shift_right(inputs, inputs + sB.size(), 1);
    std::shift_right(outputs, outputs + sA.size(), 1);
    // Half as loud again: 1000 becomes 1500, and 22000 is cut to 32767. The history keeps the
    // value without this gain.
    return static_cast<std::int16_t>(std::clamp<std::int64_t>((sum >> 15) + (sum >> 16), -32768, 32767));
}

std::int32_t NewUpSampling8KTo11K(const std::int16_t* samples, std::int32_t count, std::int16_t* output)
{
    // Outlives the call, so a sound starts on the history that the one before it left.
    static std::array<std::int64_t, sB.size()> sXX, sYY;

    bool isFirst = true;
    return FillPlaces(Samples(samples, count), output, [&](int from, int to, int phase) {
        const auto sample = static_cast<std::int16_t>(from + (to - from) * phase / kInterval);
        // The first sample goes out unfiltered and doesn't enter the history.
        return std::exchange(isFirst, false) ? sample : sBPF(sample, sXX.data(), sYY.data());
    });
}

std::int32_t UpSampling8KTo11K(const std::int16_t* samples, std::int32_t count, std::int16_t* output)
{
    int before = count > 0 ? samples[0] : 0;
    return FillPlaces(Samples(samples, count), output, [&](int from, int to, int phase) {
        // Divides first, so the slope is a whole number: a difference of 882 gives 2 * 320 = 640
        // at phase 320, and one below 441 gives 0.
        const int sample = static_cast<std::int16_t>(from + (to - from) / kInterval * phase);
        return static_cast<std::int16_t>((std::exchange(before, sample) + sample) >> 1);
    });
}
