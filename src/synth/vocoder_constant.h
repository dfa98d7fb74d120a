// The constant tables of the vocoders: one set for each FFT length and rate, made
// when a voice first needs it and kept for the life of the process.
#pragma once

#include "synth/fft.h"

#include <array>
#include <cstdint>
#include <vector>

namespace qlv::synth {

constexpr float kLeastPeriod = 40.0f;  // samples
constexpr float kMostPeriod = 400.0f;
constexpr int kBands = 5;
constexpr int kPulseWeights = 128;     // the lowest bins, where a pulse is weakened
constexpr int kPhaseTables = 32;
constexpr int kNoiseValues = 10240;
constexpr int kSineSteps = 16384;      // of a full turn

// Where noise and random phases go on. Every chunk of speech starts afresh, so
// that it always sounds the same.
struct NoiseCursor
{
    int noise = 0;
    int phase = 0;
};

struct IVocoderConstant_float
{
    // Null for a rate or length that no vocoder has.
    static const IVocoderConstant_float* GetVocoderConstant(int rate, int fftLength);

    float sin(float angle) const { return sine[Index(angle)]; }
    float cos(float angle) const { return cosine[Index(angle)]; }
    float sqrt_ap(float x) const { return rootOfHundredth[static_cast<int>(x * 100)]; }
    float sqrt_pitch(float period) const { return rootOfPeriod[static_cast<int>((period - kLeastPeriod) * 10)]; }
    float exp_ff(float x) const
    {
        const float steps = (x + 3) * 500;
        return exponential[steps <= 0 ? 0 : steps >= 7499 ? 7499 : static_cast<int>(steps)];
    }
    float gaussian_rand(NoiseCursor& cursor) const
    {
        if (cursor.noise >= kNoiseValues)
            cursor.noise = 0;
        return noise[cursor.noise++];
    }
    // Half the turn's worth of random phases: bins 0 to fftLength / 2.
    const float* mmz(NoiseCursor& cursor) const
    {
        if (cursor.phase >= kPhaseTables)
            cursor.phase = 0;
        return &phases[static_cast<std::size_t>(cursor.phase++) * (fftLength / 2 + 1)];
    }
    const float* PulseWeights(int period) const { return &pulses[static_cast<std::size_t>(period) * kPulseWeights]; }

    static int Index(float angle)
    {
        // The added turns make every angle positive before its fraction is cut off.
        constexpr float kScale = 2607.5945f;
        return static_cast<int>(angle * kScale + 16384 * 256) & (kSineSteps - 1);
    }

    int fftLength;
    CRealFft fft;
    std::array<int, kBands + 1> bandEdges;
    std::vector<float> sine, cosine, rootOfHundredth, rootOfPeriod, exponential, noise;
    std::vector<float> lifter;  // bins 0 to N / 2
    std::vector<float> ramp;    // delays a spectrum by one sample, except near its end
    std::vector<float> window;
    std::vector<float> pulses;  // rows by period
    std::vector<float> phases;

    IVocoderConstant_float(int length, std::uint32_t seed);
};

// The same tables as integers: Qn stands for a value times 2^n.
struct IVocoderConstant_fixed
{
    static const IVocoderConstant_fixed* GetVocoderConstant(int rate, int fftLength);

    // The step of an angle in Q18 radians.
    static int GetCodebookIndex_SinCos(std::int64_t angle)
    {
        constexpr std::int64_t kTurn = 1647099;
        std::int64_t rest = angle % kTurn;
        if (rest < 0)
            rest += kTurn;
        return static_cast<int>(rest * 2670176 >> 28);
    }
    std::int32_t exp_ff(std::int64_t x) const
    {
        constexpr std::int64_t kLowest = -786432, kHighest = 3145727;
        if (x < kLowest)
            return 50;
        return x > kHighest ? 166327920 : exponential[static_cast<std::size_t>((x - kLowest) * 500 >> 18)];
    }

    const IVocoderConstant_float* base;
    std::vector<std::int32_t> sine, cosine;          // Q31
    std::vector<std::int32_t> exponential;           // Q10
    std::vector<std::int32_t> noise, ramp, phases, pulses;  // Q18
    std::vector<std::int32_t> window;                // Q31
    static constexpr int kTwiddleBits = 24;
    std::vector<std::int32_t> twiddleSine, twiddleCosine;  // of 2 pi k / N

    explicit IVocoderConstant_fixed(const IVocoderConstant_float& tables);
};

}
