/*
 * Makes speech faster or slower at the same pitch by skipping or repeating stretches and joining
 * them where the waves agree. TSModification keeps the first 160 samples, then appends 80 at a
 * time: FindBestOverlapOffset looks near the wanted place for the wave most like the natural
 * continuation, and CrossFade leads over to it. The input behind the last join is copied as it is.
 * The windows are built at first use and stay constant.
 */
#include "korean/synth/joining/time_scale.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <numeric>

namespace qlv::korean {

namespace {

template<std::size_t N>
FadeWindow<N> MakeFadeWindow()
{
    // The recordings were joined with this pi; a better one would change two values.
    constexpr double kPi = 3.141592;
    FadeWindow<N> window;
    for (std::size_t n = 0; n < N / 2; ++n)
    {
        // The second half is subtracted rather than computed, so that rounding cannot disturb the
        // sum of 32767 and a cross-fade cannot overflow 16 bits.
        window[n] = static_cast<std::int32_t>(32768 * (1 - std::cos(2 * kPi * static_cast<double>(n) / N)) / 2);
        window[n + N / 2] = 32767 - window[n];
    }
    return window;
}

std::int32_t DistanceOf(const std::int16_t* a, const std::int16_t* b, int length)
{
    // Several sums at once, which processors add in one step.
    constexpr int kSums = 8;
    std::array<std::int32_t, kSums> sums{};
    int i = 0;
    for (; i + kSums <= length; i += kSums)
        for (int j = 0; j < kSums; ++j)
            sums[static_cast<std::size_t>(j)] += std::abs(a[i + j] - b[i + j]);
    for (; i < length; ++i)
        sums[0] += std::abs(a[i] - b[i]);
    return std::accumulate(sums.begin(), sums.end(), 0);
}

}

const FadeWindow<160>& HW_160()
{
    static const FadeWindow<160> window = MakeFadeWindow<160>();
    return window;
}

const FadeWindow<320>& HW_320()
{
    static const FadeWindow<320> window = MakeFadeWindow<320>();
    return window;
}

int FindBestOverlapOffset(const std::int16_t* reference, const std::int16_t* candidate, int maxOffset, int length, int minRange)
{
    struct Match
    {
        std::int32_t distance = std::numeric_limits<std::int32_t>::max();
        int offset = 0;
    };
    std::array<Match, 3> best;
    const auto measure = [&](int offset) { return Match{DistanceOf(reference, candidate + offset, length), offset}; };

    // A coarse pass keeps the three best places in order, then a fine one tries 4 samples to
    // either side of them. With a range of 40 that is 10 + 24 measurements instead of 81.
    for (int offset = 4 - minRange; offset < maxOffset; offset += 8)
    {
        const Match match = measure(offset);
        const auto place = std::ranges::find_if(best, [&](const Match& kept) { return match.distance < kept.distance; });
        if (place != best.end())
        {
            std::move_backward(place, best.end() - 1, best.end());
            *place = match;
        }
    }

    Match nearest = best[0];
    for (const Match& around : best)
        for (int offset = std::max(around.offset - 4, -minRange); offset <= std::min(around.offset + 4, maxOffset); ++offset)
            if (offset != around.offset)
                if (const Match match = measure(offset); match.distance < nearest.distance)
                    nearest = match;
    return nearest.offset;
}

void TSModification(const std::int16_t* input, int count, int factor, std::vector<std::int16_t>& output)
{
    constexpr int kWindow = 160, kHop = 80, kRange = 40, kHead = 160, kMargin = 120;
    output.assign(input, input + count);
    if (count < 2 * kHead)
        return;
    const auto firstPlace = [&factor] { return factor * (kHead + kHop) / kSameRate; };
    int place = firstPlace();
    // If the first join lies too near the end, a lower factor brings it inside: 400 samples at
    // factor 64 give place 480, so factor becomes 280 * 32 / 240 = 37 and place 277.
    if (count <= place + kMargin - 1)
    {
        factor = (count - kMargin) * kSameRate / (kHead + kHop);
        place = firstPlace();
    }
    if (count <= place + kMargin)
        return;

    const std::int16_t* reference = input + kHead;
    int best = 0;
    // Kept multiplied by 32 and divided only when used, so that rounding does not build up from
    // hop to hop.
    std::int64_t next = std::int64_t{factor} * 2 * kHead;
    output.resize(kHead);
    do
    {
        // The search reads from 80 + 40 samples before `place`, which must not fall before the
        // input.
        place = std::max(place, kMargin);
        best = place + FindBestOverlapOffset(reference, input + place - kHop, kRange, kWindow, kRange);
        output.resize(output.size() + kHop);
        CrossFade(HW_160(), reference, input + best - kHop, &*output.end() - kHop);
        place = static_cast<int>(next / kSameRate);
        // The samples that would naturally follow those just written; the next join fades out from
        // here.
        reference = input + best;
        next += std::int64_t{factor} * kHop;
    } while (count > place + kMargin);
    output.insert(output.end(), input + best, input + count);
}

}
