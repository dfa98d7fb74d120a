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

namespace qlv::koreanvoice {

// What the joining of units adds to default speech: recordings are spoken more slowly and more
// quietly, so that the voice comes out as it went in.
constexpr float kSlower = 35.0f / 32, kQuieter = 1 / 1.5f;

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
    explicit CSpeaker(const std::string& voice);

    Recording Speak(std::span<const std::string> labels);

private:
    config::CProperty m_properties;
    config::CConfig m_config{&m_properties};
    frontend::CLabel m_labels{&m_config};
    synth::CModel m_model{&m_config};
    synth::CSstream m_states{&m_config, &m_model, &m_labels};
    synth::CPstream m_parameters{&m_config, &m_model, &m_states};
    synth::CGstream m_waves{&m_config, &m_parameters};
};

}
