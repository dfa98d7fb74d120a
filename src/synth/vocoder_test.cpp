#include "synth/envelope.h"
#include "synth/pitch_marks.h"
#include "synth/vocoder.h"

#include <gtest/gtest.h>

#include <cmath>
#include <complex>
#include <random>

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

}

TEST(Vocoder, KeepsTheLevelOfTheSpectrum)
{
    struct Case { float f0, rms; };
    for (const Case& c : {Case{0, 990}, {100, 994}})
        for (const int type : {5, 7, 11})
        {
            Settings settings;
            settings.control.m_vocoder = type;
            VocoderFrames frames = MakeFrames(400, 1000, c.f0, -40);
            const std::unique_ptr<IVocoder> vocoder = CreateVocoder(settings.arbiter, frames);
            ASSERT_TRUE(vocoder);
            std::int16_t block[80];
            double power = 0;
            int count = 0;
            for (int written = 0; (written = vocoder->GetFrame(block, 80)) > 0; count += written)
                for (int i = 0; i < written; ++i)
                    power += double(block[i]) * block[i];
            EXPECT_EQ(count, 32000);
            EXPECT_NEAR(std::sqrt(power / count), c.rms, 0.03 * c.rms) << c.f0 << " type " << type;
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
    EXPECT_NEAR(periods({1000, 1000, 1000})[0], 20, 0.01);  // at most 800 Hz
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
