#include "synth/envelope.h"

#include <algorithm>
#include <cmath>

namespace qlv::synth {
namespace {

constexpr int kColumnBits = 24;

// Takes a cepstrum from the warped to the linear frequency scale. `warped` holds
// the coefficients, the result has `size`.
std::vector<double> Unwarp(const std::vector<double>& warped, double a, std::size_t size)
{
    const double b = 1 - a * a;
    std::vector<double> c(size), d(size);
    for (std::size_t i = warped.size(); i-- > 0;)
    {
        d = c;
        c[0] = warped[i] + a * d[0];
        c[1] = a * d[1] + b * d[0];
        for (std::size_t j = 2; j < size; ++j)
            c[j] = d[j - 1] + a * (d[j] - c[j - 1]);
    }
    return c;
}

}

std::shared_ptr<const CEnvelope> CEnvelope::Get(std::shared_ptr<const CEnvelope> kept,
                                                const IVocoderConstant_float& constant, float warping,
                                                int coefficients, const _TypeCtrlParam& control)
{
    const std::size_t equaliser = control.m_has_equaliser ? control.m_equaliser_count : 0;
    if (kept && kept->m_constant == &constant && kept->m_warping == warping && kept->m_coefficients == coefficients &&
        std::ranges::equal(kept->m_equaliser, std::span(control.m_equaliser).first(equaliser)))
        return kept;
    return std::shared_ptr<const CEnvelope>(new CEnvelope(constant, warping, coefficients, control));
}

CEnvelope::CEnvelope(const IVocoderConstant_float& constant, float warping, int coefficients, const _TypeCtrlParam& control)
    : m_constant(&constant), m_warping(warping), m_coefficients(coefficients), m_bins(constant.fftLength / 2 + 1)
{
    for (int i = 0; i < coefficients; ++i)
    {
        std::vector<double> unit(i + 1);
        unit[i] = 1;
        AddColumn(constant, Unwarp(unit, -warping, m_bins));
    }

    // The equaliser is a curve over the bins; its cepstrum joins the others.
    std::vector<double> cepstrum(m_bins);
    if (control.m_has_equaliser)
    {
        m_equaliser.assign(control.m_equaliser.begin(), control.m_equaliser.begin() + control.m_equaliser_count);
        const std::size_t used = std::min(m_equaliser.size(), m_bins), last = m_bins - 1;
        for (std::size_t n = 0; n < m_bins; ++n)
            for (std::size_t k = 0; k < used; ++k)
            {
                const double weight = (k == 0 || k == last ? 1.0 : 2.0) * (n == 0 || n == last ? 0.5 : 1.0);
                cepstrum[n] += weight * m_equaliser[k] *
                               std::cos(M_PI * static_cast<double>(k * n) / static_cast<double>(last)) / static_cast<double>(last);
            }
    }
    AddColumn(constant, cepstrum);

    m_columnsFixed.reserve(m_columns.size());
    for (const float value : m_columns)
        m_columnsFixed.push_back(static_cast<std::int32_t>(std::lround(std::clamp(value, -127.0f, 127.0f) * (1 << kColumnBits))));
}

// The smoothed cepstrum's transform: cosines give the log amplitude, sines the
// phase of the response that has no energy before its start.
void CEnvelope::AddColumn(const IVocoderConstant_float& constant, const std::vector<double>& cepstrum)
{
    const std::size_t length = constant.fftLength, at = m_columns.size();
    m_columns.resize(at + 2 * m_bins);
    std::vector<double> amplitude(m_bins), phase(m_bins);
    std::vector<double> cosine(length), sine(length);
    for (std::size_t i = 0; i < length; ++i)
    {
        cosine[i] = std::cos(2 * M_PI * static_cast<double>(i) / static_cast<double>(length));
        sine[i] = std::sin(2 * M_PI * static_cast<double>(i) / static_cast<double>(length));
    }
    for (std::size_t n = 0; n + 1 < m_bins; ++n)
    {
        const double value = cepstrum[n] * constant.lifter[n] * static_cast<double>(length) * (n == 0 ? 1 : 0.5);
        if (std::abs(value) < 1e-12)
            continue;
        for (std::size_t k = 0; k < m_bins; ++k)
        {
            amplitude[k] += value * cosine[n * k & (length - 1)];
            phase[k] -= value * sine[n * k & (length - 1)];
        }
    }
    std::ranges::copy(amplitude, m_columns.begin() + static_cast<std::ptrdiff_t>(at));
    std::ranges::copy(phase, m_columns.begin() + static_cast<std::ptrdiff_t>(at + m_bins));
}

void CEnvelope::Compute(const float* cepstrum, float* logAmplitude, float* phase) const
{
    const float* column = &m_columns[m_coefficients * 2 * m_bins];
    std::copy_n(column, m_bins, logAmplitude);
    std::copy_n(column + m_bins, m_bins, phase);
    column = m_columns.data();
    for (int i = 0; i < m_coefficients; ++i, column += 2 * m_bins)
    {
        const float c = cepstrum[i];
        for (std::size_t k = 0; k < m_bins; ++k)
        {
            logAmplitude[k] += c * column[k];
            phase[k] += c * column[m_bins + k];
        }
    }
}

void CEnvelope::Compute(const std::int32_t* cepstrum, std::int64_t* logAmplitude, std::int64_t* phase) const
{
    constexpr int kInput = 28, kOutput = 18;
    const std::int32_t* column = &m_columnsFixed[m_coefficients * 2 * m_bins];
    for (std::size_t k = 0; k < m_bins; ++k)
    {
        logAmplitude[k] = std::int64_t{column[k]} << kInput;
        phase[k] = std::int64_t{column[m_bins + k]} << kInput;
    }
    column = m_columnsFixed.data();
    for (int i = 0; i < m_coefficients; ++i, column += 2 * m_bins)
    {
        const std::int64_t c = cepstrum[i];
        for (std::size_t k = 0; k < m_bins; ++k)
        {
            logAmplitude[k] += c * column[k];
            phase[k] += c * column[m_bins + k];
        }
    }
    for (std::size_t k = 0; k < m_bins; ++k)
    {
        logAmplitude[k] >>= kInput + kColumnBits - kOutput;
        phase[k] >>= kInput + kColumnBits - kOutput;
    }
}

}
