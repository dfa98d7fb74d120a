// Decodes ITU-T G.722.1 speech: 320 samples at 16 kHz out of frames of 30 words (24 kbit/s).
#pragma once

#include "korean/synth/codec/tables.h"

#include <array>
#include <cstdint>
#include <span>

namespace qlv::g7221 {

// Of each sample, once it leaves the decoder: the standard's own program writes no others.
constexpr std::uint16_t kWrittenBits = 0xfffc;

// What a frame leaves to the next one.
struct DecoderState
{
    std::array<std::int16_t, kSentCoefficients> held{};  // of the last good frame, for a damaged one
    int heldShift = 0;
    std::array<std::int16_t, kFrameSamples / 2> overlap{};
    std::array<std::uint16_t, 4> noise = {1, 1, 1, 1};
};

inline void Reset(DecoderState& state) { state = {}; }

// The samples are those that went into the encoder one frame earlier, so the first frame's are to
// be dropped. A damaged frame repeats the spectrum before it; further ones fade to near silence.
void DecodeFrame(DecoderState& state, std::span<const std::uint16_t, kFrameWords> words,
                 std::span<std::int16_t, kFrameSamples> samples);

}
