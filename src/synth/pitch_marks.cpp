#include "synth/pitch_marks.h"

#include <algorithm>
#include <cmath>

namespace qlv::synth {

CPitchMarks::CPitchMarks(const _sTypeArbiter& arbiter, VocoderFrames& frames)
    : m_frames(frames), m_silenceLevel(arbiter.m_ctrl_param->m_silence_level),
      m_framePeriod(arbiter.m_ctrl_param->m_frame_period), m_waveLength(arbiter.m_ctrl_param->m_fft_length),
      m_samples(std::int64_t{frames.m_count} * m_framePeriod)
{
    constexpr float kMonotone = 120.0f, kLeastF0 = 60.0f, kMostF0 = 800.0f;

    const auto rate = static_cast<float>(arbiter.m_ctrl_param->m_sampling_rate);
    for (std::uint32_t t = 0; t < frames.m_count; ++t)
    {
        const float f0 = (arbiter.m_follow_pitch ? std::exp(Period(t)) : kMonotone) + arbiter.m_pitch;
        Period(t) = frames.m_voiced[t] ? rate / Bounded(f0, kLeastF0, kMostF0) : static_cast<float>(m_framePeriod);
    }
    CloseGaps();
}

void CPitchMarks::CloseGaps()
{
    constexpr std::uint32_t kLongestGap = 3;

    std::vector<std::uint8_t>& voiced = m_frames.m_voiced;
    const std::uint32_t count = m_frames.m_count;
    if (count <= 2)
        return;
    for (std::uint32_t t = 1; t + 1 < count; ++t)
        // A longer bridge, where there is one, replaces a shorter.
        if (voiced[t - 1] && !voiced[t])
            for (std::uint32_t gap = 1; gap <= kLongestGap && t + gap < count; ++gap)
                if (voiced[t + gap])
                    for (std::uint32_t i = 0; i < gap; ++i)
                    {
                        const float share = static_cast<float>(i + 1) / static_cast<float>(gap + 1);
                        voiced[t + i] = 1;
                        Period(t + i) = share * Period(t + gap) + (1 - share) * Period(t - 1);
                    }
}

std::uint32_t CPitchMarks::FrameAt(double position) const
{
    const double sample = std::floor(position + 0.5) - 1;
    const double frame = sample > static_cast<double>(m_samples - m_framePeriod) ? m_frames.m_count
                                                                                 : sample / m_framePeriod + 1;
    return std::clamp<std::uint32_t>(static_cast<std::uint32_t>(frame + 0.5), 1, m_frames.m_count) - 1;
}

PitchMark CPitchMarks::Next()
{
    PitchMark mark;
    mark.sample = static_cast<int>(m_position + 0.5);
    mark.fraction = static_cast<float>(m_position - mark.sample);
    mark.frame = FrameAt(m_position);
    mark.voiced = m_frames.m_voiced[mark.frame];
    mark.period = Period(mark.frame);
    mark.silent = !(*m_frames.m_spectrum.Row(mark.frame) > m_silenceLevel);
    if (mark.voiced)
    {
        // The period halfway to the next mark.
        const std::uint32_t next = FrameAt(m_position + mark.period);
        mark.period = Bounded(Period((mark.frame + next + 1) / 2), kLeastPeriod, kMostPeriod);
    }
    const double before = m_position;
    m_position += mark.period;
    if (!mark.voiced)
        // The first pulse of a voiced stretch falls on the start of its frame.
        if (const std::uint32_t next = FrameAt(m_position); m_frames.m_voiced[next])
            m_position = std::max(before + 1, static_cast<double>(next) * m_framePeriod + 1);
    return mark;
}

}
