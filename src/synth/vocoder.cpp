#include "synth/vocoder.h"

#include "synth/envelope.h"
#include "synth/pitch_marks.h"
#include "synth/streams.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <span>
#include <utility>

namespace qlv::synth {
namespace {

// The samples that waves were added to and that nobody fetched yet. Long enough
// for a wave behind the last sample fetched, or for a whole chunk.
template<class Sample>
class CSampleStore
{
public:
    static constexpr std::size_t kRing = 4096;

    explicit CSampleStore(std::size_t capacity) : m_samples(std::bit_ceil(capacity)) {}

    template<class Product>
    void Add(std::int64_t position, std::size_t count, Product product)
    {
        const std::size_t mask = m_samples.size() - 1, first = static_cast<std::size_t>(position) & mask;
        const std::size_t untilEnd = std::min(count, m_samples.size() - first);
        Sample* const samples = m_samples.data();
        for (std::size_t i = 0; i < untilEnd; ++i)
            samples[first + i] += product(i);
        for (std::size_t i = untilEnd; i < count; ++i)
            samples[i - untilEnd] += product(i);
    }

    Sample Take(std::int64_t position)
    {
        return std::exchange(m_samples[static_cast<std::size_t>(position) & (m_samples.size() - 1)], Sample{});
    }

private:
    std::vector<Sample> m_samples;
};

std::int16_t Clip(std::int64_t value)
{
    return static_cast<std::int16_t>(value > 32767 ? 32766 : value < -32768 ? -32767 : value);
}

// What all vocoders share: they synthesise from mark to mark as samples are
// fetched, or all at once at the start.
template<class Sample>
class CVocoder_STRAIGHT : public IVocoder
{
public:
    int GetFrame(std::int16_t* samples, int count) override
    {
        while (!m_marks.AtEnd() && m_position + count >= m_marks.NextSample())
            Synthesize(m_marks.Next());
        const auto left = static_cast<int>(std::min<std::int64_t>(count, m_marks.SampleCount() - m_position));
        for (int i = 0; i < left; ++i)
            samples[i] = Clip(ToPcm(m_store.Take(m_position++)));
        return std::max(left, 0);
    }

    void SynthesizeAll()
    {
        while (!m_marks.AtEnd())
            Synthesize(m_marks.Next());
    }

protected:
    CVocoder_STRAIGHT(const _sTypeArbiter& arbiter, VocoderFrames& frames, bool allAtOnce)
        : m_frames(frames), m_marks(arbiter, frames), m_control(*arbiter.m_ctrl_param),
          m_length(m_control.m_fft_length),
          m_store(allAtOnce ? static_cast<std::size_t>(m_marks.SampleCount()) + 2 * m_length : CSampleStore<Sample>::kRing)
    {
    }

    virtual void Synthesize(const PitchMark& mark) = 0;
    virtual std::int64_t ToPcm(Sample sample) const = 0;

    // The share of noise in each band, as an amplitude.
    struct Mixture
    {
        float noise, pulse;
    };
    Mixture MixtureOf(const IVocoderConstant_float& constant, const PitchMark& mark, std::uint32_t band) const
    {
        float level = m_frames.m_bands.Row(mark.frame)[band] + m_control.m_noise_offset;
        if (m_control.m_has_band_offsets && band < m_control.m_band_offset_count)
            level += m_control.m_band_offsets[band];
        const float noise = std::pow(10.0f, 0.05f * level) * 1.6f - 0.015f;
        if (noise < 0.001f)
            return {0.001f, constant.sqrt_ap(0.999999f)};
        if (noise <= 1)
            return {noise, constant.sqrt_ap(1 - noise * noise)};
        return {1, 0};
    }
    std::uint32_t BandCount() const { return std::min<std::uint32_t>(m_frames.m_bands.m_width, kBands); }

