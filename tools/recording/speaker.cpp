/*
 * Speaks labels with a statistical voice and keeps the samples, the pitch and cepstrum of each
 * frame, and where each label ends. The constructor loads the voice and then adjusts it to the
 * manner. Speak adds all labels, then takes the states chunk by chunk: each chunk gets its
 * durations, its parameters and last its waves, each made from the one before.
 */
#include "recording/speaker.h"

#include <qlv/qlv.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace qlv::recording {

namespace {

// At the speed of 1 a sound takes nine tenths of its mean length; at lower ones there is no such
// rule.
constexpr float kUsualLength = 0.9f;

}

CSpeaker::CSpeaker(const std::string& voice, const Manner& manner) : m_manner(manner)
{
    _sTypeModelFiles& files = *m_config.GetModelFiles();
    files.m_am = voice + ".am";
    files.m_dt = voice + ".dt";
    files.m_qs = voice + ".qs";
    files.m_cfg = voice + ".cfg";
    m_config.GetArbiter()->m_language = manner.language;
    if (m_config.LoadCtrlParam() != 0 || m_model.Load() != 0)
        throw std::runtime_error("there is no voice " + voice);
    // Pitch and spectrum are changed relative to what they hold after loading, so this can't move
    // up in front of it.
    _sTypeArbiter& arbiter = *m_config.GetArbiter();
    arbiter.m_speed = kUsualLength * manner.slower;
    arbiter.m_pitch -= manner.lower;
    arbiter.m_spectrum += manner.darker;
}

Recording CSpeaker::Speak(std::span<const std::string> labels)
{
    Recording recording;
    for (const std::string& label : labels)
        m_labels.Add(label.c_str());
    m_states.InitializeSilenceData();
    if (m_states.Initialize() != 0)
        throw std::runtime_error("a phrase can't be spoken");
    // Counted in frames over all chunks.
    std::size_t end = 0;
    while (m_states.Step() == 0)
    {
        // A pause between two chunks is spoken in both of them.
        if (!recording.ends.empty())
            recording.ends.pop_back();
        // Each chunk has to begin at the sample of its first frame, whatever the waves before it
        // came to: after 200 frames that is sample 16000.
        recording.samples.resize(end * kFrameSamples);
        const auto durations = m_states.Durations();
        for (std::size_t i = 0; i < durations.size(); ++i)
        {
            end += static_cast<std::size_t>(durations[i]);
            // A label has kStates durations in a row, and only the last one closes it.
            if (i % synth::kStates == synth::kStates - 1)
                recording.ends.push_back(end);
        }
        if (m_parameters.Create() != 0)
            throw std::runtime_error("out of memory");
        for (std::uint32_t i = 0; i < m_parameters.PSTREAM_nFrames(); ++i)
        {
            Frame& frame = recording.frames.emplace_back();
            // The stream holds logarithms. Unvoiced frames keep the 0.
            if (m_parameters.PSTREAM_GetMsdFlag(i))
                frame.pitch = std::exp(m_parameters.PSTREAM_Parameter(1, i, 0)) - m_manner.lower;
            // The first value is the loudness, which Frame leaves out.
            const float* const cepstrum = m_parameters.PSTREAM_pParameters(0, i) + 1;
            std::copy_n(cepstrum, kCepstrum, frame.cepstrum.begin());
        }
        m_waves.Initialize();
        std::int16_t block[QLV_BLOCK_SAMPLES];
        while (m_waves.Step(block) == 0)
            for (const std::int16_t sample : block)
                recording.samples.push_back(static_cast<std::int16_t>(std::lround(m_manner.quieter * static_cast<float>(sample))));
        m_waves.Finalize();
        m_parameters.Free();
    }
    m_states.Finalize();
    m_labels.Finalize();
    return recording;
}

}
