#include "synth/vocoder_constant.h"

#include <algorithm>
#include <bit>
#include <iterator>
#include <numbers>
#include <random>

namespace qlv::synth {
namespace {

using std::numbers::pi;

// Normal values that are the same on every machine.
class CNormal
{
public:
    explicit CNormal(std::uint32_t seed, unsigned skipped = 0) : m_bits(seed) { m_bits.discard(2ULL * skipped); }

    double operator()()
    {
        const double u = (m_bits() + 1.0) / 4294967297.0, v = m_bits() / 4294967296.0;
        return std::sqrt(-2 * std::log(u)) * std::cos(2 * pi * v);
    }

private:
    std::mt19937 m_bits;
};

template<class Function>
std::vector<double> Tabulate(int count, Function function)
{
    std::vector<double> table(static_cast<std::size_t>(count));
    for (int i = 0; i < count; ++i)
        table[static_cast<std::size_t>(i)] = function(i);
    return table;
}

// Of a new process this is what takes longest after its memory, so no table is written twice.
template<class Numbers, class Function>
std::vector<typename Numbers::Factor> TabulateFactors(int count, int places, Function function)
{
    std::vector<typename Numbers::Factor> table;
    table.reserve(static_cast<std::size_t>(count));
    for (int i = 0; i < count; ++i)
        table.push_back(Numbers::MakeFactor(function(i), places));
    return table;
}

// A turn and a quarter, of which only the first quarter is computed.
template<class Numbers>
std::vector<typename Numbers::Factor> MakeSine()
{
    constexpr int kQuarter = kSineSteps / 4;
    const std::vector<double> quarter = Tabulate(kQuarter + 1, [](int i) { return std::sin(2 * pi * i / kSineSteps); });
    return TabulateFactors<Numbers>(5 * kQuarter, kSineBits, [&](int i) {
        const int turn = i / kQuarter, step = i % kQuarter;
        const double value = quarter[turn % 2 == 0 ? step : kQuarter - step];
        return turn % 4 < 2 ? value : -value;
    });
}

// Steep from 2 / N to nothing around a quarter of the length.
double Lifter(int k, int n)
{
    return k == 0 ? 1.0 / n : 2.0 / n / (1 + std::exp((k - 0.249263 * n) / (0.0053096 * n)));
}

double Ramp(int k, int n)
{
    return 2 * pi * k / n * std::tanh(std::max(0.0, ((n / 2 - k) * 1024.0 / n - 0.545) / 73.79));
}

// Flat in the middle half, with edges that fall to a thousandth, all divided by the
// length, which the inverse transform leaves to do. Between the given
// points a cubic runs that never overshoots.
std::vector<double> MakeWindow(int n)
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
    return Tabulate(n, [&](int k) {
        const double at = std::min(k, n - k) / static_cast<double>(n);
        int i = kPoints - 2;
        while (at < x[i])
            --i;
        const double h = x[i + 1] - x[i], t = (at - x[i]) / h;
        const double value = (1 + 2 * t) * (1 - t) * (1 - t) * y[i] + t * (1 - t) * (1 - t) * h * slope[i] +
                             t * t * (3 - 2 * t) * y[i + 1] + t * t * (t - 1) * h * slope[i + 1];
        return 1 / (1 + std::exp(-value)) / n;
    });
}

// A pulse has no power below the fundamental: the weight of a bin at `x` times the
// pitch.
double PulseWeight(double x)
{
    if (x >= 1.5)
        return 1;
    return x == 0.5 ? 0.5 : 1 - std::sin(2 * pi * x) / (2 * pi * x * (1 - 4 * x * x));
}

// Smooth random phases that grow towards high frequencies, where a voice's pulses
// are never alike. Each table goes on where the one before ends.
class CRandomPhases
{
public:
    CRandomPhases(int n, std::uint32_t seed, int table)
        : m_half(n / 2), m_normal(seed, static_cast<unsigned>(table * kKnots)),
          m_spread(Tabulate(m_half + 1, [n](int k) {
              return 1.2 * std::pow(std::clamp((8.0 * k / n - 1) / 2.2, 0.0, 1.0), 1.5);
          })),
          m_hann(Tabulate(n / 48 + 1, [n](int j) { return 0.5 + 0.5 * std::cos(pi * j / (n / 48 + 1)); })),
          m_weights(Smooth(std::vector<double>(m_half + 1, 1.0)))
    {
    }

    std::vector<double> Make()
    {
        std::vector<double> phases = MakeSmooth();
        double mean = 0, square = 0;
        for (const double value : phases)
        {
            mean += value / (m_half + 1);
            square += value * value / (m_half + 1);
        }
        const double deviation = std::sqrt(square - mean * mean);
        for (int k = 0; k <= m_half; ++k)
        {
            // Near the highest frequency all pulses turn to -pi.
            const double u = std::clamp((4.0 * k / m_half - 3.5) / 0.5, 0.0, 1.0);
            phases[k] = m_spread[k] * phases[k] / deviation * (1 - u) - pi * u * u * (3 - 2 * u);
        }
        return phases;
    }

private:
    static constexpr int kKnots = 40;

