#include "datakit/korean/speech_encoder.h"

#include "korean/synth/codec/bit_allocation.h"
#include "korean/synth/codec/transform.h"

#include <bit>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <numbers>

namespace qlv::datakit {

using namespace g7221;

namespace {

constexpr auto kAnalysisBias = std::to_array<std::int8_t>({
     1,  1,  3,  1,  4,  1,  3, -2,  4,  3,  4,  1,  3,  0,  2, -3,  0,  0,  2,  2,
     4,  1,  1, -5,  4,  1,  2, -1,  0, -1,  1, -2,  0,  2,  2,  2,  4,  1,  3,  0,
     5,  3,  2,  0,  3,  0,  1, -4,  1,  1,  2,  0,  4,  0,  1, -4,  6,  1,  3, -1,
     1,  0,  0, -4,  1,  1,  3,  1,  3,  2,  4, -2,  4,  3,  5,  1,  3,  0,  1, -3,
     1,  1,  2,  0,  4,  1,  2, -4,  4,  2,  2, -1,  1, -1,  1, -4,  0,  0,  3,  0,
     5,  2,  3, -1,  6,  2,  5,  0,  4,  0,  1, -3,  1,  0,  3,  0,  4,  0,  1, -3,
     4,  1,  3, -1,  1, -2,  1, -4,  0,  1,  2,  1,  3,  2,  2, -2,  4,  3,  3,  0,
     3,  0,  0, -2,  1,  0,  2,  0,  5, -1,  1, -3,  4,  2,  2,  0,  2, -3,  1, -4,
    -1,  1,  2,  2,  4,  1,  3, -1,  5,  2,  2,  0,  3, -1,  2, -3,  0,  1,  2,  2,
     4,  0,  1, -5,  5,  1,  3,  0,  2, -1,  0, -2,  1,  2,  2,  2,  4,  1,  0,  0,
     4,  2,  4,  1,  4, -1,  1, -4,  0,  1,  3,  1,  5,  1,  1, -2,  4,  0,  2,  0,
     2, -1,  0, -2,  0,  1,  1,  1,  4,  2,  3, -2,  5,  4,  4,  0,  3,  0,  3, -4,
     1,  2,  2,  0,  4,  1,  0, -3,  4,  2,  3, -1,  1, -1,  1, -4,  0,  2,  3,  1,
     4,  1,  3,  0,  3,  3,  4,  1,  2,  0,  1, -3,  2,  2,  2,  1,  5,  0,  1, -4,
     4,  1,  3, -2,  3, -1,  0, -2,  0,  2,  2,  0,  5,  1,  4, -1,  4,  3,  4,  1,
     3,  0,  1, -4,  2,  0,  3,  1,  5,  0,  1, -5,  5,  2,  2,  0,  0,  0,  0, -4,
});

// By category: 1 / step size, and what is added before a magnitude is rounded down.
constexpr std::array<int, kSentCategories> kInverseSteps = {23167, 16384, 11585, 8192, 5793, 4096, 2896};
constexpr std::array<int, kSentCategories> kRounding = {9830, 10813, 11796, 12780, 13763, 14746, 16384};

// Code words of a region, each with the signs behind it.
struct RegionCode
{
    std::array<CodeWord, 20> words{};
    std::size_t count = 0;
    int bits = 0;

    void Add(int code, int length)
    {
        words[count++] = {static_cast<std::uint16_t>(code), length};
        bits += length;
    }
};

class CFrameWriter
{
public:
    void Put(int code, int bits)
    {
        while (bits-- > 0 && m_position < kFrameBits)
            PutBit(code >> bits & 1);
    }

    // What is left of a frame is ones.
    CodedFrame Take()
    {
        while (m_position < kFrameBits)
            PutBit(1);
        return m_words;
    }

private:
    void PutBit(int bit)
    {
        m_words[m_position / 16] = static_cast<std::uint16_t>(m_words[m_position / 16] | bit << (15 - m_position % 16));
        ++m_position;
    }

