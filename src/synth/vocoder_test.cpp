#include "synth/envelope.h"
#include "synth/pitch_marks.h"
#include "synth/vocoder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <complex>
#include <random>
#include <utility>

using namespace qlv;
using namespace qlv::synth;

namespace {

struct Settings
{
    Settings()
    {
        control.m_sampling_rate = 16000;
        control.m_noise_offset = 0;
        control.m_silence_level = 0;
        control.m_vocoder = 5;
        arbiter.m_ctrl_param = &control;
    }

    _TypeCtrlParam control;
    _sTypeArbiter arbiter;
};

VocoderFrames MakeFrames(std::uint32_t count, float level, float f0, float noise)
{
    VocoderFrames frames;
    frames.m_count = count;
    frames.m_spectrum = {25, std::vector<float>(25 * count)};
    frames.m_logF0 = {1, std::vector<float>(count, f0 > 0 ? std::log(f0) : 0)};
    frames.m_bands = {5, std::vector<float>(5 * count, noise)};
    frames.m_voiced.assign(count, f0 > 0);
    for (std::uint32_t t = 0; t < count; ++t)
        frames.m_spectrum.Row(t)[0] = std::log(level);
    return frames;
}

std::vector<std::int16_t> Speak(const Settings& settings, VocoderFrames frames)
{
    const std::unique_ptr<IVocoder> vocoder = CreateVocoder(settings.arbiter, frames);
    std::vector<std::int16_t> samples;
    std::int16_t block[80];
    while (const int written = vocoder ? vocoder->GetFrame(block, 80) : 0)
        samples.insert(samples.end(), block, block + written);
    return samples;
}

double Rms(const std::vector<std::int16_t>& samples)
{
    double power = 0;
    for (const double sample : samples)
        power += sample * sample;
    return std::sqrt(power / static_cast<double>(samples.size()));
}

// How much samples resemble those `lag` before them, up to 1.
double Likeness(const std::vector<std::int16_t>& samples, std::size_t lag)
{
    double product = 0, power = 0;
    for (std::size_t i = lag; i < samples.size(); ++i)
    {
        product += double(samples[i]) * samples[i - lag];
        power += double(samples[i]) * samples[i];
    }
    return product / power;
}

}

TEST(Vocoder, KeepsTheLevelOfTheSpectrum)
{
    struct Case { const char* why; float f0, rms; int rate, length; };
    for (const Case& c : {Case{"a hiss", 0, 990, 16000, 512},
                          {"a voice", 100, 994, 16000, 512},
                          {"a longer transform", 100, 994, 16000, 1024},
                          {"another rate", 150, 994, 24000, 1024}})
        for (const int type : {5, 6, 7, 8, 11})
        {
            Settings settings;
            settings.control.m_vocoder = type;
            settings.control.m_sampling_rate = c.rate;
            settings.control.m_fft_length = c.length;
            const std::vector<std::int16_t> samples = Speak(settings, MakeFrames(400, 1000, c.f0, -40));
            ASSERT_EQ(samples.size(), 32000u);
            EXPECT_NEAR(Rms(samples), c.rms, 0.03 * c.rms) << c.why << ", type " << type;
        }
}

TEST(Vocoder, MixesPulsesAndNoiseByBand)
{
    struct Case { const char* why; float noise, offset, bandOffset; double likeness; };
    for (const Case& c : {Case{"pulses", -40, 0, 0, 0.99},
                          {"half of the power each", -7, 0, 0, 0.51},
                          {"noise", 0, 0, 0, 0},
                          {"the voice's offset", -40, 40, 0, 0},
                          {"an offset for each band", 0, 0, -40, 0.99}})
        for (const int type : {5, 7})
        {
            Settings settings;
            settings.control.m_vocoder = type;
            settings.control.m_noise_offset = c.offset;
            settings.control.m_has_band_offsets = 1;
            settings.control.m_band_offset_count = 5;
            settings.control.m_band_offsets.fill(c.bandOffset);
            VocoderFrames frames = MakeFrames(400, 1000, 100, c.noise);
            for (std::uint32_t t = 0; t < frames.m_count; ++t)
                frames.m_spectrum.Row(t)[1] = 2;  // low frequencies, where pulses are alike
            EXPECT_NEAR(Likeness(Speak(settings, std::move(frames)), 160), c.likeness, 0.05) << c.why;
        }
}