    VocoderFrames& m_frames;
    CPitchMarks m_marks;
    const _TypeCtrlParam& m_control;
    const std::size_t m_length;  // of a wave, and of the FFT
    NoiseCursor m_cursor;
    CSampleStore<Sample> m_store;
    std::int64_t m_position = 0; // of the next sample to hand out
};

class CVocoder_STRAIGHT_float final : public CVocoder_STRAIGHT<float>
{
public:
    CVocoder_STRAIGHT_float(const _sTypeArbiter& arbiter, VocoderFrames& frames, bool allAtOnce,
                            const IVocoderConstant_float& constant, std::shared_ptr<const CEnvelope> envelope)
        : CVocoder_STRAIGHT(arbiter, frames, allAtOnce), m_constant(constant), m_envelope(std::move(envelope)),
          m_scratch(m_length), m_work(8 * m_length)
    {
    }

private:
    void Synthesize(const PitchMark& mark) override
    {
        if (mark.silent)
            return;
        const std::size_t bins = m_length / 2 + 1;
        float* const amplitude = Array(0);
        float* const phase = amplitude + bins;
        m_envelope->Compute(m_frames.m_spectrum.Row(mark.frame), amplitude, phase);
        for (std::size_t k = 0; k < bins; ++k)
            amplitude[k] = m_constant.exp_ff(amplitude[k]);
        if (mark.voiced)
            _SYNTHESIS_SUBROUTINE_voiced(mark, amplitude, phase);
        else
            _SYNTHESIS_SUBROUTINE_unvoiced(mark, amplitude, phase);
    }

    // `count` values of noise around a mean of 0.
    void MakeBurst(std::span<float> burst, int count)
    {
        float sum = 0;
        for (int i = 0; i < count; ++i)
            sum += burst[i] = m_constant.gaussian_rand(m_cursor);
        for (int i = 0; i < count; ++i)
            burst[i] -= sum / static_cast<float>(count);
        std::fill(burst.begin() + count, burst.end(), 0.0f);
    }

    // A pulse with slightly random phases and noise, mixed in each band.
    void _SYNTHESIS_SUBROUTINE_voiced(const PitchMark& mark, const float* amplitude, const float* phase)
    {
        const std::size_t bins = m_length / 2 + 1;
        const float* const randomPhase = m_constant.mmz(m_cursor);
        const std::span<float> wave(Array(2), m_length);
        float* const noiseRe = Array(3);
        float* const noiseIm = Array(4);
        float* const re = Array(5);
        float* const im = Array(6);
        const int period = static_cast<int>(mark.period + 0.5f);
        MakeBurst(wave, period);
        m_constant.fft.Forward(wave, noiseRe, noiseIm, m_scratch);

        const float* const pulseWeights = m_constant.PulseWeights(period);
        const float root = m_constant.sqrt_pitch(mark.period);
        std::fill_n(re, bins, 0.0f);
        std::fill_n(im, bins, 0.0f);
        for (std::uint32_t band = 0; band < BandCount(); ++band)
        {
            const Mixture mixture = MixtureOf(m_constant, mark, band);
            for (int k = m_constant.bandEdges[band]; k < m_constant.bandEdges[band + 1]; ++k)
            {
                const float delayed = phase[k] - m_constant.ramp[k] * mark.fraction;
                const float pulse = root * mixture.pulse * (k < kPulseWeights ? pulseWeights[k] : 1.0f);
                const float pulseAngle = delayed - randomPhase[k];
                const float c = m_constant.cos(delayed), s = m_constant.sin(delayed);
                re[k] = amplitude[k] * (mixture.noise * (noiseRe[k] * c - noiseIm[k] * s) + pulse * m_constant.cos(pulseAngle));
                im[k] = amplitude[k] * (mixture.noise * (noiseRe[k] * s + noiseIm[k] * c) + pulse * m_constant.sin(pulseAngle));
            }
        }
        m_constant.fft.Inverse(re, im, wave, m_scratch);
        AddWave(mark.sample, wave.data() + m_length / 2, wave.data());
    }

    // Noise through the filter of the envelope.
    void _SYNTHESIS_SUBROUTINE_unvoiced(const PitchMark& mark, const float* amplitude, const float* phase)
    {
        const std::size_t half = m_length / 2;
        float* const re = Array(5);
        float* const im = Array(6);
        for (std::size_t k = 0; k <= half; ++k)
        {
            re[k] = amplitude[k] * m_constant.cos(phase[k]);
            im[k] = amplitude[k] * m_constant.sin(phase[k]);
        }
        const std::span<float> response(Array(2), m_length), burst(Array(3), m_length), out(Array(4), m_length);
        m_constant.fft.Inverse(re, im, response, m_scratch);
        std::rotate(response.begin(), response.begin() + static_cast<std::ptrdiff_t>(half), response.end());

        const auto count = static_cast<std::size_t>(std::min(static_cast<int>(mark.period + 0.5f), static_cast<int>(m_length) - 1));
        MakeBurst(burst, static_cast<int>(count));
        filter_fir(out, response, burst.first(count));
        AddWave(mark.sample, out.data(), out.data() + half);
    }

