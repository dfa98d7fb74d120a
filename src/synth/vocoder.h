// Vocoders turn trajectories of spectrum, pitch and noise into samples, one pitch
// period (or, unvoiced, one frame) at a time.
#pragma once

#include "config/config.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace qlv::synth {

// Rows of equal width, one a frame.
struct FrameMatrix
{
    std::uint32_t m_width = 0;
    std::vector<float> m_values;

    float* Row(std::uint32_t frame) { return &m_values[std::size_t{frame} * m_width]; }
    const float* Row(std::uint32_t frame) const { return &m_values[std::size_t{frame} * m_width]; }
};

struct VocoderFrames
{
    std::uint32_t m_count = 0;
    FrameMatrix m_spectrum;              // mel-cepstrum
    FrameMatrix m_logF0;                 // natural log of Hz; 0 where unvoiced
    FrameMatrix m_bands;                 // noise in dB by band
    std::vector<std::uint8_t> m_voiced;  // 1 or 0 for each frame
};

class IVocoder
{
public:
    virtual ~IVocoder() = default;

    // Writes up to `count` samples and answers how many; 0 once the chunk is done.
    virtual int GetFrame(std::int16_t* samples, int count) = 0;
};

// The vocoder that the control parameters name, ready to speak; null if the voice
// names none, or a rate or FFT length that no vocoder has. Changes the frames, which
// must outlive the vocoder.
std::unique_ptr<IVocoder> CreateVocoder(const _sTypeArbiter& arbiter, VocoderFrames& frames);

}
