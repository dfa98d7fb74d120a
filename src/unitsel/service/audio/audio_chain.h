// The links behind a port that hands its speech to a host: a resampler, which brings it to
// the rate that the host wants, and the host's own functions.
#pragma once

#include "unitsel/service/audio/audio_destination.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

struct SpeexResamplerState_;

namespace qlv::unitsel::AudioDestination {

// Passes on what comes, with its own background under it.
class TAudioFilter : public TAudioDestination
{
public:
    TAudioFilter(float rate, IAudioDestination* next, bool ownsNext);
    ~TAudioFilter() override;
    TAudioFilter(const TAudioFilter&) = delete;
    TAudioFilter& operator=(const TAudioFilter&) = delete;

    std::uint32_t writeData(void* data, std::uint32_t bytes, const AudioFormat* format) override;
    void Stop() override { m_next->Stop(); }
    bool open(void* argument) override { return m_next->open(argument); }
    void close() override { m_next->close(); }
    float getDuration() override { return m_next->getDuration(); }
    void writeEvent(std::uint32_t id, void* data, long value) override { m_next->writeEvent(id, data, value); }
    bool isReady() override { return m_next->isReady(); }
    const char* getDescription() override { return m_next->getDescription(); }
    void addEventListener(IADEventListener* listener) override { m_next->addEventListener(listener); }
    void removeEventListener(IADEventListener* listener) override { m_next->removeEventListener(listener); }

protected:
    IAudioDestination* const m_next;

private:
    const std::unique_ptr<IAudioDestination> m_owned;  // m_next, or nothing
};

// Converts to the rate of the next destination, from whatever rate each block says it has.
class TSpeexResampler : public TAudioFilter
{
public:
    TSpeexResampler(float inputRate, IAudioDestination* next, bool ownsNext, int quality);  // 0 to 10, the best
    ~TSpeexResampler() override;

    std::uint32_t writeData(void* data, std::uint32_t bytes, const AudioFormat* format) override;

private:
    void SetInputRate(std::uint32_t rate);
    std::size_t Convert(std::span<const std::int16_t> input, std::span<std::int16_t> output);

    const int m_quality;
    SpeexResamplerState_* m_resampler = nullptr;  // made when first needed: most voices have the host's rate
    std::uint32_t m_inputRate;
    const std::uint32_t m_outputRate;
    std::size_t m_pending = 0;  // samples at the front of the output that weren't taken yet
    std::vector<std::int16_t> m_output;
};

// Hands samples and events to a host. It is opened with a CustomAudioTarget; without one it
// drops all.
class TCustomAudioDestination : public TAudioDestination
{
public:
    using TAudioDestination::TAudioDestination;
    ~TCustomAudioDestination() override;

    std::uint32_t writeData(void* data, std::uint32_t bytes, const AudioFormat* format) override;
    bool open(void* target) override;
    void close() override;
    float getDuration() override { return m_duration; }
    void writeEvent(std::uint32_t id, void* data, long value) override;
    bool isReady() override { return !m_target.plugin.ready || m_target.plugin.ready(m_target.user) != 0; }
    const char* getDescription() override { return "Custom"; }

private:
    CustomAudioTarget m_target = {};
    float m_duration = 0;
};

}
