#include "synth/envelope.h"

#include <algorithm>
#include <array>
#include <numbers>
#include <span>

namespace qlv::synth {
namespace {

constexpr int kRowBits = 20;

// The next coefficient's cepstrum on the linear frequency scale, from that of the
// one before.
void Unwarp(std::vector<double>& c, double warping)
{
    const double a = -warping, b = 1 - a * a;
    double before = c[0], last = c[1];
    c[0] = a * before;
    c[1] = a * last + b * before;
    before = last;
    for (std::size_t j = 2; j < c.size(); ++j)
    {
        last = c[j];
        c[j] = before + a * (last - c[j - 1]);
        before = last;
    }
}

// The cepstrum of a voice's equaliser, a curve over the bins that is 0 where it ends.
std::vector<double> CepstrumOf(std::span<const float> curve, std::size_t length, std::size_t width)
{
    const std::size_t half = length / 2;
    std::vector<double> cosine(length), cepstrum(width);
    for (std::size_t i = 0; i < length; ++i)
        cosine[i] = std::cos(2 * std::numbers::pi * static_cast<double>(i) / static_cast<double>(length));
    for (std::size_t n = 0; n < width; ++n)
    {
        for (std::size_t k = 0; k < std::min(curve.size(), half + 1); ++k)
            cepstrum[n] += (k == 0 || k == half ? 0.5 : 1) * Bounded(curve[k], -30, 30) * cosine[k * n % length];
        cepstrum[n] *= (n == 0 ? 1.0 : 2.0) / static_cast<double>(half);
    }
    return cepstrum;
}

// Adds each coefficient times its row of `width` factors.
template<class Numbers>
QLV_FOR_EACH_PROCESSOR void AddRows(const float* cepstrum, std::size_t coefficients, const typename Numbers::Factor* row,
                                    std::size_t width, typename Numbers::Value* __restrict sum)
{
    using Value = typename Numbers::Value;
    const auto value = [&](std::size_t i) { return Numbers::MakeValue(cepstrum[i], kSpectrumBits); };
    std::size_t i = 0;
    for (; i + 4 <= coefficients; i += 4, row += 4 * width)
    {
        const Value c0 = value(i), c1 = value(i + 1), c2 = value(i + 2), c3 = value(i + 3);
        for (std::size_t n = 0; n < width; ++n)
            sum[n] += c0 * row[n] + c1 * row[n + width] + c2 * row[n + 2 * width] + c3 * row[n + 3 * width];
    }
    for (; i < coefficients; ++i, row += width)
        for (std::size_t n = 0; n < width; ++n)
            sum[n] += value(i) * row[n];
}

}

template<class Numbers>
CEnvelope<Numbers>::CEnvelope(const VocoderConstant<Numbers>& constant, float warping, std::size_t coefficients,
                              const _TypeCtrlParam& control)
    : m_constant(constant), m_coefficients(coefficients),
      // The lifter leaves nothing behind these.
      m_width(static_cast<std::size_t>(constant.fftLength) * 21 / 64)
{
    const auto length = static_cast<std::size_t>(constant.fftLength);
    const auto addRow = [&](const std::vector<double>& cepstrum) {
        for (std::size_t n = 0; n < m_width; ++n)
        {
            const double weight = constant.lifter[n] * static_cast<double>(n == 0 ? length : length / 2);
            m_rows.push_back(Numbers::MakeFactor(cepstrum[n] * weight, kRowBits));
        }
    };
    std::vector<double> cepstrum(m_width);
    cepstrum[0] = 1;
    for (std::size_t i = 0; i < coefficients; ++i, Unwarp(cepstrum, warping))
        addRow(cepstrum);

    const std::size_t bins = control.m_has_equaliser ? control.m_equaliser_count : 0;
    const std::span<const float> equaliser = control.m_equaliser;
    addRow(CepstrumOf(equaliser.first(std::min(bins, equaliser.size())), length, m_width));
}

template<class Numbers>
void CEnvelope<Numbers>::Compute(const float* cepstrum, Value* logAmplitude, Value* phase) const
{
    std::array<Value, kLongestFft> smooth;
    std::fill_n(smooth.begin() + static_cast<std::ptrdiff_t>(m_width), static_cast<std::size_t>(m_constant.fftLength) - m_width, Value{});
    const Factor* const equaliser = &m_rows[m_coefficients * m_width];
    for (std::size_t n = 0; n < m_width; ++n)
        smooth[n] = Numbers::MakeValue(1, kSpectrumBits) * equaliser[n];
    AddRows<Numbers>(cepstrum, m_coefficients, m_rows.data(), m_width, smooth.data());
    for (std::size_t n = 0; n < m_width; ++n)
        smooth[n] = Numbers::Drop(kRowBits, smooth[n]);
    m_constant.fft.Forward(smooth.data(), logAmplitude, phase);
}

template class CEnvelope<FloatNumbers>;
template class CEnvelope<FixedNumbers>;

}
