// The vocoders compute in floats or, for machines where those are slow, in integers.
// Each step is written once, over one of these two kinds of numbers.
// Qn stands for a value times 2^n; floats ignore all such places.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

// Before a function whose loops run over arrays: it is compiled for newer processors
// too, and the loader takes the copy that fits. All copies compute the same.
#if defined(__x86_64__) && defined(__GLIBC__) && defined(__GNUC__) && !defined(__clang__) && \
    !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)
#define QLV_FOR_EACH_PROCESSOR __attribute__((target_clones("default", "arch=x86-64-v3", "arch=x86-64-v4"), flatten))
#else
#define QLV_FOR_EACH_PROCESSOR
#endif

namespace qlv::synth {

struct FloatNumbers
{
    using Value = float;   // of a signal or a spectrum
    using Factor = float;  // what such values are multiplied by

    static Value MakeValue(float value, int /*places*/) { return value; }
    static Factor MakeFactor(double value, int /*places*/) { return static_cast<Factor>(value); }

    // Takes the places of the factor away from a product, or from a sum of products.
    static Value Drop(int /*places*/, Value product) { return product; }
    static Value Half(Value value) { return value * 0.5f; }
};

// Values keep 64 bits, so that no loud voice can overflow them.
struct FixedNumbers
{
    using Value = std::int64_t;
    using Factor = std::int32_t;

    static Value MakeValue(float value, int places) { return static_cast<Value>(std::ldexp(value, places)); }
    static Factor MakeFactor(double value, int places)
    {
        // From the same floats, so that both kinds of vocoder sound alike.
        const double factor = std::ldexp(static_cast<float>(value), places);
        return static_cast<Factor>(std::clamp(factor, -2147483648.0, 2147483647.0));
    }
    static Value Drop(int places, Value product) { return (product + (Value{1} << (places - 1))) >> places; }
    static Value Half(Value value) { return value >> 1; }
};

// Also bounds what is no number.
inline float Bounded(float value, float least, float most)
{
    return value > least ? std::min(value, most) : least;
}

}