TEST(Vocoder, AppliesTheVoicesSettings)
{
    struct Case { const char* why; void (*change)(_TypeCtrlParam&); double rms; };
    for (const Case& c : {Case{"gain", [](_TypeCtrlParam& p) { p.m_gain = 2; }, 2000},
                          {"an equaliser for half the bins",
                           [](_TypeCtrlParam& p) {
                               p.m_has_equaliser = 1;
                               p.m_equaliser_count = 128;
                               p.m_equaliser.fill(std::log(2.0f));
                           },
                           1000 * std::sqrt(2.5)},
                          {"not above the silence level", [](_TypeCtrlParam& p) { p.m_silence_level = std::log(1000.0f); }, 0},
                          {"too loud for 16 bits", [](_TypeCtrlParam& p) { p.m_gain = 1e9f; }, 32766.5},
                          {"a damaged gain", [](_TypeCtrlParam& p) { p.m_gain = std::nanf(""); }, 0}})
        for (const int type : {5, 7})
        {
            Settings settings;
            settings.control.m_vocoder = type;
            c.change(settings.control);
            const std::vector<std::int16_t> samples = Speak(settings, MakeFrames(400, 1000, 0, 0));
            EXPECT_NEAR(Rms(samples), c.rms, 0.04 * c.rms) << c.why << ", type " << type;
            const auto [least, most] = std::ranges::minmax(samples);
            EXPECT_TRUE(least >= -32767 && most <= 32766) << c.why;
        }
}

TEST(Vocoder, SpeaksWholeFramesWhateverTheBlock)
{
    Settings settings;
    settings.control.m_frame_period = 75;
    EXPECT_EQ(Speak(settings, MakeFrames(7, 1000, 0, 0)).size(), 525u);
    EXPECT_EQ(Speak(settings, MakeFrames(0, 1000, 0, 0)).size(), 0u);
    settings.control.m_frame_period = 2000;  // longer than a wave
    EXPECT_EQ(Speak(settings, MakeFrames(7, 1000, 0, 0)).size(), 14000u);
}

// A damaged voice may hold any number. This finds overflows when built with the
// sanitizers.
TEST(Vocoder, SurvivesDamagedNumbers)
{
    std::mt19937 random(1);
    const auto damaged = [&] {
        constexpr float kNumbers[] = {0, 30, -30, 1e30f, -1e30f, INFINITY, -INFINITY, NAN};
        return random() % 2 ? kNumbers[random() % std::size(kNumbers)] : std::bit_cast<float>(static_cast<std::uint32_t>(random()));
    };
    for (int round = 0; round < 60; ++round)
    {
        Settings settings;
        settings.control.m_vocoder = round % 2 ? 5 : 7;
        settings.control.m_fft_length = round % 3 ? 512 : 1024;
        settings.control.m_has_equaliser = settings.control.m_has_band_offsets = 1;
        settings.control.m_equaliser_count = 513;
        settings.control.m_band_offset_count = 5;
        for (float* number : {&settings.control.m_gain, &settings.control.m_noise_offset, &settings.arbiter.m_pitch, &settings.arbiter.m_spectrum})
            *number = damaged();
        VocoderFrames frames = MakeFrames(20, 1000, round % 4 < 2 ? 100 : 0, -10);
        for (std::vector<float>* numbers : {&frames.m_spectrum.m_values, &frames.m_logF0.m_values, &frames.m_bands.m_values})
            std::ranges::generate(*numbers, damaged);
        if (round % 5 == 0)
            std::ranges::generate(settings.control.m_equaliser, damaged);
        EXPECT_EQ(Speak(settings, std::move(frames)).size(), 1600u);
    }
}

TEST(Vocoder, UndoesTheFrequencyWarping)
{
    // The cepstrum (0, 1) on a scale warped by 0.42 is this one on a linear scale.
    const Settings settings;
    const auto* const constant = IVocoderConstant_float::GetVocoderConstant(16000, 512);
    const CEnvelope<FloatNumbers> envelope(*constant, 0.42f, 2, settings.control);
    const float warped[] = {0, 1};
    float amplitude[257], phase[257];
    envelope.Compute(warped, amplitude, phase);
    for (const int k : {0, 10, 100, 256})
    {
        double expected = -0.42, minimumPhase = 0;
        for (int n = 1; n < 30; ++n)
        {
            const double c = 0.8236 * std::pow(0.42, n - 1), angle = 2 * M_PI * k * n / 512;
            expected += c * std::cos(angle);
            minimumPhase -= c * std::sin(angle);
        }
        EXPECT_NEAR(amplitude[k], expected, 1e-3) << k;
        EXPECT_NEAR(phase[k], minimumPhase, 1e-3) << k;
    }
}

TEST(Vocoder, WarpsAsTheVoiceChoiceSays)
{
    const auto speak = [](std::uint32_t other, float warping) {
        Settings settings;
        settings.arbiter.m_alt_warping = other;
        settings.arbiter.m_spectrum = warping;
        VocoderFrames frames = MakeFrames(20, 1000, 100, -40);
        for (std::uint32_t t = 0; t < frames.m_count; ++t)
            frames.m_spectrum.Row(t)[1] = 1;
        return Speak(settings, std::move(frames));
    };
    EXPECT_EQ(speak(1, 0.42f), speak(0, 0.24f));
    EXPECT_NE(speak(0, 0.42f), speak(0, 0.24f));
}

