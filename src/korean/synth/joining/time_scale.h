// Joins and stretches speech where its waves look alike, so that no seam is heard.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace qlv::korean {

// The halves of a Hann window, which always add up to 32767: the first fades in, the second out.
template<std::size_t N>
using FadeWindow = std::array<std::int32_t, N>;
const FadeWindow<160>& HW_160();
const FadeWindow<320>& HW_320();

// Fades `count` samples from `from` to `to`. `output` may be `from`.
template<std::size_t N>
void CrossFade(const FadeWindow<N>& window, const std::int16_t* from, const std::int16_t* to, std::int16_t* output, std::size_t count = N / 2)
{
    for (std::size_t j = 0; j < count; ++j)
        output[j] = static_cast<std::int16_t>((to[j] * window[j] + from[j] * window[N / 2 + j]) >> 15);
}

// Offset from -minRange to maxOffset at which the candidate looks most like the reference, over
// `length` samples.
int FindBestOverlapOffset(const std::int16_t* reference, const std::int16_t* candidate, int maxOffset, int length, int minRange);

constexpr int kSameRate = 32;

// Speaks faster or slower: factor / 32 times as fast. The input must be readable for 40 samples
// more. `output` is overwritten.
void TSModification(const std::int16_t* input, int count, int factor, std::vector<std::int16_t>& output);

}
