// The host's wishes for speed, pitch and timbre, as the engines count them.
#include "api/engine.h"

#include <algorithm>
#include <array>

namespace qlv::api {
namespace {

// The speeds that a voice names, in percent.
constexpr std::array kSpeeds = {60, 80, 100, 150, 200, 250, 300, 350, 400};
constexpr std::size_t kNormalSpeed = 2;

// Speeds between the voice's own take the next lower one; below the lowest the line
// through the two lowest goes on in steps of 20 %.
float SpeedOf(const std::array<float, kSpeeds.size()>& speeds, std::int32_t percent)
{
    percent = std::clamp(percent, 0, kSpeeds.back());
    if (percent < kSpeeds.front())
        return speeds[0] + (speeds[1] - speeds[0]) * static_cast<float>((percent - kSpeeds[0]) / 20);
    return speeds[static_cast<std::size_t>(std::ranges::upper_bound(kSpeeds, percent) - kSpeeds.begin()) - 1];
}

// Above 100 % a ratio grows by `numerator` / `denominator` of the wish.
float RatioOf(std::int64_t percent, std::int64_t numerator, std::int64_t denominator)
{
    if (percent > 100)
        percent = (percent - 100) * numerator / denominator + 100;
    return static_cast<float>(percent) / 100;
}

}

void CEngine::SetSpeechSpeed(std::uint32_t level)
{
    const auto& speeds = m_config.GetCtrlParam()->m_speeds;
    m_config.GetArbiter()->m_speed = speeds[level < speeds.size() ? level : kNormalSpeed];
}

std::uint32_t CEngine::VoiceControl(std::int32_t pitch, std::int32_t spectrum, std::int32_t speed)
{
    m_percentages = {pitch, spectrum, speed};
    ApplyPercentages();
    return 0;
}

void CEngine::ApplyPercentages()
{
    const auto [pitch, spectrum, speed] = m_percentages;
    const _TypeCtrlParam& voice = *m_config.GetCtrlParam();
    _sTypeArbiter& arbiter = *m_config.GetArbiter();
    if (arbiter.m_engine == ENGINE_statistical || arbiter.m_engine == ENGINE_korean)
    {
        arbiter.m_speed = SpeedOf(voice.m_speeds, speed);
        arbiter.m_pitch = voice.m_pitch + static_cast<float>(std::clamp(pitch, 0, 400) - 100);
        arbiter.m_spectrum = voice.m_spectrum + static_cast<float>(std::clamp(spectrum, 0, 200) - 100) / 1600;
    }
    else
    {
        arbiter.m_speed = RatioOf(speed, 3, 10);
        arbiter.m_pitch = RatioOf(pitch, 2, 3);
        arbiter.m_spectrum = static_cast<float>(spectrum);
    }
}

void CEngine::VoiceSelect(std::uint32_t type)
{
    constexpr std::uint32_t kOtherTimbre = 100, kMonotone = 200;
    m_config.GetArbiter()->m_follow_pitch = type != kMonotone;
    m_config.GetArbiter()->m_alt_warping = type == kOtherTimbre;
}

void CEngine::SetCtrlParam_SpeechSpeed(float offset)
{
    m_config.GetArbiter()->m_speed = m_config.GetCtrlParam()->m_speeds[kNormalSpeed] + offset;
}

void CEngine::SetCtrlParam_Pitch(float offset)
{
    m_config.GetArbiter()->m_pitch = m_config.GetCtrlParam()->m_pitch + offset;
}

void CEngine::SetCtrlParam_Spectrum(float offset)
{
    m_config.GetArbiter()->m_spectrum = m_config.GetCtrlParam()->m_spectrum + offset;
}

void CEngine::SetFramePeriod(std::int32_t samples)
{
    m_config.GetCtrlParam()->m_frame_period = std::clamp(samples, 1, config::kMaxFramePeriod);
}

}
