// Takes the speech of one task as its port writes it: cuts the silence in front of it to a
// fixed length, applies the voice's gain, and passes chunks of equal size on.
#pragma once

#include "unitsel/service/audio/audio_tunnel.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

namespace qlv::unitsel {

class CTaskSink
{
public:
    static constexpr std::size_t kChunk = 960;
    static constexpr std::size_t kLongestSilence = 239999;  // that is cut; also the longest lead-in

    // Samples up to the threshold on either side of 0 are silence.
    void Begin(float gain, std::int32_t leadIn, std::int16_t threshold);
    void Write(std::span<const std::int16_t> samples, AudioTunnel& out);

    // At the end of a sentence: what is left becomes a chunk, with zeros behind it.
    void Finish(AudioTunnel& out);

private:
    void Append(std::span<const std::int16_t> samples, AudioTunnel& out);
    void LeadIn(AudioTunnel& out);
    void Send(AudioTunnel& out);

    float m_gain = 1;
    std::size_t m_leadIn = 0;
    std::int16_t m_threshold = 0;
    bool m_trims = false;                            // nothing but silence came yet
    std::size_t m_heldCount = 0;
    std::size_t m_pendingCount = 0;
    std::array<std::int16_t, kChunk> m_pending;
    std::array<std::int16_t, kLongestSilence> m_held;  // the silence so far
};

}
