// The constant tables of the vocoders: one set for each kind of numbers, FFT length
// and rate, made when a voice first needs it and kept for the life of the process.
#pragma once

#include "synth/arithmetic.h"
#include "synth/fft.h"
#include "util/once.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace qlv::synth {

constexpr float kLeastPeriod = 40.0f;  // samples
constexpr float kMostPeriod = 400.0f;
constexpr int kBands = 5;
constexpr int kPulseWeights = 128;     // the lowest bins, where a pulse is weakened
constexpr int kPhaseTables = 32;
constexpr int kNoiseValues = 10240;
constexpr int kNoiseRow = 1024;        // as long as the longest transform
constexpr int kSineSteps = 16384;      // of a full turn

// How integers hold what the tables hold.
constexpr int kSineBits = 30;
constexpr int kAmplitudeBits = 10;
constexpr int kSpectrumBits = 18;      // noise, log amplitudes, phases and levels

// Where noise and random phases go on. Every chunk of speech starts afresh, so
// that it always sounds the same.
struct NoiseCursor
{
    int noise = 0;
    int phase = 0;
};

// Rows that are made when they are first asked for, by any thread. Their memory isn't touched before.
template<class Value>
class CRowsOnDemand
{
public:
    CRowsOnDemand(std::size_t rows, std::size_t length)
        : m_length(length), m_values(std::make_unique_for_overwrite<Value[]>(rows * length)), m_made(std::make_unique<util::COnce[]>(rows)) {}

    template<class Make>
    const Value* Row(std::size_t row, Make make) const
    {
        const std::span<Value> values(&m_values[row * m_length], m_length);
        m_made[row].Do([&] { make(values); });
        return values.data();
    }

private:
    std::size_t m_length;
    std::unique_ptr<Value[]> m_values;
    std::unique_ptr<util::COnce[]> m_made;
};

template<class Numbers>
struct VocoderConstant
{
    using Value = typename Numbers::Value;
    using Factor = typename Numbers::Factor;

    // Null for a rate or length that no vocoder has.
    static const VocoderConstant* GetVocoderConstant(int rate, int fftLength);

    // The next `count` values of noise; at most fftLength.
    const Factor* gaussian_rand(NoiseCursor& cursor, int count) const
    {
        const int first = cursor.noise / kNoiseRow, last = (cursor.noise + std::max(count, 1) - 1) / kNoiseRow;
        const Factor* values = nullptr;
        for (int row = last; row >= first; --row)
            values = m_noise.Row(static_cast<std::size_t>(row), [row](std::span<Factor> noise) { MakeNoise(row, noise); });
        values += cursor.noise % kNoiseRow;
        cursor.noise = (cursor.noise + count) % kNoiseValues;
        return values;
    }

    // The next pulse's random phases, as the cosine and then the sine of each bin.
    const Factor* mmz(NoiseCursor& cursor) const
    {
        const int table = cursor.phase;
        cursor.phase = (cursor.phase + 1) % kPhaseTables;
        return m_phases.Row(static_cast<std::size_t>(table), [&](std::span<Factor> phases) { MakePhases(table, phases); });
    }

    // The step of an angle in radians, in the table of sines.
    static int GetCodebookIndex_SinCos(Value angle);

    Factor exp_ff(Value x) const;
    Factor sqrt_ap(float x) const { return rootOfHundredth[static_cast<int>(x * 100)]; }
    Factor sqrt_pitch(float period) const { return rootOfPeriod[static_cast<int>((period - kLeastPeriod) * 10)]; }
    const Factor* PulseWeights(int period) const
    {
        return m_pulses.Row(static_cast<std::size_t>(period), [&](std::span<Factor> weights) { MakePulseWeights(period, weights); });
    }

    std::size_t Bins() const { return static_cast<std::size_t>(fftLength) / 2 + 1; }

    int fftLength;
    int windowBits;
    CRealFft<Numbers> fft;
    std::array<int, kBands + 1> bandEdges;
    std::vector<float> lifter;   // of cepstral values 0 to N / 2
    std::vector<Factor> ramp;    // delays a spectrum by one sample, except near its end
    std::vector<Factor> window;  // divided by N
    std::vector<Factor> sine;    // of a full turn, and a quarter more for cosines

private:
    VocoderConstant(int length, std::uint32_t seed);
    void MakePulseWeights(int period, std::span<Factor> weights) const;
    void MakePhases(int table, std::span<Factor> phases) const;
    static void MakeNoise(int row, std::span<Factor> noise);

    std::vector<Factor> rootOfHundredth, rootOfPeriod, exponential;
    std::uint32_t m_seed;              // of the random phases
    CRowsOnDemand<Factor> m_noise;     // its start follows its end once more
    CRowsOnDemand<Factor> m_pulses;    // by period
    CRowsOnDemand<Factor> m_phases;
};

using IVocoderConstant_float = VocoderConstant<FloatNumbers>;
using IVocoderConstant_fixed = VocoderConstant<FixedNumbers>;

template<>
inline int IVocoderConstant_float::GetCodebookIndex_SinCos(float angle)
{
    // The added turns make every angle positive before its fraction is cut off.
    constexpr float kStepsPerRadian = 2607.5945f, kTurns = 256;
    return static_cast<int>(angle * kStepsPerRadian + kSineSteps * kTurns) & (kSineSteps - 1);
}

template<>
inline int IVocoderConstant_fixed::GetCodebookIndex_SinCos(std::int64_t angle)
{
    constexpr std::int64_t kTurn = 1647099;
    const std::int64_t rest = angle % kTurn;
    return static_cast<int>((rest < 0 ? rest + kTurn : rest) * 2670176 >> 28);
}

// From e^-3 in steps of 1 / 500; what lies outside the table counts as its end.
template<>
inline float IVocoderConstant_float::exp_ff(float x) const
{
    return exponential[static_cast<std::size_t>(Bounded((x + 3) * 500, 0, 7499))];
}

template<>
inline std::int32_t IVocoderConstant_fixed::exp_ff(std::int64_t x) const
{
    constexpr std::int64_t kLowest = -786432, kHighest = 3145727;
    return exponential[static_cast<std::size_t>((std::clamp(x, kLowest, kHighest) - kLowest) * 500 >> 18)];
}

}
