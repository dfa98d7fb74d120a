// The statistical voice that reads the sentences for the recorded one.
#pragma once

#include "config/config.h"
#include "config/property.h"
#include "frontend/labels/label.h"
#include "synth/streams.h"

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace qlv::recording {

// How the sentences are read. What the Korean engine adds when it joins units is left out here:
// recordings are slower and quieter, so that the voice comes out as it went in.
struct Manner
{
    _eTypeLanguage language = LANGUAGE_ko_KR;
    float slower = 35.0f / 32;
    float quieter = 1 / 1.5f;
    float lower = 0;                   // Hz
    float darker = 0;                  // 0.06: as if the throat were a sixth longer
};

constexpr std::size_t kFrameSamples = 80;  // 5 ms at 16 kHz
constexpr std::size_t kCepstrum = 24;  // without the loudness
struct Frame
{
    float pitch = 0;                   // Hz; 0 unvoiced
    std::array<float, kCepstrum> cepstrum{};
};

struct Recording
{
    std::vector<std::int16_t> samples;
    std::vector<Frame> frames;
    std::vector<std::size_t> ends;     // of each label, in frames

    // The waves come a little later than their frames.
    static constexpr std::size_t kLag = 256;
};

class CSpeaker
{
public:
    // `voice` is the path that the voice's files begin with. Throws std::runtime_error when it
    // can't be loaded.
    explicit CSpeaker(const std::string& voice, const Manner& manner = {});

    Recording Speak(std::span<const std::string> labels);

private:
    Manner m_manner;
    config::CProperty m_properties;
    config::CConfig m_config{&m_properties};
    frontend::CLabel m_labels{&m_config};
    synth::CModel m_model{&m_config};
    synth::CSstream m_states{&m_config, &m_model, &m_labels};
    synth::CPstream m_parameters{&m_config, &m_model, &m_states};
    synth::CGstream m_waves{&m_config, &m_parameters};
};

}
