// Fourier transforms of real signals of 512 or 1024 samples. Real and imaginary
// parts lie in arrays of their own, so that the compiler can work on several at once.
#pragma once

#include "synth/arithmetic.h"

#include <cstddef>
#include <vector>

namespace qlv::synth {

constexpr std::size_t kLongestFft = 1024;

template<class Numbers>
class CRealFft
{
public:
    using Value = typename Numbers::Value;
    using Factor = typename Numbers::Factor;

    explicit CRealFft(std::size_t size);

    // Writes size / 2 + 1 bins.
    void Forward(const Value* signal, Value* re, Value* im) const;

    // Answers the signal times its size.
    void Inverse(const Value* re, const Value* im, Value* signal) const;

private:
    // Leaves room in 64 bits for the loudest spectrum.
    static constexpr int kTwiddleBits = 20;

    struct Complex;
    struct Buffer;

    static Complex Turn(Complex value, Factor cosine, Factor sine);
    template<std::size_t kStep>
    void FirstPass(const Value* re, const Value* im, Buffer& to) const;
    template<std::size_t kStride>
    void Pass(const Buffer& from, Buffer& to) const;
    Buffer& Finish(Buffer& values, Buffer& other) const;
    void Pack(const Value* re, const Value* im, Buffer& to) const;

    std::size_t m_half;
    std::vector<Factor> m_cos, m_sin;            // of 2 pi k / size, k below size
    std::vector<Factor> m_firstCos, m_firstSin;  // of the first pass: three rows
};

extern template class CRealFft<FloatNumbers>;
extern template class CRealFft<FixedNumbers>;

}
