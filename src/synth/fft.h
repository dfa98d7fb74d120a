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

    // What the passes turn values by.
    struct Turns
    {
        std::size_t half;                            // of the size
        std::vector<Factor> cosine, sine;            // of 2 pi k / size, k below size
        std::vector<Factor> firstCosine, firstSine;  // of the first pass: three rows
    };

private:
    Turns m_turns;
};

extern template class CRealFft<FloatNumbers>;
extern template class CRealFft<FixedNumbers>;

}
