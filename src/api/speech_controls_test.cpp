#include "api/engine.h"

#include <gtest/gtest.h>

using namespace qlv;

TEST(SpeechControls, PercentagesBecomeWhatTheEngineCounts)
{
    struct Case
    {
        _eTypeEngine engine;
        std::int32_t pitch, spectrum, speed;  // in percent
        float pitchValue, spectrumValue, speedValue;
    };
    constexpr Case kCases[] = {
        {ENGINE_statistical, 100, 100, 100, 20, 0.45f, 1},
        {ENGINE_statistical, 150, 200, 200, 70, 0.5125f, 0.7f},
        {ENGINE_statistical, -1, -1, -1, -80, 0.3875f, 3.6f},
        {ENGINE_statistical, 999, 999, 999, 320, 0.5125f, 0.39f},
        {ENGINE_korean, 100, 100, 120, 20, 0.45f, 1},     // the next lower speed
        {ENGINE_korean, 100, 100, 360, 20, 0.45f, 0.45f},
        {ENGINE_korean, 100, 100, 41, 20, 0.45f, 1.8f},
        {ENGINE_korean, 100, 100, 40, 20, 0.45f, 2.4f},   // below the slowest speed a step per 20 %
        {ENGINE_unit_selection, 200, 100, 200, 1.66f, 100, 1.3f},
        {ENGINE_unit_selection, 50, 30, 50, 0.5f, 30, 0.5f},
    };
    for (const Case& c : kCases)
    {
        api::CEngine engine;
        _sTypeArbiter& arbiter = *engine.GetConfig().GetArbiter();
        arbiter.m_engine = c.engine;
        engine.GetConfig().GetCtrlParam()->m_pitch = 20;
        EXPECT_EQ(engine.VoiceControl(c.pitch, c.spectrum, c.speed), 0u);
        const std::string what = std::to_string(c.engine) + " at " + std::to_string(c.speed) + " %";
        EXPECT_FLOAT_EQ(arbiter.m_pitch, c.pitchValue) << what;
        EXPECT_FLOAT_EQ(arbiter.m_spectrum, c.spectrumValue) << what;
        EXPECT_FLOAT_EQ(arbiter.m_speed, c.speedValue) << what;
    }
}

TEST(SpeechControls, SingleControls)
{
    api::CEngine engine;
    _sTypeArbiter& arbiter = *engine.GetConfig().GetArbiter();
    engine.SetSpeechSpeed(8);
    EXPECT_EQ(arbiter.m_speed, 0.39f);
    engine.SetSpeechSpeed(9);
    EXPECT_EQ(arbiter.m_speed, 1.0f);

    struct Case { std::uint32_t type, followPitch, altWarping; };
    for (const Case& c : {Case{200, 0, 0}, {100, 1, 1}, {7, 1, 0}})
    {
        engine.VoiceSelect(c.type);
        EXPECT_EQ(arbiter.m_follow_pitch, c.followPitch) << c.type;
        EXPECT_EQ(arbiter.m_alt_warping, c.altWarping) << c.type;
    }

    engine.SetFramePeriod(0);
    EXPECT_EQ(engine.GetFramePeriod(), 1);
    engine.SetFramePeriod(9999);
    EXPECT_EQ(engine.GetFramePeriod(), 2000);
}
