/*
 * Turns frames of spectrum, pitch and band noise levels into 16-bit samples. CreateVocoder chooses
 * the kind of numbers and whether to work block by block; Create bounds the frames before the
 * vocoder sees them. For each pitch mark that isn't silent, noise is transformed, mixed with a
 * pulse if voiced, passed through the envelope of the mark's frame and transformed back. The waves
 * overlap and add up in a CSampleStore, from which GetFrame takes finished samples, applies the
 * gain and clips. The steps share m_re, m_im and m_wave, so their order matters.
 */
#include "synth/vocoder.h"

#include "synth/envelope.h"
#include "synth/pitch_marks.h"

#include <array>
#include <bit>
#include <cmath>
#include <numeric>
#include <utility>

namespace qlv::synth {
namespace {

// Bits after the binary point in fixed-point waves and gains. ToPcm drops both: a sample of 100 is
// 12800, a gain of 0.5 is 65536, and their product shifted right by 24 is 50.
constexpr int kWaveBits = 7;
constexpr int kGainBits = 17;

// The samples that waves were added to and that nobody fetched yet.
template<class Numbers>
class CSampleStore
{
public:
    using Value = typename Numbers::Value;

    // A power of two, so that Slot can wrap a position with a mask.
    explicit CSampleStore(std::size_t capacity) : m_samples(std::bit_ceil(capacity)) {}

    // Adds in at most two stretches, up to the end of the ring and on from its start. With 4096
    // slots, 512 values at position 4000 split into 96 and 416. `count` must not exceed the number
    // of slots.
    void Add(std::int64_t position, const Value* wave, const typename Numbers::Factor* window, int windowBits, std::size_t count)
    {
        const std::size_t first = Slot(position), untilEnd = std::min(count, m_samples.size() - first);
        const auto add = [=](Value* __restrict samples, std::size_t from, std::size_t to) {
            for (std::size_t i = from; i < to; ++i)
                samples[i - from] += Numbers::Drop(windowBits, wave[i] * window[i]);
        };
        add(&m_samples[first], 0, untilEnd);
        add(&m_samples[0], untilEnd, count);
    }

    // Leaves 0 behind, because later waves are added to the same slot once the ring has come
    // round. A position can therefore be taken only once.
    Value Take(std::int64_t position) { return std::exchange(m_samples[Slot(position)], Value{}); }

private:
    std::size_t Slot(std::int64_t position) const { return static_cast<std::size_t>(position) & (m_samples.size() - 1); }

    std::vector<Value> m_samples;
};

std::int64_t ToPcm(float sample, float gain)
{
    // Bounded before the cast, since converting a float beyond the integer's range is undefined.
    return static_cast<std::int64_t>(Bounded(sample * gain, -1e6f, 1e6f));
}

std::int64_t ToPcm(std::int64_t sample, std::int32_t gain)
{
    return sample * gain >> (kWaveBits + kGainBits);
}

std::int16_t Clip(std::int64_t value)
{
    // Values out of range land one step inside the limits, at 32766 or -32767, while 32767 and
    // -32768 themselves pass unchanged.
    return static_cast<std::int16_t>(value > 32767 ? 32766 : value < -32768 ? -32767 : value);
}

// Builds a wave at each pitch mark: noise, and where speech is voiced a pulse, through
// the spectral envelope. Works from mark to mark as samples are fetched, or all at
// once at the start.
template<class Numbers>
class CVocoder_STRAIGHT final : public IVocoder
{
public:
    using Value = typename Numbers::Value;
    using Factor = typename Numbers::Factor;
    using Constant = VocoderConstant<Numbers>;

    // The size of the store depends on m_marks and m_length, so these must be declared before it.
    // All at once, it has room for every sample and two waves more, and nothing wraps.
    CVocoder_STRAIGHT(const _sTypeArbiter& arbiter, VocoderFrames& frames, const Constant& constant, bool allAtOnce)
        : m_constant(constant), m_control(*arbiter.m_ctrl_param), m_frames(frames), m_marks(arbiter, frames),
          m_envelope(constant, WarpingOf(arbiter), frames.m_spectrum.m_width, m_control),
          m_length(static_cast<std::size_t>(m_constant.fftLength)),
          m_gain(Numbers::MakeFactor(std::isnan(m_control.m_gain) ? 0 : m_control.m_gain, kGainBits)),
          m_store(allAtOnce ? static_cast<std::size_t>(m_marks.SampleCount()) + 2 * m_length : kRing)
    {
        if (allAtOnce)
            while (!m_marks.AtEnd())
                _SYNTHESIZE();
    }

