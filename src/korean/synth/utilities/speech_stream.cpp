/*
 * Decodes G.722.1 frames into 16-bit samples, with one decoder state carried from frame to frame.
 */
#include <qlv/korean_tools.h>

#include "korean/synth/codec/decoder.h"

#include <algorithm>
#include <array>
#include <span>

std::int32_t g722_1_decoding(std::int32_t bytes, const std::uint16_t* frames, std::int16_t* samples)
{
    using namespace qlv::g7221;

    std::int16_t* end = samples;
    std::array<std::int16_t, kFrameSamples> sound;
    DecoderState state;
    // An incomplete frame at the end is ignored, and a negative size counts as 0.
    for (std::size_t frame = 0, count = static_cast<std::size_t>(std::max(bytes, 0)) / kFrameBytes; frame < count; ++frame)
    {
        DecodeFrame(state, std::span<const std::uint16_t, kFrameWords>(frames + frame * kFrameWords, kFrameWords), sound);
        // The first frame is decoded for the state it leaves behind, but not written.
        for (std::size_t i = 0; frame > 0 && i < sound.size(); ++i)
            *end++ = static_cast<std::int16_t>(sound[i] & kWrittenBits);
    }
    // In bytes, not samples: 3 frames give 2 * 320 samples, so 1280.
    return static_cast<std::int32_t>((end - samples) * std::ptrdiff_t{sizeof *samples});
}
