// Walks through a chunk from one pitch mark to the next: a pitch period further
// where speech is voiced, a frame where it isn't. The vocoders add a wave at each.
#pragma once

#include "config/config.h"
#include "synth/vocoder.h"
#include "synth/vocoder_constant.h"

namespace qlv::synth {

struct PitchMark
{
    int sample;         // where the wave is added, from 1
    float fraction;     // what rounding took from the mark's position
    std::uint32_t frame;
    bool voiced;
    float period;       // samples to the next mark
    bool silent;
};

class CPitchMarks
{
public:
    // Replaces log F0 by periods and closes gaps in voicing of up to three frames.
    CPitchMarks(const _sTypeArbiter& arbiter, VocoderFrames& frames);

    std::int64_t SampleCount() const { return m_samples; }

    // The last wave fades out inside the chunk.
    bool AtEnd() const { return m_position >= static_cast<double>(m_samples - m_waveLength) - 10; }

    // Samples before this one are final.
    std::int64_t NextSample() const { return static_cast<std::int64_t>(m_position + 0.5); }

    PitchMark Next();

private:
    float& Period(std::uint32_t frame) { return m_frames.m_logF0.m_values[frame]; }
    void CloseGaps();
    std::uint32_t FrameAt(double position) const;

    VocoderFrames& m_frames;
    float m_silenceLevel;
    int m_framePeriod;
    int m_waveLength;
    std::int64_t m_samples;
    double m_position = 1;
};

}
