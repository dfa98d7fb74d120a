#include "synth/vocoder_constant.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

namespace qlv::synth {
namespace {

using std::numbers::pi;

// Normal values that are the same on every machine.
class CNormal
{
public:
    explicit CNormal(std::uint32_t seed) : m_bits(seed) {}

    double operator()()
    {
        const double u = (m_bits() + 1.0) / 4294967297.0, v = m_bits() / 4294967296.0;
        return std::sqrt(-2 * std::log(u)) * std::cos(2 * pi * v);
    }

private:
    std::mt19937 m_bits;
};

// Steep from 2 / N to nothing around a quarter of the length.
std::vector<float> MakeLifter(int n)
{
    std::vector<float> lifter(n / 2 + 1);
    for (int k = 1; k <= n / 2; ++k)
        lifter[k] = static_cast<float>(2.0 / n / (1 + std::exp((k - 0.249263 * n) / (0.0053096 * n))));
    lifter[0] = 1.0f / static_cast<float>(n);
    return lifter;
}

std::vector<float> MakeRamp(int n)
{
    std::vector<float> ramp(n / 2 + 1);
    for (int k = 0; k < n / 2; ++k)
        ramp[k] = static_cast<float>(2 * pi * k / n * std::tanh(std::max(0.0, ((n / 2 - k) * 1024.0 / n - 0.545) / 73.79)));
    return ramp;
}

// Flat in the middle half, with edges that fall to a thousandth. Between the given
// points a cubic runs that never overshoots.
std::vector<float> MakeWindow(int n)
{
    const auto logit = [](double w) { return std::log(w / (1 - w)); };
    constexpr int kPoints = 6;
    const double x[kPoints] = {0, 1 / 16.0, 1 / 8.0, 1 / 4.0, 3 / 8.0, 1 / 2.0};
    const double y[kPoints] = {logit(0.001007), logit(0.0025), logit(0.030), logit(0.99056), 12.7, 14.0};
    double secant[kPoints - 1], slope[kPoints];
    for (int i = 0; i + 1 < kPoints; ++i)
        secant[i] = (y[i + 1] - y[i]) / (x[i + 1] - x[i]);
    slope[0] = secant[0];
    slope[kPoints - 1] = secant[kPoints - 2];
    for (int i = 1; i + 1 < kPoints; ++i)
    {
        const double before = x[i] - x[i - 1], after = x[i + 1] - x[i];
        const double w1 = 2 * after + before, w2 = after + 2 * before;
        slope[i] = (w1 + w2) / (w1 / secant[i - 1] + w2 / secant[i]);
    }
    std::vector<float> window(n);
    for (int k = 0; k <= n / 2; ++k)
    {
        const double at = static_cast<double>(k) / n;
        const int i = static_cast<int>(std::min<std::ptrdiff_t>(std::upper_bound(x, x + kPoints, at) - x - 1, kPoints - 2));
        const double h = x[i + 1] - x[i], t = (at - x[i]) / h;
        const double value = (1 + 2 * t) * (1 - t) * (1 - t) * y[i] + t * (1 - t) * (1 - t) * h * slope[i] +
                             t * t * (3 - 2 * t) * y[i + 1] + t * t * (t - 1) * h * slope[i + 1];
        window[k] = window[(n - k) % n] = static_cast<float>(1 / (1 + std::exp(-value)));
    }
    return window;
}

// A pulse has no power below the fundamental.
std::vector<float> MakePulses(int n)
{
    const auto weight = [](double x) {
        if (x >= 1.5)
            return 1.0;
        return x == 0.5 ? 0.5 : 1 - std::sin(2 * pi * x) / (2 * pi * x * (1 - 4 * x * x));
    };
    constexpr int kFirst = 20, kLast = static_cast<int>(kMostPeriod);
    std::vector<float> pulses((kLast + 1) * kPulseWeights);
    for (int period = kFirst; period <= kLast; ++period)
        for (int k = 0; k < kPulseWeights; ++k)
            pulses[period * kPulseWeights + k] = static_cast<float>(weight((k + 1.0) * period / n));
    return pulses;
}

std::vector<float> MakeNoise()
{
    CNormal normal(20260101);
    std::vector<float> noise = {1.7471114f, 2.0495338f, -0.25485781f, -1.1918927f, -0.13346548f};
    while (noise.size() < kNoiseValues)
        noise.push_back(static_cast<float>(normal()));
    return noise;
}

// Smooth random phases that grow towards high frequencies, where a voice's pulses
// are never alike.
std::vector<float> MakePhases(int n, std::uint32_t seed)
{
    constexpr int kKnots = 40;
    const int half = n / 2, reach = n / 48;  // of the smoothing, to either side
    CNormal normal(seed);
    std::vector<float> phases;
    for (int table = 0; table < kPhaseTables; ++table)
    {
        std::array<double, kKnots> knots;
        std::ranges::generate(knots, normal);
        std::vector<double> rough(half + 1), smooth(half + 1);
        for (int k = 0; k <= half; ++k)
        {
            const double at = static_cast<double>(k) * (kKnots - 1) / half;
            const int i = std::min(static_cast<int>(at), kKnots - 2);
            rough[k] = knots[i] + (knots[i + 1] - knots[i]) * (at - i);
        }
        double mean = 0, square = 0;
        for (int k = 0; k <= half; ++k)
        {
            double sum = 0, weights = 0;
            for (int j = std::max(-reach, -k); j <= std::min(reach, half - k); ++j)
            {
                const double w = 0.5 + 0.5 * std::cos(pi * j / (reach + 1));
                sum += w * rough[k + j];
                weights += w;
            }
            smooth[k] = sum / weights;
            mean += smooth[k] / (half + 1);
            square += smooth[k] * smooth[k] / (half + 1);
        }
        const double deviation = std::sqrt(square - mean * mean);
        for (int k = 0; k <= half; ++k)
        {
            const double f = 8.0 * k / n;
            const double spread = 1.2 * std::pow(std::clamp((f - 1) / 2.2, 0.0, 1.0), 1.5);
            const double u = std::clamp((f - 3.5) / 0.5, 0.0, 1.0);
            phases.push_back(static_cast<float>(spread * smooth[k] / deviation * (1 - u) - pi * u * u * (3 - 2 * u)));
        }
    }
    return phases;
}

template<class Function>
std::vector<float> Tabulate(int count, Function function)
{
    std::vector<float> table(count);
    for (int i = 0; i < count; ++i)
        table[i] = static_cast<float>(function(i));
    return table;
}

std::vector<std::int32_t> ToFixed(const std::vector<float>& values, int bits)
{
    std::vector<std::int32_t> fixed;
    fixed.reserve(values.size());
    for (const float value : values)
        fixed.push_back(static_cast<std::int32_t>(std::clamp(std::ldexp(static_cast<double>(value), bits), -2147483648.0, 2147483647.0)));
    return fixed;
}

}

IVocoderConstant_float::IVocoderConstant_float(int length, std::uint32_t seed)
    : fftLength(length), fft(length),
      bandEdges{0, length / 16, length / 8, length / 4, 3 * length / 8, length / 2 + 1},
      sine(Tabulate(kSineSteps, [](int i) { return std::sin(2 * pi * i / kSineSteps); })),
      cosine(Tabulate(kSineSteps, [](int i) { return std::cos(2 * pi * i / kSineSteps); })),
      rootOfHundredth(Tabulate(101, [](int i) { return std::sqrt(i / 100.0); })),
      rootOfPeriod(Tabulate(3602, [](int i) { return std::sqrt(kLeastPeriod + i / 10.0); })),
      exponential(Tabulate(7500, [](int i) { return std::exp(-3 + i / 500.0); })),
      noise(MakeNoise()), lifter(MakeLifter(length)), ramp(MakeRamp(length)), window(MakeWindow(length)),
      pulses(MakePulses(length)), phases(MakePhases(length, seed))
{
}

const IVocoderConstant_float* IVocoderConstant_float::GetVocoderConstant(int rate, int fftLength)
{
    if (rate != 16000 && rate != 24000)
        return nullptr;
    if (fftLength == 1024)
    {
        static const IVocoderConstant_float tables(1024, 1024);
        return &tables;
    }
    if (fftLength != 512)
        return nullptr;
    if (rate == 16000)
    {
        static const IVocoderConstant_float tables(512, 16);
        return &tables;
    }
    static const IVocoderConstant_float tables(512, 24);
    return &tables;
}

IVocoderConstant_fixed::IVocoderConstant_fixed(const IVocoderConstant_float& tables)
    : base(&tables), sine(ToFixed(tables.sine, 31)), cosine(ToFixed(tables.cosine, 31)),
      exponential(ToFixed(tables.exponential, 10)), noise(ToFixed(tables.noise, 18)), ramp(ToFixed(tables.ramp, 18)),
      phases(ToFixed(tables.phases, 18)), pulses(ToFixed(tables.pulses, 18)), window(ToFixed(tables.window, 31))
{
    const int n = tables.fftLength;
    twiddleSine = ToFixed(Tabulate(n, [&](int i) { return std::sin(2 * pi * i / n); }), kTwiddleBits);
    twiddleCosine = ToFixed(Tabulate(n, [&](int i) { return std::cos(2 * pi * i / n); }), kTwiddleBits);
}

const IVocoderConstant_fixed* IVocoderConstant_fixed::GetVocoderConstant(int rate, int fftLength)
{
    const IVocoderConstant_float* const base = IVocoderConstant_float::GetVocoderConstant(rate, fftLength);
    if (!base)
        return nullptr;
    if (fftLength == 1024)
    {
        static const IVocoderConstant_fixed tables(*base);
        return &tables;
    }
    if (rate == 16000)
    {
        static const IVocoderConstant_fixed tables(*base);
        return &tables;
    }
    static const IVocoderConstant_fixed tables(*base);
    return &tables;
}

}
