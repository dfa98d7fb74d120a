/*
 * Passes speech down a chain of links, each of which can lay its own background under the samples.
 * Blocks go down by writeData, and the count that comes back tells the writer what to offer again.
 * When the resampler converts, it answers for the whole block, since it keeps the untaken output
 * and sends it before the next one. The last link calls the host's functions, copied in open and
 * forgotten in close.
 */
#include "unitsel/service/audio/audio_chain.h"

#include <speex/speex_resampler.h>

#include <algorithm>
#include <new>

namespace qlv::unitsel::AudioDestination {
namespace {

constexpr float kLowestRate = 1000, kHighestRate = 192000;  // that a block may have

std::span<const std::int16_t> Samples(const void* data, std::uint32_t bytes)
{
    return {static_cast<const std::int16_t*>(data), bytes / sizeof(std::int16_t)};
}

// Destinations take what they don't change as void*.
void* Data(std::span<const std::int16_t> samples) { return const_cast<std::int16_t*>(samples.data()); }

}

// ---- TAudioFilter

TAudioFilter::TAudioFilter(float rate, IAudioDestination* next, bool ownsNext)
    : TAudioDestination(rate), m_next(next), m_owned(ownsNext ? next : nullptr) {}

// Runs before m_owned deletes the next link, so the call still finds it. A link that isn't owned
// is closed too and must outlive this one.
TAudioFilter::~TAudioFilter() { m_next->close(); }

std::uint32_t TAudioFilter::writeData(void* data, std::uint32_t bytes, const AudioFormat* format)
{
    return m_next->writeData(Data(Mix(Samples(data, bytes))), bytes, format);
}

// ---- TSpeexResampler

TSpeexResampler::TSpeexResampler(float inputRate, IAudioDestination* next, bool ownsNext, int quality)
    : TAudioFilter(inputRate, next, ownsNext), m_quality(quality), m_inputRate(static_cast<std::uint32_t>(inputRate)),
      m_outputRate(static_cast<std::uint32_t>(next->getFormat()->sampleRate))
{
}

TSpeexResampler::~TSpeexResampler()
{
    if (m_resampler)
        speex_resampler_destroy(m_resampler);
}

std::uint32_t TSpeexResampler::writeData(void* data, std::uint32_t bytes, const AudioFormat* format)
{
    const std::span<const std::int16_t> input = Mix(Samples(data, bytes));
    if (format && format->sampleRate >= kLowestRate && format->sampleRate <= kHighestRate)
        SetInputRate(static_cast<std::uint32_t>(format->sampleRate));
    // Pending samples have to go out first, so even at equal rates a block goes through the buffer
    // until none are left.
    if (m_inputRate == m_outputRate && m_pending == 0)
    {
        const std::uint32_t taken = m_next->writeData(Data(input), bytes, format);
        // Mix moved the background on by the whole block, but the writer offers the rest again: of
        // 4096 bytes with 3000 taken, it goes back 548 samples.
        RewindMix((bytes - std::min(taken, bytes)) / 2);
        return taken;
    }

    constexpr std::size_t kMargin = 256;
    const float estimate = static_cast<float>(input.size()) * static_cast<float>(m_outputRate) / static_cast<float>(m_inputRate);
    // 480 samples from 24000 to 48000 need about 960 places; the margin takes up rounding, and
    // pending samples stand in front.
    const std::size_t room = static_cast<std::size_t>(estimate) + kMargin + m_pending;
    if (m_output.size() < room)
        m_output.resize(room);
    const std::size_t total = m_pending + Convert(input, std::span(m_output).first(room).subspan(m_pending));
    const AudioFormat outputFormat = {1, 2, static_cast<float>(m_outputRate)};
    const std::size_t taken = m_next->writeData(m_output.data(), static_cast<std::uint32_t>(2 * total), &outputFormat) / 2;
    m_pending = total - std::min(taken, total);
    // The untaken end moves to the front, and the next block is converted behind it.
    std::copy_n(m_output.begin() + static_cast<std::ptrdiff_t>(total - m_pending), m_pending, m_output.begin());
    return bytes;
}

void TSpeexResampler::SetInputRate(std::uint32_t rate)
{
    if (rate == m_inputRate)
        return;
    m_inputRate = rate;
    if (m_resampler)
        speex_resampler_set_rate(m_resampler, m_inputRate, m_outputRate);
}

std::size_t TSpeexResampler::Convert(std::span<const std::int16_t> input, std::span<std::int16_t> output)
{
    if (m_inputRate == m_outputRate)
        return static_cast<std::size_t>(std::ranges::copy(input, output.begin()).out - output.begin());
    int error = RESAMPLER_ERR_SUCCESS;
    if (!m_resampler)
        m_resampler = speex_resampler_init(1, m_inputRate, m_outputRate, m_quality, &error);
    auto consumed = static_cast<spx_uint32_t>(input.size());
    auto made = static_cast<spx_uint32_t>(output.size());
    if (m_resampler)
        error = speex_resampler_process_int(m_resampler, 0, input.data(), &consumed, output.data(), &made);
    if (error == RESAMPLER_ERR_ALLOC_FAILED)
        throw std::bad_alloc();
    return error == RESAMPLER_ERR_SUCCESS ? made : 0;
}

// ---- TCustomAudioDestination

TCustomAudioDestination::~TCustomAudioDestination() { TCustomAudioDestination::close(); }

bool TCustomAudioDestination::open(void* target)
{
    m_duration = 0;
    if (target)
        m_target = *static_cast<const CustomAudioTarget*>(target);
    return true;
}

void TCustomAudioDestination::close()
{
    // Comes before the target is cleared, because a background that plays out still sends its rest
    // to the host.
    setBackground(nullptr, 0, false);
    m_target = {};
}

void TCustomAudioDestination::writeEvent(std::uint32_t id, void* data, long value)
{
    if (isReady() && m_target.plugin.event)
        m_target.plugin.event(m_target.user, id, data, value);
}

std::uint32_t TCustomAudioDestination::writeData(void* data, std::uint32_t bytes, const AudioFormat* format)
{
    if (!data)
        return 0;
    const std::span<const std::int16_t> samples = Mix(Samples(data, bytes));
    const auto write = isReady() ? m_target.plugin.write : nullptr;
    // Without a ready host or a write function all counts as taken, so that writers go on. An
    // answer above the offer is cut to it.
    const std::uint32_t taken = write ? std::min(write(m_target.user, samples.data(), bytes, format), bytes) : bytes;
    if (format)
    {
        // 4800 bytes of 2-byte samples at 24000 are 0.1 seconds.
        m_duration += static_cast<float>(taken) / (static_cast<float>(format->bytesPerSample) * format->sampleRate);
        RewindMix((bytes - taken) / 2);
    }
    return taken;
}

}
