// Codes recorded speech for src/korean/synth/codec/decoder.h.
#pragma once

#include "korean/synth/codec/tables.h"

#include <array>
#include <cstdint>
#include <span>

namespace qlv::datakit {

using CodedFrame = std::array<std::uint16_t, g7221::kFrameWords>;

// Takes one sound, frame by frame. The decoder gives its samples one frame late: fill up the last
// frame with zeros and code another one behind it.
class CSpeechEncoder
{
public:
    CodedFrame Encode(std::span<const std::int16_t, g7221::kFrameSamples> samples);

private:
    std::array<std::int16_t, g7221::kFrameSamples> m_before{};
};

}
