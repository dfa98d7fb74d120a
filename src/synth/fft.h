// Fourier transforms of real signals, for a power of two of at least 64 samples.
// Real and imaginary parts lie in arrays of their own, so that the compiler can
// work on several at once.
#pragma once

#include <cstddef>
#include <span>
#include <vector>

namespace qlv::synth {

class CRealFft
{
public:
    explicit CRealFft(std::size_t size);

    struct Scratch
    {
        explicit Scratch(std::size_t size) : values(2 * size) {}
        std::vector<float> values;
    };

    // `re` and `im` hold size / 2 + 1 bins.
    void Forward(std::span<const float> signal, float* re, float* im, Scratch& scratch) const;

    // Scaled, so that it undoes Forward.
    void Inverse(const float* re, const float* im, std::span<float> signal, Scratch& scratch) const;

private:
    struct Complex
    {
        float* re;
        float* im;
    };

    // Transforms size / 2 complex values and answers which of the two buffers holds
    // the result.
    Complex Transform(Complex values, Complex other) const;

    std::size_t m_size;
    std::vector<float> m_cos, m_sin;  // of 2 pi k / size, k below size
};

}