    // Answers how many samples were written: fewer than `count` at the end of the chunk, then 0.
    // Block by block, `count` and the FFT length together must fit into kRing, or new waves would
    // fall on samples not fetched yet.
    int GetFrame(std::int16_t* samples, int count) override
    {
        // A wave adds nothing before its mark's sample. Once the next mark lies beyond the block,
        // all samples of the block are final.
        while (!m_marks.AtEnd() && m_position + count >= m_marks.NextSample())
            _SYNTHESIZE();
        const auto left = static_cast<int>(std::min<std::int64_t>(count, m_marks.SampleCount() - m_position));
        for (int i = 0; i < left; ++i)
            samples[i] = Clip(ToPcm(m_store.Take(m_position++), m_gain));
        return std::max(left, 0);
    }

private:
    // Holds a block and the longest wave behind it.
    static constexpr std::size_t kRing = 4096;

    static float WarpingOf(const _sTypeArbiter& arbiter)
    {
        constexpr float kOther = 0.24f;
        return arbiter.m_alt_warping ? kOther : Bounded(arbiter.m_spectrum, -0.9f, 0.9f);
    }

    void _SYNTHESIZE()
    {
        const PitchMark mark = m_marks.Next();
        if (mark.silent)
            return;
        // Marks closer together than frames share an envelope, so it is computed only when the
        // frame changes.
        if (mark.frame != m_frameOfEnvelope)
            _SYNTHESIS_SUBROUTINE_MGC(mark.frame);
        if (mark.voiced)
            _SYNTHESIS_SUBROUTINE_voiced(mark);
        else
            _SYNTHESIS_SUBROUTINE_unvoiced(mark);
    }

    void _SYNTHESIS_SUBROUTINE_MGC(std::uint32_t frame)
    {
        // m_re only lends its space to the logarithms of the amplitudes here; MakeNoise overwrites
        // it afterwards.
        m_envelope.Compute(m_frames.m_spectrum.Row(frame), m_re.data(), m_phase.data());
        for (std::size_t k = 0, bins = m_constant.Bins(); k < bins; ++k)
            m_amplitude[k] = m_constant.exp_ff(m_re[k]);
        m_frameOfEnvelope = frame;
    }

    void _SYNTHESIS_SUBROUTINE_voiced(const PitchMark& mark)
    {
        const auto period = static_cast<std::size_t>(mark.period + 0.5f);
        // Noise comes first, as AddPulse mixes into its spectrum, and MakeWave last, as it
        // replaces that spectrum with the filtered one.
        MakeNoise(period);
        AddPulse(mark, m_constant.PulseWeights(static_cast<int>(period)));
        MakeWave(mark.fraction);
        _SYNTHESIS_SUBROUTINE_AddWave(mark.sample, 0);
    }

    void _SYNTHESIS_SUBROUTINE_unvoiced(const PitchMark& mark)
    {
        // Kept below the wave's length, so that the noise fits and AddWave has at least one sample
        // left to add.
        const std::size_t period = std::min(static_cast<std::size_t>(mark.period + 0.5f), m_length - 1);
        MakeNoise(period);
        MakeWave(0);
        // Only what the whole burst has entered counts.
        _SYNTHESIS_SUBROUTINE_AddWave(mark.sample, period);
    }

    // The spectrum of `count` values of noise around a mean of 0.
    QLV_FOR_EACH_PROCESSOR void MakeNoise(std::size_t count)
    {
        const Factor* const noise = m_constant.gaussian_rand(m_cursor, static_cast<int>(count));
        // Several sums at once, since each addition waits for the one before.
        std::array<Value, 8> sums{};
        std::size_t i = 0;
        for (; i + sums.size() <= count; i += sums.size())
            for (std::size_t j = 0; j < sums.size(); ++j)
                sums[j] += noise[i + j];
        for (; i < count; ++i)
            sums[0] += noise[i];
        // `count` must be at least 1 because of this division.
        const Value mean = std::accumulate(sums.begin(), sums.end(), Value{}) / static_cast<Value>(count);
        for (i = 0; i < count; ++i)
            m_wave[i] = noise[i] - mean;
        // m_wave still holds the previous wave, which must not enter the transform.
        std::fill(m_wave.begin() + static_cast<std::ptrdiff_t>(count), m_wave.end(), Value{});
        m_constant.fft.Forward(m_wave.data(), m_re.data(), m_im.data());
    }

