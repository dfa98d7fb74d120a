#include "synth/fft.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace qlv::synth {

CRealFft::CRealFft(std::size_t size) : m_size(size), m_cos(size), m_sin(size)
{
    for (std::size_t k = 0; k < size; ++k)
    {
        const double angle = 2 * std::numbers::pi * static_cast<double>(k) / static_cast<double>(size);
        m_cos[k] = static_cast<float>(std::cos(angle));
        m_sin[k] = static_cast<float>(std::sin(angle));
    }
}

// Self-sorting: each pass reads one buffer and writes the other, four values at a
// time, and a last pass of two where the size is no power of four.
CRealFft::Complex CRealFft::Transform(Complex x, Complex y) const
{
    std::size_t n = m_size / 2, stride = 1;
    for (; n >= 4; n /= 4, stride *= 4)
    {
        const std::size_t quarter = n / 4, step = m_size / n;
        for (std::size_t p = 0; p < quarter; ++p)
        {
            const float c1 = m_cos[p * step], s1 = m_sin[p * step];
            const float c2 = m_cos[2 * p * step], s2 = m_sin[2 * p * step];
            const float c3 = m_cos[3 * p * step], s3 = m_sin[3 * p * step];
            const float* const ar = x.re + stride * p;
            const float* const ai = x.im + stride * p;
            const std::size_t next = stride * quarter;
            float* const br = y.re + stride * 4 * p;
            float* const bi = y.im + stride * 4 * p;
            for (std::size_t q = 0; q < stride; ++q)
            {
                const float sumAcR = ar[q] + ar[q + 2 * next], sumAcI = ai[q] + ai[q + 2 * next];
                const float difAcR = ar[q] - ar[q + 2 * next], difAcI = ai[q] - ai[q + 2 * next];
                const float sumBdR = ar[q + next] + ar[q + 3 * next], sumBdI = ai[q + next] + ai[q + 3 * next];
                const float difBdR = ar[q + next] - ar[q + 3 * next], difBdI = ai[q + next] - ai[q + 3 * next];
                const float r1 = difAcR + difBdI, i1 = difAcI - difBdR;
                const float r2 = sumAcR - sumBdR, i2 = sumAcI - sumBdI;
                const float r3 = difAcR - difBdI, i3 = difAcI + difBdR;
                br[q] = sumAcR + sumBdR;
                bi[q] = sumAcI + sumBdI;
                br[q + stride] = c1 * r1 + s1 * i1;
                bi[q + stride] = c1 * i1 - s1 * r1;
                br[q + 2 * stride] = c2 * r2 + s2 * i2;
                bi[q + 2 * stride] = c2 * i2 - s2 * r2;
                br[q + 3 * stride] = c3 * r3 + s3 * i3;
                bi[q + 3 * stride] = c3 * i3 - s3 * r3;
            }
        }
        std::swap(x, y);
    }
    if (n == 2)
    {
        for (std::size_t q = 0; q < stride; ++q)
        {
            y.re[q] = x.re[q] + x.re[q + stride];
            y.im[q] = x.im[q] + x.im[q + stride];
            y.re[q + stride] = x.re[q] - x.re[q + stride];
            y.im[q + stride] = x.im[q] - x.im[q + stride];
        }
        std::swap(x, y);
    }
    return x;
}

void CRealFft::Forward(std::span<const float> signal, float* re, float* im, Scratch& scratch) const
{
    // Even samples as real, odd ones as imaginary parts of half as many values.
    const std::size_t half = m_size / 2;
    float* const s = scratch.values.data();
    for (std::size_t i = 0; i < half; ++i)
    {
        s[i] = signal[2 * i];
        s[i + half] = signal[2 * i + 1];
    }
    const Complex z = Transform({s, s + half}, {s + 2 * half, s + 3 * half});
    re[0] = z.re[0] + z.im[0];
    re[half] = z.re[0] - z.im[0];
    im[0] = im[half] = 0;
    for (std::size_t k = 1; k < half; ++k)
    {
        const std::size_t m = half - k;
        const float evenR = 0.5f * (z.re[k] + z.re[m]), evenI = 0.5f * (z.im[k] - z.im[m]);
        const float oddR = 0.5f * (z.im[k] + z.im[m]), oddI = 0.5f * (z.re[m] - z.re[k]);
        re[k] = evenR + m_cos[k] * oddR + m_sin[k] * oddI;
        im[k] = evenI + m_cos[k] * oddI - m_sin[k] * oddR;
    }
}

void CRealFft::Inverse(const float* re, const float* im, std::span<float> signal, Scratch& scratch) const
{
    const std::size_t half = m_size / 2;
    const float scale = 0.5f / static_cast<float>(half);
    float* const s = scratch.values.data();
    float* const zr = s;
    float* const zi = s + half;
    for (std::size_t k = 0; k < half; ++k)
    {
        const std::size_t m = half - k;
        const float evenR = re[k] + re[m], evenI = im[k] - im[m];
        const float difR = re[k] - re[m], difI = im[k] + im[m];
        const float oddR = m_cos[k] * difR - m_sin[k] * difI, oddI = m_cos[k] * difI + m_sin[k] * difR;
        zr[k] = scale * (evenR - oddI);
        zi[k] = scale * (evenI + oddR);
    }
    // With the parts exchanged, the forward transform runs backwards.
    const Complex z = Transform({zi, zr}, {s + 2 * half, s + 3 * half});
    for (std::size_t i = 0; i < half; ++i)
    {
        signal[2 * i] = z.im[i];
        signal[2 * i + 1] = z.re[i];
    }
}

}