    CodedFrame m_words{};
    int m_position = 0;
};

std::int32_t Scaled(std::int32_t value, int shift) { return Clip16(shift < 0 ? value >> 1 : value * (1 << shift)); }

int ShiftFor(const FrameValues& values)
{
    int peak = 0, sum = 0;
    for (const std::int32_t value : values)
    {
        peak = std::max(peak, std::abs(value));
        sum += std::abs(value);
    }
    int shift = 0;
    if (peak < 14000)
        shift = 9 - std::bit_width(static_cast<unsigned>((peak < 438 ? peak + 1 : peak) * 9587) >> 19);
    return peak < sum >> 7 ? shift - 1 : shift;
}

// The spectrum of a frame and the one before it; `shift` says by how much it is raised.
FrameValues ToSpectrum(std::span<const std::int16_t, kFrameSamples> old, std::span<const std::int16_t, kFrameSamples> x, int& shift)
{
    static const TransformFigures figures(10485.76, 29828.12, 15);
    static const auto w = [] {
        std::array<std::int32_t, kFrameSamples> made;
        for (std::size_t i = 0; i < made.size(); ++i)
            made[i] = static_cast<std::int32_t>(18318 * std::sin(std::numbers::pi * (static_cast<double>(i) + 0.5) / 640));
        return made;
    }();

    FrameValues a;
    for (std::size_t n = 0; n < 160; ++n)
    {
        a[n] = (w[159 - n] * old[159 - n] + w[160 + n] * old[160 + n] + 16384) >> 15;
        a[160 + n] = (w[319 - n] * x[n] - w[n] * x[319 - n] + 16384) >> 15;
    }
    shift = ShiftFor(a);
    for (std::size_t i = 0; i < a.size(); ++i)
        a[i] = Clip16(Scaled(a[i], shift) + kAnalysisBias[i]);
    for (std::size_t size = kFrameSamples; size >= 20; size /= 2)
        SplitPass(a, size,
                  [](int p, int q, std::size_t) { return (p + q) >> 1; },
                  [](int p, int q, std::size_t) { return (p - q) >> 1; });
    TransformBlocks(a, figures);
    return a;
}

int LevelOf(std::span<const std::int32_t> region, int shift)
{
    std::int64_t energy = 0;
    for (const std::int32_t c : region)
        energy += std::int64_t{c} * c;
    energy = std::min<std::int64_t>(energy, std::numeric_limits<std::int32_t>::max());
    if (energy == 0)
        return -5 - 2 * shift;
    const int place = std::bit_width(static_cast<std::uint64_t>(energy)) - 1;
    const std::int64_t top = place > 14 ? energy >> (place - 14) : energy << (14 - place);
    return place - 4 - 2 * shift + (top >= 28963);
}

Levels MeasureLevels(const FrameValues& spectrum, int shift)
{
    Levels levels;
    for (std::size_t r = 0; r < kRegions; ++r)
        levels[r] = LevelOf(std::span(spectrum).subspan(r * kRegionSize, kRegionSize), shift);

    // Neighbours may differ by -12 to 11.
    for (std::size_t r = kRegions - 1; r-- > 0;)
        levels[r] = std::max(levels[r], levels[r + 1] - 11);
    levels[0] = std::clamp(levels[0], -6, 24);
    for (std::size_t r = 1; r < kRegions; ++r)
        levels[r] = std::max(std::clamp(levels[r], -15, 24), levels[r - 1] + kSmallestDifference);
    return levels;
}

// The factor of a region of this level, and its coefficients brought into the factor's range.
int PrepareRegion(std::span<std::int32_t> region, int level)
{
    const int lowered = (level - 39) >> 1;
    if (lowered > 0)
    {
        level -= 2 * lowered;
        for (std::int32_t& c : region)
            c = (2 * c + 1) >> (lowered + 1);
    }
    return static_cast<int>(std::min(32767.0, std::floor(32768 / std::exp2((level - 24) / 2.0) + 0.5)));
}

RegionCode CodeRegion(std::span<const std::int32_t> region, int inverse, std::size_t kind)
{
    RegionCode code;
    if (kind == kNotSent)
        return code;
    const Category& category = kCategories[kind];
    const int factor = (kInverseSteps[kind] * inverse + 4096) >> 13;
    for (std::size_t vector = 0; vector < category.vectors; ++vector)
    {
        int number = 0, signs = 0, signBits = 0;
        for (const std::int32_t c : region.subspan(vector * category.dimension, category.dimension))
        {
            const auto magnitude = static_cast<int>((std::int64_t{std::abs(c)} * factor + kRounding[kind]) >> 15);
            number = number * category.magnitudes + std::min(magnitude, category.magnitudes - 1);
            if (magnitude != 0)
            {
                signs = 2 * signs + (c > 0);
                ++signBits;
            }
        }
        const CodeWord& word = GetCodeTables().vectors[kind][static_cast<std::size_t>(number)];
        code.Add(word.code, std::abs(word.bits));
        code.Add(signs, signBits);
    }
    return code;
}

}

CodedFrame CSpeechEncoder::Encode(std::span<const std::int16_t, kFrameSamples> samples)
{
    int shift = 0;
    FrameValues spectrum = ToSpectrum(m_before, samples, shift);
    std::ranges::copy(samples, m_before.begin());
    const Levels levels = MeasureLevels(spectrum, shift);

    CFrameWriter out;
    out.Put(levels[0] + 7, kFirstLevelBits);
    int left = kFrameBits - kFirstLevelBits - kControlBits;
    for (std::size_t r = 1; r < kRegions; ++r)
    {
        const CodeWord& word = GetCodeTables().envelope[r][static_cast<std::size_t>(levels[r] - levels[r - 1] - kSmallestDifference)];
        out.Put(word.code, word.bits);
        left -= word.bits;
    }

    const BitAllocation allocation = AllocateBits(levels, left);
    std::size_t control = 7;
    Categories categories = allocation.After(control);
    std::array<int, kRegions> inverses;
    std::array<RegionCode, kRegions> codes;
    int total = 0;
    const auto region = [&](std::size_t r) { return std::span(spectrum).subspan(r * kRegionSize, kRegionSize); };
    const auto code = [&](std::size_t r) {
        total -= codes[r].bits;
        codes[r] = CodeRegion(region(r), inverses[r], categories[r]);
        total += codes[r].bits;
    };
    for (std::size_t r = 0; r < kRegions; ++r)
    {
        inverses[r] = PrepareRegion(region(r), levels[r] + 24 + 2 * shift);
        code(r);
    }
    while (total < left && control > 0)
    {
        const std::size_t finer = allocation.coarser[--control];
        --categories[finer];
        code(finer);
    }
    while (total > left && control < kMoves)
    {
        const std::size_t coarser = allocation.coarser[control++];
        ++categories[coarser];
        code(coarser);
    }

    out.Put(static_cast<int>(control), kControlBits);
    for (const RegionCode& regionCode : codes)
        for (std::size_t i = 0; i < regionCode.count; ++i)
            out.Put(regionCode.words[i].code, regionCode.words[i].bits);
    return out.Take();
}

}