    // Mixes a pulse with slightly random phases into the noise, as each band asks.
    QLV_FOR_EACH_PROCESSOR void AddPulse(const PitchMark& mark, const Factor* weights)
    {
        const Factor* const cosine = m_constant.mmz(m_cursor);
        const Factor* const sine = cosine + m_constant.Bins();
        // The power of noise grows with the number of its values, so the pulse grows with the root
        // of the period to keep their balance at any pitch.
        const Value root = m_constant.sqrt_pitch(mark.period);
        for (std::uint32_t band = 0; band < kBands; ++band)
        {
            const Mixture mixture = MixtureOf(mark.frame, band);
            const Value pulse = Numbers::Drop(kSpectrumBits, root * mixture.pulse);
            const auto mix = [&](int k, Value weighted) {
                m_re[k] = Numbers::Drop(kSpectrumBits, m_re[k] * mixture.noise) + Numbers::Drop(kSineBits, weighted * cosine[k]);
                m_im[k] = Numbers::Drop(kSpectrumBits, m_im[k] * mixture.noise) - Numbers::Drop(kSineBits, weighted * sine[k]);
            };
            const int first = m_constant.bandEdges[band], end = m_constant.bandEdges[band + 1];
            // Bands that start at kPulseWeights or above take the pulse at full strength. Choosing
            // once for each band keeps the test out of the inner loops.
            if (first < kPulseWeights)
                for (int k = first; k < end; ++k)
                    mix(k, Numbers::Drop(kSpectrumBits, pulse * weights[k]));
            else
                for (int k = first; k < end; ++k)
                    mix(k, pulse);
        }
    }

    // What a band's noise and pulse are multiplied by.
    struct Mixture
    {
        Factor noise, pulse;
    };
    // The pulse gets the power that the noise leaves, so that the squares of both add up to 1. A
    // level of -25 dB gives noise 0.056 * 1.6 - 0.015 = 0.075 and a pulse of 0.997.
    Mixture MixtureOf(std::uint32_t frame, std::uint32_t band) const
    {
        const FrameMatrix& bands = m_frames.m_bands;
        // If the voice has fewer bands than kBands, its last one serves for the rest. Create has
        // ruled out a width of 0, for which the subtraction would wrap.
        float level = bands.Row(frame)[std::min(band, bands.m_width - 1)] + m_control.m_noise_offset;
        if (m_control.m_has_band_offsets && band < m_control.m_band_offset_count)
            level += m_control.m_band_offsets[band];
        // 10^(level / 20)
        const float noise = std::exp(0.115129255f * level) * 1.6f - 0.015f;
        // Below about -40 dB a trace of noise remains, and the pulse has the rest: 1 - 0.001 *
        // 0.001 = 0.999999.
        if (noise < 0.001f)
            return {Numbers::MakeFactor(0.001f, kSpectrumBits), m_constant.sqrt_ap(0.999999f)};
        if (noise <= 1)
            return {Numbers::MakeFactor(noise, kSpectrumBits), m_constant.sqrt_ap(1 - noise * noise)};
        // From about -4 dB up the band is noise alone.
        return {Numbers::MakeFactor(1, kSpectrumBits), 0};
    }

    // Sends the spectrum through the envelope, `delay` samples late.
    QLV_FOR_EACH_PROCESSOR void MakeWave(float delay)
    {
        const std::size_t bins = m_constant.Bins();
        const Value samples = Numbers::MakeValue(delay, kSpectrumBits);
        const Factor* const ramp = m_constant.ramp.data();
        // A delay in time is a phase that falls evenly with frequency, which lets a pulse start
        // between two samples.
        for (std::size_t k = 0; k < bins; ++k)
            m_step[k] = Constant::GetCodebookIndex_SinCos(m_phase[k] - Numbers::Drop(kSpectrumBits, samples * ramp[k]));
        const Factor* const sine = m_constant.sine.data();
        // A cosine is the sine a quarter turn later, so one table serves both; it has to reach a
        // quarter turn past the highest step.
        const Factor* const cosine = sine + kSineSteps / 4;
        for (std::size_t k = 0; k < bins; ++k)
        {
            m_cosine[k] = cosine[m_step[k]];
            m_sine[k] = sine[m_step[k]];
        }
        for (std::size_t k = 0; k < bins; ++k)
        {
            const Value re = Numbers::Drop(kSineBits, m_re[k] * m_cosine[k] - m_im[k] * m_sine[k]);
            const Value im = Numbers::Drop(kSineBits, m_re[k] * m_sine[k] + m_im[k] * m_cosine[k]);
            // The product carries the fraction bits of amplitude and spectrum; all but kWaveBits
            // of them are dropped.
            m_re[k] = Limit(Numbers::Drop(kAmplitudeBits + kSpectrumBits - kWaveBits, re * m_amplitude[k]));
            m_im[k] = Limit(Numbers::Drop(kAmplitudeBits + kSpectrumBits - kWaveBits, im * m_amplitude[k]));
        }
        m_constant.fft.Inverse(m_re.data(), m_im.data(), m_wave.data());
    }

