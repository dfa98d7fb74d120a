/*
 * Turns the words of a frame into samples in two stages: ReadSpectrum reads levels, control number
 * and code words into coefficients, and ToSamples transforms these and blends them with the frame
 * before. The order of reading is fixed, since each part decides how the next is read: the levels
 * and the bits left give the categories, and those choose the code trees. DecoderState carries
 * overlap, noise seeds and the last good spectrum from call to call, so the frames of a stream
 * have to come in order, with a state of their own.
 */
#include "korean/synth/codec/decoder.h"

#include "korean/synth/codec/bit_allocation.h"
#include "korean/synth/codec/transform.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace qlv::g7221 {

namespace {

// By category and magnitude, in 1/4096 of the region's scale.
constexpr std::int16_t kLevelValues[7][14] = {
    {    0,  1606,  3119,  4586,  6049,  7502,  8941, 10406, 11851, 13292, 14736, 16146, 17566, 19351},
    {    0,  2229,  4341,  6401,  8471, 10531, 12583, 14588, 16673, 18924,     0,     0,     0,     0},
    {    0,  3055,  5998,  8929, 11806, 14680, 17680,     0,     0,     0,     0,     0,     0,     0},
    {    0,  4121,  8192, 12259, 16322,     0,     0,     0,     0,     0,     0,     0,     0,     0},
    {    0,  5413, 11071, 16315,     0,     0,     0,     0,     0,     0,     0,     0,     0,     0},
    {    0,  6785, 14300,     0,     0,     0,     0,     0,     0,     0,     0,     0,     0,     0},
    {    0,  8044,     0,     0,     0,     0,     0,     0,     0,     0,     0,     0,     0,     0},
};

// For the last three categories, in 1/32768 of the region's scale.
constexpr std::array<int, 3> kNoise = {5793, 8192, 23170};

// Decides the rounding in the first split pass, two entries for each pair. An entry only matters
// when the sum is odd: 5 becomes 2 with a 0 and 3 with a 1, while 4 gives 2 either way.
constexpr auto kDither = std::to_array<std::uint8_t>({
    1, 0, 0, 0, 1, 0, 0, 1, 1, 1, 1, 0, 0, 0, 1, 1, 1, 1, 1, 0, 0, 1, 1, 1, 0, 1, 1, 0, 0, 0, 1, 0,
    0, 1, 0, 1, 0, 0, 1, 0, 1, 0, 0, 0, 1, 0, 1, 0, 0, 0, 1, 1, 1, 1, 1, 0, 0, 1, 0, 0, 0, 0, 1, 0,
    0, 0, 1, 0, 0, 1, 1, 1, 1, 1, 1, 0, 1, 0, 0, 1, 1, 0, 0, 1, 0, 0, 0, 1, 0, 1, 0, 0, 1, 1, 0, 1,
    0, 1, 1, 1, 1, 0, 0, 0, 0, 1, 1, 1, 1, 1, 0, 0, 0, 1, 0, 1, 0, 0, 0, 1, 1, 1, 0, 0, 1, 1, 1, 1,
    1, 0, 0, 1, 1, 1, 1, 0, 1, 1, 1, 0, 1, 1, 1, 0, 0, 0, 0, 0, 0, 0, 1, 0, 1, 1, 1, 1, 0, 0, 0, 0,
    1, 1, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 0, 1, 1, 0, 0, 1, 1, 1, 1, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1, 0,
    0, 1, 1, 0, 1, 1, 0, 0, 1, 1, 1, 0, 1, 1, 0, 1, 0, 1, 0, 0, 1, 1, 1, 1, 1, 1, 0, 1, 0, 1, 1, 1,
    1, 0, 1, 1, 1, 0, 1, 1, 1, 0, 1, 1, 1, 0, 1, 0, 1, 1, 0, 0, 1, 0, 0, 1, 0, 1, 0, 1, 1, 0, 1, 0,
    1, 0, 1, 1, 1, 0, 1, 0, 1, 0, 1, 1, 1, 1, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1, 1, 0, 0, 0, 1, 0, 0, 1,
    0, 1, 1, 0, 1, 1, 0, 0, 1, 1, 0, 1, 1, 0, 1, 1, 1, 1, 1, 1, 0, 1, 1, 1, 1, 0, 1, 0, 0, 0, 1, 0,
});

constexpr auto kSynthesisBias = std::to_array<std::int8_t>({
    -4,  4, -5, -2,  0, -4,  6,  2, -2, -4, -3,  3,  0,  0, -2,  4,  0,  0,  3, -6,
     8,  5,  4,  5, -8,  0, -2,  0,  0, -3,  3,  0,  0,  0,  1, -1, -2,  0,  0,  2,
    -2, -5, -2,  3,  2, -1, -1, -6,  3,  1, -7,  4,  4,  0,  1,  4,  1,  0,  1, -5,
    -1,  1, -6,  0, -1, -1,  3,  0, -2,  1,  2, -4,  0,  9,  0, -3,  1,  1,  1,  0,
    -3, -2, -1, -4, -2,  0,  5,  2, -3,  5,  0, -2,  4,  4,  0, -6, -4,  2,  0,  0,
     0, -1, -1, -2,  0,  6,  1,  0,  0, -1,  0, -4, -1,  0, -4,  1, -1, -5,  0,  1,
     2,  4,  0, -8, -4,  0, -2, -2,  2,  5, -3, -1,  1, -4,  0,  0,  0, -1, -3,  0,
    -5, -4,  0, -2,  0,  7,  1,  0,  5, -2, -1,  2,  2, -2,  3,  7, -3,  4,  1, -4,
     0,  0,  3, -7, -5,  0,  0,  4,  0, -2, -1,  0, -5,  0,  2,  0, 11,  5, -1,  0,
     2,  2, -2, -2,  5,  4, -3,  1,  0, -2,  1,  3,  2,  0,  1,  0,  0,  0,  5,  6,
    -2, -1,  0,  2,  3,  2,  0, -3,  4,  5,  0, -1,  0,  3,  1, -2, -3, -2, -1,  2,
    -1, -1, -2, -7,  4,  6, -5, -6, -3, -4,  0,  2, -5, -2,  3,  0,  0,  0,  2, -2,
    -4,  3,  3,  1,  0,  0,  4, -1,  8, 13,  1,  2,  0,  2,  0, -1,  4, -3,  1,  0,
    -1,  3,  0,  0, -5,  0,  6,  2,  4,  5,  2, -1, -1,  3,  6,  1,  1,  2, -4,  0,
    -1, -6, -2, -2,  2,  1,  2,  6,  2,  0, -2, -2,  0, -1,  2,  0,  0,  3, -2,  1,
     3,  1,  2, -1, -2,  2,  2, -4,  0,  0, -3,  0, -4, -3,  6,  7,  2,  2,  0, -3,
});

constexpr int kLowestLevel = -15, kHighestLevel = 24, kLastControl = 15;

// Reads each word from its highest bit down. Bit and Number don't look for the end, so their
// callers have to be sure of enough bits; Word checks for itself.
class CBitReader
{
public:
    explicit CBitReader(std::span<const std::uint16_t, kFrameWords> words) : m_words(words) {}