TEST(PitchMarks, BridgeGapsInVoicing)
{
    const auto periods = [](std::vector<float> f0) {
        Settings settings;
        VocoderFrames frames = MakeFrames(static_cast<std::uint32_t>(f0.size()), 10, 0, 0);
        for (std::size_t t = 0; t < f0.size(); ++t)
        {
            frames.m_voiced[t] = f0[t] > 0;
            frames.m_logF0.m_values[t] = f0[t] > 0 ? std::log(f0[t]) : 0;
        }
        const CPitchMarks marks(settings.arbiter, frames);
        return frames.m_logF0.m_values;
    };
    // The longest bridge wins: it also replaces what was voiced before.
    const std::vector<float> bridged = periods({100, 0, 200, 200, 200});
    EXPECT_NEAR(bridged[1], 140, 0.1);
    EXPECT_NEAR(bridged[2], 120, 0.1);
    EXPECT_NEAR(bridged[3], 100, 0.1);
    EXPECT_EQ(periods({100, 0, 0, 0, 0, 100})[2], 80);
}

TEST(PitchMarks, FollowThePitchControls)
{
    struct Case { const char* why; std::uint32_t follow; float f0, offset, period; };
    for (const Case& c : {Case{"as the voice has it", 1, 100, 0, 160}, {"higher", 1, 100, 60, 100}, {"at most 800 Hz", 1, 1000, 0, 20},
                          {"at least 60 Hz", 1, 100, -90, 16000 / 60.0f}, {"monotone", 0, 200, 0, 16000 / 120.0f},
                          {"monotone and higher", 0, 200, 40, 100}, {"monotone, at least 60 Hz", 0, 200, -500, 16000 / 60.0f}})
    {
        Settings settings;
        settings.arbiter.m_follow_pitch = c.follow;
        settings.arbiter.m_pitch = c.offset;
        VocoderFrames frames = MakeFrames(3, 10, c.f0, 0);
        const CPitchMarks marks(settings.arbiter, frames);
        EXPECT_NEAR(frames.m_logF0.m_values[1], c.period, 0.01) << c.why;
    }
}

TEST(PitchMarks, StartAVoicedStretchWithItsFrame)
{
    Settings settings;
    settings.control.m_frame_period = 100;
    VocoderFrames frames = MakeFrames(20, 10, 130, 0);
    std::fill_n(frames.m_voiced.begin(), 5, std::uint8_t{0});
    CPitchMarks marks(settings.arbiter, frames);
    PitchMark mark = marks.Next();
    while (!mark.voiced)
        mark = marks.Next();
    EXPECT_EQ(mark.sample, 501);
    EXPECT_EQ(mark.frame, 5u);
}

TEST(PitchMarks, AlwaysComeToAnEnd)
{
    // Offsets that would make the period negative.
    for (const std::uint32_t follow : {0u, 1u})
    {
        Settings settings;
        settings.arbiter.m_follow_pitch = follow;
        settings.arbiter.m_pitch = -500;
        VocoderFrames frames = MakeFrames(50, 10, 120, 0);
        CPitchMarks marks(settings.arbiter, frames);
        int count = 0;
        while (!marks.AtEnd() && count < 5000)
        {
            marks.Next();
            ++count;
        }
        EXPECT_LT(count, 5000);
    }
}

template<class Numbers>
double TransformThereAndBack(std::size_t size)
{
    constexpr double kOne = std::is_same_v<Numbers, FloatNumbers> ? 1 : 1 << 18;
    const CRealFft<Numbers> fft(size);
    std::mt19937 random(1);
    std::vector<typename Numbers::Value> signal(size), back(size), re(size / 2 + 1), im(size / 2 + 1);
    for (auto& value : signal)
        value = static_cast<typename Numbers::Value>((random() % 1000 / 500.0 - 1) * kOne);
    fft.Forward(signal.data(), re.data(), im.data());
    fft.Inverse(re.data(), im.data(), back.data());
    double error = 0;
    for (const std::size_t k : {std::size_t{0}, std::size_t{3}, size / 2})
    {
        std::complex<double> sum;
        for (std::size_t i = 0; i < size; ++i)
            sum += std::polar<double>(1, -2 * M_PI * static_cast<double>(i * k) / static_cast<double>(size)) * double(signal[i]);
        error = std::max(error, std::abs(sum - std::complex<double>(re[k], im[k])) / kOne);
    }
    for (std::size_t i = 0; i < size; ++i)
        error = std::max(error, std::abs(double(back[i]) / size - double(signal[i])) / kOne);
    return error;
}

TEST(Fft, TransformsThereAndBack)
{
    for (const std::size_t size : {512u, 1024u})
    {
        EXPECT_LT(TransformThereAndBack<FloatNumbers>(size), 1e-4);
        EXPECT_LT(TransformThereAndBack<FixedNumbers>(size), 1e-3);
    }
}