    // The part of the convolution in which the whole burst has entered.
    static void filter_fir(std::span<float> out, std::span<const float> response, std::span<const float> burst)
    {
        std::ranges::fill(out, 0.0f);
        const std::size_t first = burst.size(), count = out.size() - first;
        for (std::size_t j = 0; j < burst.size(); ++j)
        {
            const float value = burst[j];
            const float* const from = response.data() + first - j;
            float* const to = out.data() + first;
            for (std::size_t i = 0; i < count; ++i)
                to[i] += value * from[i];
        }
    }

    // Adds a wave given as two halves.
    void AddWave(std::int64_t position, const float* firstHalf, const float* secondHalf)
    {
        const std::size_t half = m_length / 2;
        const float* const window = m_constant.window.data();
        m_store.Add(position, half, [=](std::size_t i) { return firstHalf[i] * window[i]; });
        m_store.Add(position + static_cast<std::int64_t>(half), half, [=](std::size_t i) { return secondHalf[i] * window[half + i]; });
    }

    std::int64_t ToPcm(float sample) const override
    {
        return static_cast<std::int64_t>(std::clamp(sample * m_control.m_gain, -1e9f, 1e9f));
    }

    float* Array(std::size_t number) { return &m_work[number * m_length]; }

    const IVocoderConstant_float& m_constant;
    std::shared_ptr<const CEnvelope> m_envelope;
    CRealFft::Scratch m_scratch;
    std::vector<float> m_work;
};

// Integer arithmetic for machines without fast floats. Signals keep 64 bits between
// the steps, so that no loud voice can overflow them.
class CVocoder_STRAIGHT_fixed final : public CVocoder_STRAIGHT<std::int64_t>
{
public:
    CVocoder_STRAIGHT_fixed(const _sTypeArbiter& arbiter, VocoderFrames& frames, bool allAtOnce,
                            const IVocoderConstant_fixed& constant, std::shared_ptr<const CEnvelope> envelope)
        : CVocoder_STRAIGHT(arbiter, frames, allAtOnce), m_constant(constant), m_envelope(std::move(envelope)),
          m_gain(static_cast<std::int64_t>(std::clamp(m_control.m_gain * 131072.0f, -2e9f, 2e9f))),
          m_amplitude(m_length / 2 + 1), m_phase(m_length / 2 + 1), m_work(4 * m_length)
    {
    }

private:
    static constexpr int kSineBits = 31;

    // Far above any speech, and low enough that no sum overflows.
    static std::int64_t Limit(std::int64_t value, int bits)
    {
        return std::clamp(value, -(std::int64_t{1} << bits), std::int64_t{1} << bits);
    }

    void Synthesize(const PitchMark& mark) override
    {
        if (mark.silent)
            return;
        const float* const spectrum = m_frames.m_spectrum.Row(mark.frame);
        m_cepstrum.resize(m_frames.m_spectrum.m_width);
        for (std::size_t i = 0; i < m_cepstrum.size(); ++i)
            m_cepstrum[i] = static_cast<std::int32_t>(std::clamp(spectrum[i] * 268435456.0, -2147483648.0, 2147483647.0));
        m_envelope->Compute(m_cepstrum.data(), m_amplitude.data(), m_phase.data());
        for (std::int64_t& value : m_amplitude)
            value = m_constant.exp_ff(value);
        if (mark.voiced)
            _SYNTHESIS_SUBROUTINE_voiced(mark);
        else
            _SYNTHESIS_SUBROUTINE_unvoiced(mark);
    }

    void MakeBurst(std::int64_t* burst, int count)
    {
        std::int64_t sum = 0;
        for (int i = 0; i < count; ++i)
        {
            if (m_cursor.noise >= kNoiseValues)
                m_cursor.noise = 0;
            sum += burst[i] = m_constant.noise[static_cast<std::size_t>(m_cursor.noise++)];
        }
        for (int i = 0; i < count; ++i)
            burst[i] -= sum / count;
        std::fill(burst + count, burst + m_length, std::int64_t{0});
    }

