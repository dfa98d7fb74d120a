// What tests measure of speech at 16 kHz.
#pragma once

#include <cmath>
#include <complex>
#include <cstdint>
#include <numeric>
#include <span>

namespace qlv::synth {

// Needs at least one sample: an empty span divides 0 by 0 and gives NaN.
inline double Rms(std::span<const std::int16_t> samples)
{
    const double power = std::accumulate(samples.begin(), samples.end(), 0.0, [](double sum, double s) { return sum + s * s; });
    return std::sqrt(power / static_cast<double>(samples.size()));
}

// Power between two frequencies at 16 kHz, in dB, from a plain transform.
inline double Band(std::span<const std::int16_t> samples, double from, double to)
{
    constexpr int kLength = 256;
    double power = 0;
    // Blocks don't overlap, and a tail shorter than 256 samples is left out. A bin is 62.5 Hz wide
    // and the upper edge is excluded: 1000 to 2000 Hz takes bins 16 to 31.
    for (std::size_t at = 0; at + kLength <= samples.size(); at += kLength)
        for (int k = static_cast<int>(from * kLength / 16000); k < to * kLength / 16000; ++k)
        {
            std::complex<double> sum;
            for (int i = 0; i < kLength; ++i)
                sum += std::polar(samples[at + i] * (0.5 - 0.5 * std::cos(2 * M_PI * i / kLength)), -2 * M_PI * k * i / kLength);
            power += std::norm(sum) / static_cast<double>(samples.size()) / kLength;
        }
    return 10 * std::log10(power);
}

// The lag at which the samples resemble themselves most.
inline int PitchPeriod(std::span<const std::int16_t> samples)
{
    // Divided by the energy of both stretches, so that neither loudness nor the shorter overlap at
    // long lags counts. Pure silence gives NaN, which no comparison prefers.
    const auto likeness = [&](int lag) {
        double sum = 0, a = 0, b = 0;
        for (std::size_t i = static_cast<std::size_t>(lag); i < samples.size(); ++i)
        {
            sum += double(samples[i]) * samples[i - lag];
            a += double(samples[i]) * samples[i];
            b += double(samples[i - lag]) * samples[i - lag];
        }
        return sum / std::sqrt(a * b);
    };
    // At 16 kHz these lags are 267 down to 80 Hz; 125 Hz is 128 samples. Of equally good lags the
    // shortest stays.
    int best = 60;
    for (int lag = 60; lag <= 200; ++lag)
        if (likeness(lag) > likeness(best))
            best = lag;
    return best;
}

}
