#include "unitsel/service/task_sink.h"

#include <algorithm>
#include <cmath>

namespace qlv::unitsel {

void CTaskSink::Begin(float gain, std::int32_t leadIn, std::int16_t threshold)
{
    m_gain = std::isfinite(gain) ? gain : 1;
    m_leadIn = std::min(static_cast<std::size_t>(std::max(leadIn, 0)), kLongestSilence);
    m_threshold = threshold;
    m_trims = true;
    m_heldCount = m_pendingCount = 0;
}

void CTaskSink::Write(std::span<const std::int16_t> samples, AudioTunnel& out)
{
    if (m_trims)
    {
        const auto isLoud = [this](int sample) { return sample > m_threshold || sample < -m_threshold; };
        const auto room = samples.first(std::min(samples.size(), m_held.size() - m_heldCount));
        const auto silence = static_cast<std::size_t>(std::ranges::find_if(room, isLoud) - room.begin());
        std::ranges::copy(samples.first(silence), m_held.begin() + static_cast<std::ptrdiff_t>(m_heldCount));
        m_heldCount += silence;
        samples = samples.subspan(silence);
        if (samples.empty())
            return;
        m_trims = false;
        LeadIn(out);
    }
    Append(samples, out);
}

void CTaskSink::LeadIn(AudioTunnel& out)
{
    constexpr std::array<std::int16_t, kChunk> kZeros = {};

    const std::size_t kept = std::min(m_heldCount, m_leadIn);
    for (std::size_t zeros = m_leadIn - kept; zeros > 0; zeros -= std::min(zeros, kChunk))
        Append(std::span(kZeros).first(std::min(zeros, kChunk)), out);
    Append(std::span(m_held).subspan(m_heldCount - kept, kept), out);
}

// A full chunk waits for the next sample: it may be the last one.
void CTaskSink::Append(std::span<const std::int16_t> samples, AudioTunnel& out)
{
    while (!samples.empty())
    {
        if (m_pendingCount == kChunk)
            Send(out);
        const std::size_t count = std::min(samples.size(), kChunk - m_pendingCount);
        std::ranges::copy(samples.first(count), m_pending.begin() + static_cast<std::ptrdiff_t>(m_pendingCount));
        m_pendingCount += count;
        samples = samples.subspan(count);
    }
}

void CTaskSink::Finish(AudioTunnel& out)
{
    if (m_pendingCount > 0)
        Send(out);
}

void CTaskSink::Send(AudioTunnel& out)
{
    constexpr float kLimit = 32766;

    std::fill(m_pending.begin() + static_cast<std::ptrdiff_t>(m_pendingCount), m_pending.end(), std::int16_t{0});
    for (std::int16_t& sample : m_pending)
        sample = static_cast<std::int16_t>(std::clamp(static_cast<float>(sample) * m_gain, -kLimit, kLimit));
    AppendAudio(&out, m_pending.data(), static_cast<std::int32_t>(m_pending.size()));
    m_pendingCount = 0;
}

}
