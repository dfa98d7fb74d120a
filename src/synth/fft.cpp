#include "synth/fft.h"

#include <numbers>

namespace qlv::synth {

template<class Numbers>
struct CRealFft<Numbers>::Complex
{
    Value re, im;

    Complex operator+(Complex other) const { return {re + other.re, im + other.im}; }
    Complex operator-(Complex other) const { return {re - other.re, im - other.im}; }
    Complex TimesI() const { return {-im, re}; }
};

template<class Numbers>
struct CRealFft<Numbers>::Buffer
{
    Value re[kLongestFft / 2];
    Value im[kLongestFft / 2];

    Complex At(std::size_t i) const { return {re[i], im[i]}; }
    void Set(std::size_t i, Complex value)
    {
        re[i] = value.re;
        im[i] = value.im;
    }
};

template<class Numbers>
CRealFft<Numbers>::CRealFft(std::size_t size) : m_half(size / 2), m_cos(size), m_sin(size)
{
    for (std::size_t k = 0; k < size; ++k)
    {
        const double angle = 2 * std::numbers::pi * static_cast<double>(k) / static_cast<double>(size);
        m_cos[k] = Numbers::MakeFactor(std::cos(angle), kTwiddleBits);
        m_sin[k] = Numbers::MakeFactor(std::sin(angle), kTwiddleBits);
    }
    for (std::size_t row = 1; row <= 3; ++row)
        for (std::size_t p = 0; p < m_half / 4; ++p)
        {
            m_firstCos.push_back(m_cos[2 * row * p]);
            m_firstSin.push_back(m_sin[2 * row * p]);
        }
}

// Turns clockwise.
template<class Numbers>
typename CRealFft<Numbers>::Complex CRealFft<Numbers>::Turn(Complex value, Factor cosine, Factor sine)
{
    return {Numbers::Drop(kTwiddleBits, value.re * cosine + value.im * sine),
            Numbers::Drop(kTwiddleBits, value.im * cosine - value.re * sine)};
}

// The passes sort by themselves: each reads one buffer and writes another, four
// values at a time. `kStep` lets the first one read every second value.
template<class Numbers>
template<std::size_t kStep>
void CRealFft<Numbers>::FirstPass(const Value* __restrict re, const Value* __restrict im, Buffer& to) const
{
    const std::size_t quarter = m_half / 4;
    const Factor* const __restrict c = m_firstCos.data();
    const Factor* const __restrict s = m_firstSin.data();
    Value* const __restrict toRe = to.re;
    Value* const __restrict toIm = to.im;
    for (std::size_t p = 0; p < quarter; ++p)
    {
        const Complex x0{re[kStep * p], im[kStep * p]}, x1{re[kStep * (p + quarter)], im[kStep * (p + quarter)]},
            x2{re[kStep * (p + 2 * quarter)], im[kStep * (p + 2 * quarter)]},
            x3{re[kStep * (p + 3 * quarter)], im[kStep * (p + 3 * quarter)]};
        const Complex sum02 = x0 + x2, dif02 = x0 - x2, sum13 = x1 + x3, dif13 = (x1 - x3).TimesI();
        const Complex y0 = sum02 + sum13, y1 = Turn(dif02 - dif13, c[p], s[p]),
                      y2 = Turn(sum02 - sum13, c[quarter + p], s[quarter + p]),
                      y3 = Turn(dif02 + dif13, c[2 * quarter + p], s[2 * quarter + p]);
        toRe[4 * p] = y0.re;
        toRe[4 * p + 1] = y1.re;
        toRe[4 * p + 2] = y2.re;
        toRe[4 * p + 3] = y3.re;
        toIm[4 * p] = y0.im;
        toIm[4 * p + 1] = y1.im;
        toIm[4 * p + 2] = y2.im;
        toIm[4 * p + 3] = y3.im;
    }
}

template<class Numbers>
template<std::size_t kStride>
void CRealFft<Numbers>::Pass(const Buffer& from, Buffer& to) const
{
    const std::size_t quarter = m_half / kStride / 4, next = kStride * quarter;
    for (std::size_t p = 0; p < quarter; ++p)
    {
        const std::size_t turn = 2 * kStride * p;
        const Factor c1 = m_cos[turn], s1 = m_sin[turn], c2 = m_cos[2 * turn], s2 = m_sin[2 * turn],
                     c3 = m_cos[3 * turn], s3 = m_sin[3 * turn];
        const Value* const __restrict xRe = from.re + kStride * p;
        const Value* const __restrict xIm = from.im + kStride * p;
        Value* const __restrict yRe = to.re + 4 * kStride * p;
        Value* const __restrict yIm = to.im + 4 * kStride * p;
        for (std::size_t q = 0; q < kStride; ++q)
        {
            const Complex x0{xRe[q], xIm[q]}, x1{xRe[q + next], xIm[q + next]}, x2{xRe[q + 2 * next], xIm[q + 2 * next]},
                x3{xRe[q + 3 * next], xIm[q + 3 * next]};
            const Complex sum02 = x0 + x2, dif02 = x0 - x2, sum13 = x1 + x3, dif13 = (x1 - x3).TimesI();
            const Complex y0 = sum02 + sum13, y1 = Turn(dif02 - dif13, c1, s1), y2 = Turn(sum02 - sum13, c2, s2),
                          y3 = Turn(dif02 + dif13, c3, s3);
            yRe[q] = y0.re;
            yIm[q] = y0.im;
            yRe[q + kStride] = y1.re;
            yIm[q + kStride] = y1.im;
            yRe[q + 2 * kStride] = y2.re;
            yIm[q + 2 * kStride] = y2.im;
            yRe[q + 3 * kStride] = y3.re;
            yIm[q + 3 * kStride] = y3.im;
        }
    }
}

// The passes after the first. Answers the buffer that holds the result.
template<class Numbers>
typename CRealFft<Numbers>::Buffer& CRealFft<Numbers>::Finish(Buffer& values, Buffer& other) const
{
    Pass<4>(values, other);
    Pass<16>(other, values);
    Pass<64>(values, other);
    if (m_half == 256)
        return other;
    for (std::size_t q = 0; q < 256; ++q)
    {
        const Complex x0 = other.At(q), x1 = other.At(q + 256);
        values.Set(q, x0 + x1);
        values.Set(q + 256, x0 - x1);
    }
    return values;
}

template<class Numbers>
void CRealFft<Numbers>::Forward(const Value* signal, Value* re, Value* im) const
{
    // Even samples as real, odd ones as imaginary parts of half as many values.
    Buffer a, b;
    FirstPass<2>(signal, signal + 1, a);
    const Buffer& z = Finish(a, b);
    re[0] = z.re[0] + z.im[0];
    re[m_half] = z.re[0] - z.im[0];
    im[0] = im[m_half] = 0;
    // Bins as far from both ends share their work.
    for (std::size_t k = 1; k <= m_half / 2; ++k)
    {
        const std::size_t m = m_half - k;
        const Complex even{z.re[k] + z.re[m], z.im[k] - z.im[m]}, odd{z.im[k] + z.im[m], z.re[m] - z.re[k]};
        const Complex turned = Turn(odd, m_cos[k], m_sin[k]);
        re[m] = Numbers::Half(even.re - turned.re);
        im[m] = Numbers::Half(turned.im - even.im);
        re[k] = Numbers::Half(even.re + turned.re);
        im[k] = Numbers::Half(even.im + turned.im);
    }
}

// Undoes what Forward does after its passes, so that one transform of half the length
// yields even samples as real and odd ones as imaginary parts.
template<class Numbers>
void CRealFft<Numbers>::Pack(const Value* re, const Value* im, Buffer& to) const
{
    to.re[0] = re[0] + re[m_half];
    to.im[0] = re[0] - re[m_half];
    for (std::size_t k = 1; k <= m_half / 2; ++k)
    {
        const std::size_t m = m_half - k;
        const Complex even{re[k] + re[m], im[k] - im[m]}, odd{re[k] - re[m], im[k] + im[m]};
        const Complex turned = Turn({odd.im, odd.re}, m_cos[k], m_sin[k]);
        to.re[m] = even.re + turned.re;
        to.im[m] = turned.im - even.im;
        to.re[k] = even.re - turned.re;
        to.im[k] = even.im + turned.im;
    }
}

template<class Numbers>
void CRealFft<Numbers>::Inverse(const Value* re, const Value* im, Value* signal) const
{
    Buffer a, b;
    Pack(re, im, b);
    // With the parts exchanged, the forward transform runs backwards.
    FirstPass<1>(b.im, b.re, a);
    const Buffer& z = Finish(a, b);
    for (std::size_t i = 0; i < m_half; ++i)
    {
        signal[2 * i] = z.im[i];
        signal[2 * i + 1] = z.re[i];
    }
}

template class CRealFft<FloatNumbers>;
template class CRealFft<FixedNumbers>;

}