    // Far above any speech, and low enough that no sum overflows.
    static float Limit(float value) { return value; }
    static std::int64_t Limit(std::int64_t value) { return std::clamp<std::int64_t>(value, -(1 << 30), 1 << 30); }

    // Adds the wave from sample `first` on, its halves exchanged, so that what
    // started it sounds in the middle.
    QLV_FOR_EACH_PROCESSOR void _SYNTHESIS_SUBROUTINE_AddWave(std::int64_t position, std::size_t first)
    {
        const std::size_t half = m_length / 2;
        // The inverse transform puts time 0 at index 0 and what comes before it in the upper half.
        // With a length of 1024, window sample 0 reads wave sample 512, and window sample 512
        // reads wave sample 0. That jump is why each half is added by itself.
        const auto add = [&](std::size_t from, std::size_t end) {
            if (from < end)
                m_store.Add(position + static_cast<std::int64_t>(from), &m_wave[(from + half) % m_length],
                            &m_constant.window[from], m_constant.windowBits, end - from);
        };
        add(first, half);
        add(std::max(first, half), m_length);
    }

    const Constant& m_constant;
    // Like m_frames, only referred to: the caller must keep both alive as long as the vocoder.
    const _TypeCtrlParam& m_control;
    VocoderFrames& m_frames;
    CPitchMarks m_marks;
    CEnvelope<Numbers> m_envelope;
    const std::size_t m_length;  // of a wave, and of the FFT
    const Factor m_gain;
    CSampleStore<Numbers> m_store;
    std::int64_t m_position = 0;  // of the next sample to hand out
    NoiseCursor m_cursor;

    template<class T>
    using Bins = std::array<T, kLongestFft / 2 + 1>;
    // No frame yet, so the first mark that sounds computes its envelope.
    std::uint32_t m_frameOfEnvelope = UINT32_MAX;
    Bins<Factor> m_amplitude{};  // the envelope
    Bins<Value> m_phase{};
    Bins<Value> m_re{}, m_im{};  // what passes it
    Bins<int> m_step{};          // of the phase, in the table of sines
    Bins<Factor> m_cosine{}, m_sine{};
    std::array<Value, kLongestFft> m_wave{};
};

// A damaged voice may hold anything; speech never leaves these bounds.
void Sanitize(VocoderFrames& frames)
{
    const auto limit = [](std::vector<float>& values, float most) {
        for (float& value : values)
            value = Bounded(value, -most, most);
    };
    limit(frames.m_spectrum.m_values, 30);
    limit(frames.m_logF0.m_values, 20);
    limit(frames.m_bands.m_values, 200);
}

template<class Numbers>
std::unique_ptr<IVocoder> Create(const _sTypeArbiter& arbiter, VocoderFrames& frames, bool allAtOnce)
{
    const _TypeCtrlParam& control = *arbiter.m_ctrl_param;
    const auto* const constant = VocoderConstant<Numbers>::GetVocoderConstant(control.m_sampling_rate, control.m_fft_length);
    if (!constant || frames.m_spectrum.m_width == 0 || frames.m_bands.m_width == 0)
        return nullptr;
    // Changes the caller's frames, and must come before the constructor, which already hands them
    // to the pitch marks and may speak the whole chunk.
    Sanitize(frames);
    return std::make_unique<CVocoder_STRAIGHT<Numbers>>(arbiter, frames, *constant, allAtOnce);
}

}

// Answers null for an unknown type, for a sampling rate and FFT length without constants, and for
// frames without spectrum or bands.
std::unique_ptr<IVocoder> CreateVocoder(const _sTypeArbiter& arbiter, VocoderFrames& frames)
{
    // "NoUnderrun" speaks the whole chunk at once, so that no block is late.
    enum Type { STRAIGHT_float = 5, STRAIGHT_float_NoUnderrun, STRAIGHT_fixed, STRAIGHT_fixed_NoUnderrun, STRAIGHT_fixed_1 = 11 };

    switch (arbiter.m_ctrl_param->m_vocoder)
    {
    case STRAIGHT_float:
        return Create<FloatNumbers>(arbiter, frames, false);
    case STRAIGHT_float_NoUnderrun:
        return Create<FloatNumbers>(arbiter, frames, true);
    case STRAIGHT_fixed:
    case STRAIGHT_fixed_1:  // asks for 64-bit values, which the other has too
        return Create<FixedNumbers>(arbiter, frames, false);
    case STRAIGHT_fixed_NoUnderrun:
        return Create<FixedNumbers>(arbiter, frames, true);
    default:
        return nullptr;
    }
}

}
