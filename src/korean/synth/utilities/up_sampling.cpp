#include "korean/synth/utilities/up_sampling.h"

#include <algorithm>

namespace qlv::korean {

namespace {

// In 1/32768
constexpr std::array<std::int64_t, 9> sB = {15771, -5052, -51989, 4125, 74294, 4125, -51989, -5052, 15771};
constexpr std::array<std::int64_t, 9> sA = {32768, -39750, -48132, 40127, 59041, -23196, -32718, 4322, 7592};

constexpr int kStep = 320, kInterval = 441;  // 8000 to 11025

// Calls `write` with two neighbours and how far between them, in 1/441, the next sample lies.
template<class Write>
void VisitPlaces(std::span<const std::int16_t> samples, Write write)
{
    if (samples.empty())
        return;
    write(samples[0], samples[0], 0);
    write(samples[0], samples[samples.size() > 1], kStep);
    if (samples.size() < 3)
        return;
    int phase = 2 * kStep - kInterval;
    for (std::size_t j = 1; j + 1 < samples.size(); ++j)
    {
        for (; phase < kInterval; phase += kStep)
            write(samples[j], samples[j + 1], phase);
        phase -= kInterval;
    }
    if (phase == 0)
        write(samples.back(), samples.back(), 0);
}

}

std::int16_t CBandFilter::sBPF(std::int16_t sample)
{
    m_inputs[0] = sample;
    std::int64_t sum = 1 << 14;
    for (std::size_t k = 0; k < sB.size(); ++k)
        sum += sB[k] * m_inputs[k] - (k > 0 ? sA[k] * m_outputs[k] : 0);
    m_outputs[0] = sum >> 15;
    std::shift_right(m_inputs.begin(), m_inputs.end(), 1);
    std::shift_right(m_outputs.begin(), m_outputs.end(), 1);
    return static_cast<std::int16_t>(std::clamp<std::int64_t>((sum >> 15) + (sum >> 16), -32768, 32767));
}

std::vector<std::int16_t> NewUpSampling8KTo11K(std::span<const std::int16_t> samples, CBandFilter& filter)
{
    std::vector<std::int16_t> output;
    VisitPlaces(samples, [&](int from, int to, int phase) {
        const auto sample = static_cast<std::int16_t>(from + (to - from) * phase / kInterval);
        output.push_back(output.empty() ? sample : filter.sBPF(sample));
    });
    return output;
}

std::vector<std::int16_t> UpSampling8KTo11K(std::span<const std::int16_t> samples)
{
    std::vector<std::int16_t> output;
    int before = samples.empty() ? 0 : samples[0];
    VisitPlaces(samples, [&](int from, int to, int phase) {
        const int sample = static_cast<std::int16_t>(from + (to - from) / kInterval * phase);
        output.push_back(static_cast<std::int16_t>((before + sample) >> 1));
        before = sample;
    });
    return output;
}

}