    void _SYNTHESIS_SUBROUTINE_voiced(const PitchMark& mark)
    {
        if (m_cursor.phase >= kPhaseTables)
            m_cursor.phase = 0;
        const std::size_t bins = m_length / 2 + 1;
        const std::int32_t* const randomPhase = &m_constant.phases[static_cast<std::size_t>(m_cursor.phase++) * bins];
        const int period = static_cast<int>(mark.period + 0.5f);
        std::int64_t* const re = Array(0);
        std::int64_t* const im = Array(1);
        MakeBurst(re, period);
        std::fill_n(im, m_length, std::int64_t{0});
        Transform(re, im);

        const std::int32_t* const pulseWeights = &m_constant.pulses[static_cast<std::size_t>(period) * kPulseWeights];
        const auto root = static_cast<std::int64_t>(m_constant.base->sqrt_pitch(mark.period) * 262144);
        const auto fraction = static_cast<std::int64_t>(mark.fraction * 262144);
        for (std::uint32_t band = 0; band < BandCount(); ++band)
        {
            const Mixture mixture = MixtureOf(*m_constant.base, mark, band);
            const auto noise = static_cast<std::int64_t>(mixture.noise * 262144);
            const std::int64_t pulseOfBand = root * static_cast<std::int64_t>(mixture.pulse * 262144) >> 18;
            for (int k = m_constant.base->bandEdges[band]; k < m_constant.base->bandEdges[band + 1]; ++k)
            {
                const std::int64_t delayed = m_phase[k] - (m_constant.ramp[k] * fraction >> 18);
                const int angle = m_constant.GetCodebookIndex_SinCos(delayed);
                const int pulseAngle = m_constant.GetCodebookIndex_SinCos(delayed - randomPhase[k]);
                const std::int64_t c = m_constant.cosine[angle], s = m_constant.sine[angle];
                const std::int64_t pulse = k < kPulseWeights ? pulseOfBand * pulseWeights[k] >> 18 : pulseOfBand;
                const std::int64_t noiseRe = ((re[k] * c >> kSineBits) - (im[k] * s >> kSineBits)) * noise >> 18;
                const std::int64_t noiseIm = ((re[k] * s >> kSineBits) + (im[k] * c >> kSineBits)) * noise >> 18;
                const std::int64_t pulseRe = pulse * m_constant.cosine[pulseAngle] >> kSineBits;
                const std::int64_t pulseIm = pulse * m_constant.sine[pulseAngle] >> kSineBits;
                re[k] = Limit((pulseRe + noiseRe) * m_amplitude[k] >> 21, 28);
                im[k] = Limit((pulseIm + noiseIm) * m_amplitude[k] >> 21, 28);
            }
        }
        Mirror(re, im);
        InverseTransform(re, im);
        AddWave(mark.sample, re + m_length / 2, re, 23);
    }

    void _SYNTHESIS_SUBROUTINE_unvoiced(const PitchMark& mark)
    {
        const std::size_t half = m_length / 2;
        std::int64_t* const re = Array(0);
        std::int64_t* const im = Array(1);
        for (std::size_t k = 0; k <= half; ++k)
        {
            const int angle = m_constant.GetCodebookIndex_SinCos(m_phase[k]);
            re[k] = m_amplitude[k] * m_constant.cosine[angle] >> kSineBits;
            im[k] = m_amplitude[k] * m_constant.sine[angle] >> kSineBits;
        }
        Mirror(re, im);
        InverseTransform(re, im);
        std::rotate(re, re + half, re + m_length);

        std::int64_t* const burst = Array(2);
        std::int64_t* const out = Array(3);
        const int count = std::min(static_cast<int>(mark.period + 0.5f), static_cast<int>(m_length) - 1);
        MakeBurst(burst, count);
        std::fill_n(out, count, std::int64_t{0});
        for (int i = count; i < static_cast<int>(m_length); ++i)
        {
            std::int64_t sum = 0;
            for (int j = 0; j < count; ++j)
                sum += burst[j] * re[i - j];
            out[i] = Limit(sum >> 12, 31);
        }
        AddWave(mark.sample, out, out + half, 32);
    }

    void Mirror(std::int64_t* re, std::int64_t* im) const
    {
        for (std::size_t k = m_length / 2 + 1; k < m_length; ++k)
        {
            re[k] = re[m_length - k];
            im[k] = -im[m_length - k];
        }
    }

    // In place, unscaled.
    void Transform(std::int64_t* re, std::int64_t* im) const
    {
        const std::size_t n = m_length;
        for (std::size_t half = n / 2, step = 1; half >= 1; half /= 2, step *= 2)
            for (std::size_t j = 0; j < half; ++j)
            {
                const std::int64_t c = m_constant.twiddleCosine[j * step], s = m_constant.twiddleSine[j * step];
                for (std::size_t a = j; a < n; a += 2 * half)
                {
                    const std::size_t b = a + half;
                    const std::int64_t difRe = re[a] - re[b], difIm = im[a] - im[b];
                    re[a] += re[b];
                    im[a] += im[b];
                    re[b] = j == 0 ? difRe : (difRe * c + difIm * s) >> IVocoderConstant_fixed::kTwiddleBits;
                    im[b] = j == 0 ? difIm : (difIm * c - difRe * s) >> IVocoderConstant_fixed::kTwiddleBits;
                }
            }
        for (std::size_t i = 1, j = 0; i < n; ++i)
        {
            std::size_t bit = n / 2;
            for (; j & bit; bit /= 2)
                j ^= bit;
            j ^= bit;
            if (i < j)
            {
                std::swap(re[i], re[j]);
                std::swap(im[i], im[j]);
            }
        }
    }