    std::vector<double> MakeSmooth()
    {
        const std::vector<double> knots = Tabulate(kKnots, [&](int) { return m_normal(); });
        const std::vector<double> rough = Tabulate(m_half + 1, [&](int k) {
            const double at = static_cast<double>(k) * (kKnots - 1) / m_half;
            const int i = std::min(static_cast<int>(at), kKnots - 2);
            return knots[i] + (knots[i + 1] - knots[i]) * (at - i);
        });
        std::vector<double> smooth = Smooth(rough);
        for (int k = 0; k <= m_half; ++k)
            smooth[k] /= m_weights[k];
        return smooth;
    }

    // Sums of neighbours, the nearer the heavier.
    std::vector<double> Smooth(const std::vector<double>& rough) const
    {
        std::vector<double> sums(rough.size());
        const int reach = static_cast<int>(m_hann.size()) - 1;
        for (int j = -reach; j <= reach; ++j)
            for (int k = std::max(0, -j); k <= std::min(m_half, m_half - j); ++k)
                sums[k] += m_hann[std::abs(j)] * rough[k + j];
        return sums;
    }

    int m_half;
    CNormal m_normal;
    std::vector<double> m_spread, m_hann, m_weights;
};

}

template<class Numbers>
VocoderConstant<Numbers>::VocoderConstant(int length, std::uint32_t seed)
    : fftLength(length), windowBits(20 + std::countr_zero(static_cast<unsigned>(length))),
      fft(static_cast<std::size_t>(length)),
      bandEdges{0, length / 16, length / 8, length / 4, 3 * length / 8, length / 2 + 1}, m_seed(seed),
      m_noise(kNoiseValues / kNoiseRow + 1, kNoiseRow), m_pulses(static_cast<std::size_t>(kMostPeriod) + 1, kPulseWeights), m_phases(kPhaseTables, 2 * Bins())
{
    const auto tabulate = [](int count, int places, auto function) { return TabulateFactors<Numbers>(count, places, function); };
    const int half = length / 2;
    for (int k = 0; k <= half; ++k)
        lifter.push_back(static_cast<float>(Lifter(k, length)));
    ramp = tabulate(half + 1, kSpectrumBits, [=](int k) { return Ramp(k, length); });
    window = tabulate(length, windowBits, [values = MakeWindow(length)](int k) { return values[k]; });
    sine = MakeSine<Numbers>();
    rootOfHundredth = tabulate(100, kSpectrumBits, [](int i) { return std::sqrt(i / 100.0); });
    rootOfPeriod = tabulate(3601, kSpectrumBits, [](int i) { return std::sqrt(kLeastPeriod + i / 10.0); });
    exponential = tabulate(7500, kAmplitudeBits, [](int i) { return std::exp(-3 + i / 500.0); });
}

template<class Numbers>
void VocoderConstant<Numbers>::MakeNoise(int row, std::span<Factor> noise)
{
    constexpr double kFirst[] = {1.7471114, 2.0495338, -0.25485781, -1.1918927, -0.13346548};
    constexpr int kGiven = std::size(kFirst);
    const int start = row * kNoiseRow % kNoiseValues;
    CNormal normal(20260101, static_cast<unsigned>(std::max(start - kGiven, 0)));
    for (int i = 0; i < kNoiseRow; ++i)
        noise[static_cast<std::size_t>(i)] = Numbers::MakeFactor(start + i < kGiven ? kFirst[i] : normal(), kSpectrumBits);
}

template<class Numbers>
void VocoderConstant<Numbers>::MakePulseWeights(int period, std::span<Factor> weights) const
{
    for (std::size_t k = 0; k < weights.size(); ++k)
        weights[k] = Numbers::MakeFactor(PulseWeight((static_cast<double>(k) + 1) * period / fftLength), kSpectrumBits);
}

template<class Numbers>
void VocoderConstant<Numbers>::MakePhases(int table, std::span<Factor> phases) const
{
    const std::vector<double> angles = CRandomPhases(fftLength, m_seed, table).Make();
    for (std::size_t k = 0; k < angles.size(); ++k)
    {
        // Both at once take half the time.
        phases[k] = Numbers::MakeFactor(std::cos(angles[k]), kSineBits);
        phases[angles.size() + k] = Numbers::MakeFactor(std::sin(angles[k]), kSineBits);
    }
}

template<class Numbers>
const VocoderConstant<Numbers>* VocoderConstant<Numbers>::GetVocoderConstant(int rate, int fftLength)
{
    if (rate != 16000 && rate != 24000)
        return nullptr;
    if (fftLength == 1024)
    {
        static const VocoderConstant tables(1024, 1024);
        return &tables;
    }
    if (fftLength != 512)
        return nullptr;
    if (rate == 16000)
    {
        static const VocoderConstant tables(512, 16);
        return &tables;
    }
    static const VocoderConstant tables(512, 24);
    return &tables;
}

template struct VocoderConstant<FloatNumbers>;
template struct VocoderConstant<FixedNumbers>;

}
