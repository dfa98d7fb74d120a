#include "synth/fft.h"

#include <array>
#include <numbers>

namespace qlv::synth {
namespace {

// Leaves room in 64 bits for the loudest spectrum.
constexpr int kTwiddleBits = 20;

template<class Numbers>
class CTransform
{
public:
    using Value = typename Numbers::Value;
    using Factor = typename Numbers::Factor;

    explicit CTransform(const typename CRealFft<Numbers>::Turns& turns)
        : m_half(turns.half), m_cos(turns.cosine.data()), m_sin(turns.sine.data()), m_firstCos(turns.firstCosine.data()),
          m_firstSin(turns.firstSine.data())
    {
    }

    QLV_FOR_EACH_PROCESSOR void Forward(const Value* signal, Value* re, Value* im) const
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

    QLV_FOR_EACH_PROCESSOR void Inverse(const Value* re, const Value* im, Value* signal) const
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

private:
    struct Complex
    {
        Value re, im;

        Complex operator+(Complex other) const { return {re + other.re, im + other.im}; }
        Complex operator-(Complex other) const { return {re - other.re, im - other.im}; }
        Complex TimesI() const { return {-im, re}; }
    };

    struct Buffer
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

    // Turns clockwise.
    static Complex Turn(Complex value, Factor cosine, Factor sine)
    {
        return {Numbers::Drop(kTwiddleBits, value.re * cosine + value.im * sine),
                Numbers::Drop(kTwiddleBits, value.im * cosine - value.re * sine)};
    }

    // The passes sort by themselves: each reads one buffer and writes another, four
    // values at a time. `kStep` lets the first one read every second value.
    template<std::size_t kStep>
    void FirstPass(const Value* __restrict re, const Value* __restrict im, Buffer& to) const
    {
        const std::size_t quarter = m_half / 4;
        const Factor* const __restrict c = m_firstCos;
        const Factor* const __restrict s = m_firstSin;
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

    template<std::size_t kStride>
    void Pass(const Buffer& from, Buffer& to) const
    {
        const std::size_t quarter = m_half / kStride / 4, next = kStride * quarter;
        const auto pass = [&](std::size_t p, const auto& turn) {
            const Value* const __restrict xRe = from.re + kStride * p;
            const Value* const __restrict xIm = from.im + kStride * p;
            Value* const __restrict yRe = to.re + 4 * kStride * p;
            Value* const __restrict yIm = to.im + 4 * kStride * p;
            for (std::size_t q = 0; q < kStride; ++q)
            {
                const Complex x0{xRe[q], xIm[q]}, x1{xRe[q + next], xIm[q + next]}, x2{xRe[q + 2 * next], xIm[q + 2 * next]},
                    x3{xRe[q + 3 * next], xIm[q + 3 * next]};
                const Complex sum02 = x0 + x2, dif02 = x0 - x2, sum13 = x1 + x3, dif13 = (x1 - x3).TimesI();
                const Complex y0 = sum02 + sum13, y1 = turn(dif02 - dif13, 1), y2 = turn(sum02 - sum13, 2),
                              y3 = turn(dif02 + dif13, 3);
                yRe[q] = y0.re;
                yIm[q] = y0.im;
                yRe[q + kStride] = y1.re;
                yIm[q + kStride] = y1.im;
                yRe[q + 2 * kStride] = y2.re;
                yIm[q + 2 * kStride] = y2.im;
                yRe[q + 3 * kStride] = y3.re;
                yIm[q + 3 * kStride] = y3.im;
            }
        };
        pass(0, [](Complex value, std::size_t) { return value; });
        for (std::size_t p = 1; p < quarter; ++p)
        {
            std::array<Factor, 4> cosine, sine;
            for (std::size_t times = 1; times < 4; ++times)
            {
                cosine[times] = m_cos[2 * kStride * p * times];
                sine[times] = m_sin[2 * kStride * p * times];
            }
            pass(p, [&](Complex value, std::size_t times) { return Turn(value, cosine[times], sine[times]); });
        }
    }

    // The passes after the first. Answers the buffer that holds the result.
    Buffer& Finish(Buffer& values, Buffer& other) const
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

    // Undoes what Forward does after its passes, so that one transform of half the length
    // yields even samples as real and odd ones as imaginary parts.
    void Pack(const Value* re, const Value* im, Buffer& to) const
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

    std::size_t m_half;
    const Factor *m_cos, *m_sin;
    const Factor *m_firstCos, *m_firstSin;
};

}

template<class Numbers>
CRealFft<Numbers>::CRealFft(std::size_t size) : m_turns{size / 2, std::vector<Factor>(size), std::vector<Factor>(size), {}, {}}
{
    for (std::size_t k = 0; k < size; ++k)
    {
        const double angle = 2 * std::numbers::pi * static_cast<double>(k) / static_cast<double>(size);
        m_turns.cosine[k] = Numbers::MakeFactor(std::cos(angle), kTwiddleBits);
        m_turns.sine[k] = Numbers::MakeFactor(std::sin(angle), kTwiddleBits);
    }
    for (std::size_t row = 1; row <= 3; ++row)
        for (std::size_t p = 0; p < m_turns.half / 4; ++p)
        {
            m_turns.firstCosine.push_back(m_turns.cosine[2 * row * p]);
            m_turns.firstSine.push_back(m_turns.sine[2 * row * p]);
        }
}

template<class Numbers>
void CRealFft<Numbers>::Forward(const Value* signal, Value* re, Value* im) const
{
    CTransform<Numbers>(m_turns).Forward(signal, re, im);
}

template<class Numbers>
void CRealFft<Numbers>::Inverse(const Value* re, const Value* im, Value* signal) const
{
    CTransform<Numbers>(m_turns).Inverse(re, im, signal);
}

template class CRealFft<FloatNumbers>;
template class CRealFft<FixedNumbers>;

}
