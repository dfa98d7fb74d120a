#include "korean/synth/utilities/speech_stream.h"

#include "korean/synth/codec/decoder.h"

#include <array>
#include <cstring>

namespace qlv::korean {

std::vector<std::int16_t> g722_1_decoding(std::span<const std::byte> stream)
{
    using namespace g7221;
    std::vector<std::int16_t> output;
    DecoderState state;
    for (std::size_t start = 0; start + kFrameBytes <= stream.size(); start += kFrameBytes)
    {
        std::array<std::uint16_t, kFrameWords> words;
        std::memcpy(words.data(), &stream[start], kFrameBytes);
        std::array<std::int16_t, kFrameSamples> samples;
        DecodeFrame(state, words, samples);
        if (start > 0)
            for (const std::int16_t sample : samples)
                output.push_back(static_cast<std::int16_t>(sample & kWrittenBits));
    }
    return output;
}

}