    int Left() const { return kFrameBits - m_position; }
    int Bit()
    {
        const int bit = m_words[m_position / 16] >> (15 - m_position % 16) & 1;
        ++m_position;
        return bit;
    }
    int Number(int bits)
    {
        int number = 0;
        while (bits-- > 0)
            number = 2 * number + Bit();
        return number;
    }

    // A value, or -1 if the frame ends inside the code word.
    int Word(const CodeTree& tree)
    {
        // An entry above 0 is the next node. A leaf holds ~value, so -1 stands for 0 and -6 for 5.
        int node = 0;
        do
        {
            if (Left() <= 0)
                return -1;
            node = tree[node][Bit()];
        } while (node > 0);
        return ~node;
    }

private:
    std::span<const std::uint16_t, kFrameWords> m_words;
    int m_position = 0;
};

// The coefficients carry a factor of 2^shift, which ToSamples takes out again after the transform.
struct Spectrum
{
    std::array<std::int16_t, kSentCoefficients> coefficients{};
    int shift = 0;
    bool isSound = true;
};

// Quiet frames are raised by a common power of two, to keep their precision.
int ShiftOf(const Levels& levels)
{
    int sum = 0, top = 0;
    for (const int level : levels)
    {
        sum += RegionScale(level);
        top = std::max(top, level + 24);
    }
    // With one region at level 10 and the others at scale 0, the sum is 32 and top is 34. Three
    // steps bring them to 4 and 28, so the shift is 6. Results run from 9 for quiet frames to -1
    // for loud ones. For levels up to kHighestLevel the raised level stays within 22, a scale of
    // 2048.
    int lowered = 0;
    while (lowered < 10 && ((sum >> lowered) >= 8 || top - 2 * lowered > 28))
        ++lowered;
    return 9 - lowered;
}

// False when the bits run out.
bool ReadRegion(CBitReader& in, std::size_t kind, int scale, std::span<std::int16_t, kRegionSize> out)
{
    const Category& category = kCategories[kind];
    const CodeTree& tree = GetCodeTables().vectorTrees[kind];
    for (std::size_t vector = 0; vector < category.vectors; ++vector)
    {
        int number = in.Word(tree);
        if (number < 0)
            return false;
        const auto values = out.subspan(vector * category.dimension, category.dimension);
        int signs = 0;
        // The last value is the lowest digit, so the digits come out backwards: with 5 magnitudes
        // and 4 values, number 137 gives 1, 0, 2, 2 and asks for three signs.
        for (std::size_t i = category.dimension; i-- > 0;)
        {
            const int magnitude = number % category.magnitudes;
            number /= category.magnitudes;
            signs += magnitude != 0;
            values[i] = static_cast<std::int16_t>((scale * kLevelValues[kind][magnitude]) >> 12);
        }
        if (in.Left() < signs)
            return false;
        // The first value that isn't 0 takes the first sign read, and a 1 means plus.
        int bits = in.Number(signs);

        // A magnitude can come to nothing in a very quiet region. The signs belong to the values
        // that are left.
        for (std::int16_t& value : values)
            if (value != 0 && (bits >> --signs & 1) == 0)
                value = static_cast<std::int16_t>(-value);
    }
    return true;
}

// The new word goes in front and the oldest seed drops out: from 1, 1, 1, 1 the draws are 2, 3, 4,
// 5, 7.
std::uint16_t DrawNoise(std::array<std::uint16_t, 4>& seeds)
{
    auto word = static_cast<std::uint16_t>(seeds[0] + seeds[3]);
    if (word >= 0x8000)
        ++word;
    seeds = {word, seeds[0], seeds[1], seeds[2]};
    return word;
}

void FillWithNoise(std::span<std::int16_t, kRegionSize> region, int amplitude, std::array<std::uint16_t, 4>& seeds)
{
    // One word serves ten values. Both are drawn even if no value is 0, so how far the seeds move
    // depends on the categories alone. Only zeros use up a bit, lowest first; values that were
    // sent stay as they are.
    const std::array<std::uint16_t, 2> words = {DrawNoise(seeds), DrawNoise(seeds)};
    for (std::size_t half = 0; half < 2; ++half)
    {
        unsigned word = words[half];
        for (std::int16_t& value : region.subspan(half * kRegionSize / 2, kRegionSize / 2))
            if (value == 0)
            {
                value = static_cast<std::int16_t>(word & 1 ? amplitude : -amplitude);
                word >>= 1;
            }
    }
}

Spectrum ReadSpectrum(std::span<const std::uint16_t, kFrameWords> words, std::array<std::uint16_t, 4>& seeds)
{
    CBitReader in(words);
    Levels levels;
    // The first level lies from -7 to 24. Each later one builds on its neighbour, so one wrong
    // word shifts all levels behind it.
    levels[0] = in.Number(kFirstLevelBits) - 7;
    for (std::size_t r = 1; r < kRegions; ++r)
        levels[r] = levels[r - 1] + in.Word(GetCodeTables().envelopeTrees[r]) + kSmallestDifference;
    const int control = in.Number(kControlBits);

    Spectrum spectrum;
    spectrum.shift = ShiftOf(levels);
    // The bits left have to be counted before the first region is read, as they decide the
    // categories.
    Categories categories = AllocateBits(levels, in.Left()).After(static_cast<std::size_t>(control));
    const auto region = [&](std::size_t r) {
        return std::span(spectrum.coefficients).subspan(r * kRegionSize).first<kRegionSize>();
    };
    const auto scale = [&](std::size_t r) { return RegionScale(levels[r] + 2 * spectrum.shift); };

    bool hasEnded = false;
    for (std::size_t r = 0; r < kRegions; ++r)
    {
        if (!hasEnded && categories[r] != kNotSent && !ReadRegion(in, categories[r], scale(r), region(r)))
        {
            // The region may be half filled when the bits run out, so it is cleared. It and those
            // behind it then count as not sent and get noise instead.
            hasEnded = true;
            std::ranges::fill(region(r), std::int16_t{0});
        }
        if (hasEnded)
            categories[r] = kNotSent;
    }

    // Noise takes the place of zeros in the coarsest categories, and a region not sent is noise
    // throughout. Category 6 at scale 64 gets an amplitude of 64 * 8192 >> 15 = 16.
    for (std::size_t r = 0; r < kRegions; ++r)
        if (categories[r] >= 5)
            FillWithNoise(region(r), (scale(r) * kNoise[categories[r] - 5]) >> 15, seeds);

    // A frame is filled up with ones, and only the coarsest one may lack bits.
    const int left = in.Left() - hasEnded;
    for (int i = 0; i < left; ++i)
        if (in.Bit() == 0)
            spectrum.isSound = false;
    if ((left < 0 && control != kLastControl) ||
        std::ranges::any_of(levels, [](int level) { return level < kLowestLevel || level > kHighestLevel; }))
        spectrum.isSound = false;
    return spectrum;
}

void ToSamples(const Spectrum& spectrum, std::array<std::int16_t, kFrameSamples / 2>& overlap,
               std::span<std::int16_t, kFrameSamples> samples)
{
    static const TransformFigures figures(29491.2, 18427, 14);
    static const auto window = [] {
        std::array<std::int32_t, kFrameSamples> made;
        for (std::size_t i = 0; i < made.size(); ++i)
            made[i] = static_cast<std::int32_t>(18095.7185 * std::sin(std::numbers::pi * (static_cast<double>(i) + 0.5) / 640));
        return made;
    }();

    FrameValues u{};
    std::ranges::copy(spectrum.coefficients, u.begin());
    // The first pass halves its sums, the later ones clip to 16 bits. Together the five passes
    // leave blocks of 10, which TransformBlocks starts from.
    SplitPass(u, kFrameSamples,
              [](int a, int b, std::size_t j) { return (a + b + kDither[2 * j]) >> 1; },
              [](int a, int b, std::size_t j) { return (a - b + kDither[2 * j + 1]) >> 1; });
    for (std::size_t size = kFrameSamples / 2; size >= 20; size /= 2)
        SplitPass(u, size,
                  [](int a, int b, std::size_t) { return Clip16(a + b); },
                  [](int a, int b, std::size_t) { return Clip16(a - b); });
    TransformBlocks(u, figures);
    for (std::size_t i = 0; i < u.size(); ++i)
    {
        const std::int32_t value = Clip16(u[i] + kSynthesisBias[i]);
        // A shift of -1 belongs to a frame that was lowered, so it is doubled here.
        u[i] = spectrum.shift < 0 ? Clip16(2 * value) : value >> spectrum.shift;
    }

    constexpr std::size_t kHalf = kFrameSamples / 2;
    const auto round = [](std::int32_t value) { return static_cast<std::int16_t>(Clip16((value + 4096) >> 13)); };
    for (std::size_t n = 0; n < kHalf; ++n)
    {
        // The rising half of the window goes over the new values, the falling one over the old.
        // Two products of at most 18095 * 32768 add up to about 1.19 * 10^9, which fits into 32
        // bits.
        samples[n] = round(window[n] * u[kHalf - 1 - n] + window[kFrameSamples - 1 - n] * overlap[n]);
        samples[kHalf + n] = round(window[kHalf + n] * u[n] - window[kHalf - 1 - n] * overlap[kHalf - 1 - n]);
    }
    // This needs a loop of its own: the one above reads overlap from both ends, so storing
    // overlap[0] in its first round would spoil the last round, which reads it again.
    for (std::size_t n = 0; n < kHalf; ++n)
        overlap[n] = static_cast<std::int16_t>(u[kHalf + n]);
}

}

// Only the spectrum of a damaged frame is replaced. It still goes through ToSamples, so the
// overlap stays in step, and the noise seeds have moved on as well.
void DecodeFrame(DecoderState& state, std::span<const std::uint16_t, kFrameWords> words,
                 std::span<std::int16_t, kFrameSamples> samples)
{
    Spectrum spectrum = ReadSpectrum(words, state.noise);
    if (spectrum.isSound)
    {
        state.held = spectrum.coefficients;
        state.heldShift = spectrum.shift;
    }
    else
    {
        // Taking the held spectrum also empties it, so a second damaged frame in a row gets zeros
        // and shift 0, until a good frame fills it again.
        spectrum.coefficients = std::exchange(state.held, {});
        spectrum.shift = std::exchange(state.heldShift, 0);
    }
    ToSamples(spectrum, state.overlap, samples);
}

}
