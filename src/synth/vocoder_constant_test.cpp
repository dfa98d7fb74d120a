#include "synth/vocoder_constant.h"

#include <gtest/gtest.h>

#include <numbers>

using namespace qlv::synth;

TEST(VocoderConstant, HasTheShapesThatVoicesWereMadeFor)
{
    const auto& c = *IVocoderConstant_float::GetVocoderConstant(16000, 1024);
    NoiseCursor cursor;
    const float* const noise = c.gaussian_rand(cursor, 5);
    struct Case { const char* why; double value, expected, tolerance; };
    for (const Case& test : {Case{"lifter, start", c.lifter[0] * 1024, 1, 1e-6},
                             {"lifter, flat", c.lifter[100] * 512, 1, 1e-6},
                             {"lifter, edge", c.lifter[254] * 512, 0.557, 5e-4},
                             {"lifter, behind the edge", c.lifter[257] * 512, 0.420, 5e-4},
                             {"ramp, low", c.ramp[128] / (2 * std::numbers::pi * 128 / 1024), 0.9999, 1e-4},
                             {"ramp, high", c.ramp[400] / (2 * std::numbers::pi * 400 / 1024), 0.907, 5e-4},
                             {"ramp, end", c.ramp[512], 0, 0},
                             {"window, start", c.window[0] * 1024, 0.001007, 1e-6},
                             {"window, edge", c.window[256] * 1024, 0.99056, 1e-5},
                             {"window, mirrored edge", c.window[768] * 1024, 0.99056, 1e-5},
                             {"window, middle", c.window[512] * 1024, 1, 3e-6},
                             {"pulse, far below the fundamental", c.PulseWeights(128)[0], 0.037, 5e-3},
                             {"pulse, half of it", c.PulseWeights(256)[1], 0.4995, 1e-3},
                             {"pulse, the fundamental", c.PulseWeights(256)[3], 0.999, 5e-3},
                             {"noise, first", noise[0], 1.7471114, 1e-6},
                             {"noise, fifth", noise[4], -0.13346548, 1e-6}})
        EXPECT_NEAR(test.value, test.expected, test.tolerance) << test.why;
}

TEST(VocoderConstant, ServesTheKnownRatesAndLengths)
{
    const auto get = IVocoderConstant_fixed::GetVocoderConstant;
    EXPECT_EQ(get(24000, 1024), get(16000, 1024));
    EXPECT_NE(get(24000, 512), get(16000, 512));
    EXPECT_EQ(get(22050, 512), nullptr);
    EXPECT_EQ(get(16000, 256), nullptr);
}

TEST(VocoderConstant, RepeatsNoiseAndPhases)
{
    const auto& c = *IVocoderConstant_float::GetVocoderConstant(16000, 512);
    NoiseCursor cursor;
    const float* const noise = c.gaussian_rand(cursor, 10000);
    const float* const wrapped = c.gaussian_rand(cursor, 400);
    EXPECT_EQ(wrapped[240], noise[0]);
    EXPECT_EQ(*c.gaussian_rand(cursor, 1), noise[160]);
    const float* const phases = c.mmz(cursor);
    EXPECT_NE(c.mmz(cursor)[200], phases[200]);
    for (int i = 2; i < kPhaseTables; ++i)
        c.mmz(cursor);
    EXPECT_EQ(c.mmz(cursor), phases);
}

TEST(VocoderConstant, BoundsWhatItLooksUp)
{
    const auto& real = *IVocoderConstant_float::GetVocoderConstant(16000, 512);
    const auto& fixed = *IVocoderConstant_fixed::GetVocoderConstant(16000, 512);
    constexpr std::int64_t kOne = 1 << 18;
    EXPECT_EQ(real.exp_ff(-10), real.exp_ff(-3));
    EXPECT_EQ(real.exp_ff(20), real.exp_ff(11.999f));
    EXPECT_EQ(fixed.exp_ff(-10 * kOne), 50);
    EXPECT_EQ(fixed.exp_ff(0), 1024);
    EXPECT_EQ(fixed.exp_ff(20 * kOne), 166327920);
    EXPECT_FLOAT_EQ(real.sqrt_pitch(400), 20);
    EXPECT_EQ(fixed.GetCodebookIndex_SinCos(-1), kSineSteps - 1);
    EXPECT_EQ(fixed.GetCodebookIndex_SinCos(5 * 1647099), 0);
    EXPECT_EQ(real.sine[real.GetCodebookIndex_SinCos(-std::numbers::pi_v<float> / 2)], -1);
}