    void InverseTransform(std::int64_t* re, std::int64_t* im) const
    {
        Transform(im, re);
        const int bits = std::countr_zero(m_length);
        for (std::size_t i = 0; i < m_length; ++i)
            re[i] >>= bits;
    }

    void AddWave(std::int64_t position, const std::int64_t* firstHalf, const std::int64_t* secondHalf, int shift)
    {
        const std::size_t half = m_length / 2;
        const std::int32_t* const window = m_constant.window.data();
        m_store.Add(position, half, [=](std::size_t i) {
            return firstHalf[i] * window[i] >> shift;
        });
        m_store.Add(position + static_cast<std::int64_t>(half), half, [=](std::size_t i) {
            return secondHalf[i] * window[half + i] >> shift;
        });
    }

    std::int64_t ToPcm(std::int64_t sample) const override
    {
        return std::clamp<std::int64_t>(sample, INT32_MIN, INT32_MAX) * m_gain >> 32;
    }

    std::int64_t* Array(std::size_t number) { return &m_work[number * m_length]; }

    const IVocoderConstant_fixed& m_constant;
    std::shared_ptr<const CEnvelope> m_envelope;
    std::int64_t m_gain;  // Q17
    std::vector<std::int32_t> m_cepstrum;
    std::vector<std::int64_t> m_amplitude, m_phase;
    std::vector<std::int64_t> m_work;
};

// A damaged voice may hold anything; speech never leaves these bounds.
void Sanitize(VocoderFrames& frames)
{
    const auto limit = [](std::vector<float>& values, float most) {
        for (float& value : values)
            value = std::isfinite(value) ? std::clamp(value, -most, most) : 0;
    };
    limit(frames.m_spectrum.m_values, 30);
    limit(frames.m_logF0.m_values, 20);
    limit(frames.m_bands.m_values, 200);
}

}

std::unique_ptr<IVocoder> CreateVocoder(const _sTypeArbiter& arbiter, VocoderFrames& frames,
                                        std::shared_ptr<const CEnvelope>& envelope)
{
    constexpr float kOtherWarping = 0.24f;
    enum Type { Float = 5, FloatAtOnce, Fixed, FixedAtOnce, FixedWide = 11 };

    const _TypeCtrlParam& control = *arbiter.m_ctrl_param;
    const auto* const constant = IVocoderConstant_float::GetVocoderConstant(control.m_sampling_rate, control.m_fft_length);
    if (!constant || frames.m_spectrum.m_width == 0)
        return nullptr;
    const float warping = arbiter.m_alt_warping ? kOtherWarping : std::clamp(arbiter.m_spectrum, -0.9f, 0.9f);
    const auto prepare = [&] {
        Sanitize(frames);
        envelope = CEnvelope::Get(std::move(envelope), *constant, warping, static_cast<int>(frames.m_spectrum.m_width), control);
    };
    const auto fixedConstant = [&] { return IVocoderConstant_fixed::GetVocoderConstant(control.m_sampling_rate, control.m_fft_length); };
    switch (control.m_vocoder)
    {
    case Float:
    case FloatAtOnce:
    {
        prepare();
        const bool atOnce = control.m_vocoder == FloatAtOnce;
        auto vocoder = std::make_unique<CVocoder_STRAIGHT_float>(arbiter, frames, atOnce, *constant, envelope);
        if (atOnce)
            vocoder->SynthesizeAll();
        return vocoder;
    }
    case Fixed:
    case FixedAtOnce:
    case FixedWide:
    {
        prepare();
        const bool atOnce = control.m_vocoder == FixedAtOnce;
        auto vocoder = std::make_unique<CVocoder_STRAIGHT_fixed>(arbiter, frames, atOnce, *fixedConstant(), envelope);
        if (atOnce)
            vocoder->SynthesizeAll();
        return vocoder;
    }
    default:
        return nullptr;
    }
}

}
