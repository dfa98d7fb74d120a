// What all audio destinations share, and the one that only reports what it gets.
#pragma once

#include "unitsel/service/audio/audio.h"

#include <cstddef>
#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <vector>

namespace qlv::unitsel {

// The files behind names of sounds, which a host may add. Any other name is a path below the
// data root.
extern std::map<std::string, std::string> audio_name_files;

namespace AudioDestination {

// The path behind a sound's name that came with a request; empty when it may not be played.
std::string RequestedSound(const char* name);

class TAudioDestination : public IAudioDestination
{
public:
    explicit TAudioDestination(float rate) : m_format{1, 2, rate} {}

    std::uint32_t writeSamples(std::int16_t* samples, std::uint32_t count, std::uint32_t rate) override;
    void silence(std::uint32_t milliseconds) override;
    bool canPlay(const char* name) override;
    void Play(const char* name) override;
    void setBackground(const char* file, float volume, bool playOut) override;
    void Stop() override { m_ready = false; }
    bool open(void* argument) override;
    void close() override { m_ready = false; }
    float getDuration() override { return -1; }
    void writeEvent(std::uint32_t id, void* data, long value) override;
    bool isReady() override { return m_ready; }
    const char* getDescription() override { return nullptr; }
    void addEventListener(IADEventListener* listener) override { m_listeners.push_back(listener); }
    void removeEventListener(IADEventListener* listener) override;
    void setVolume(float volume) override { m_volume = volume; }
    AudioFormat* getFormat() override { return &m_format; }

protected:
    // The samples with the background under them; without one, the samples themselves.
    std::span<const std::int16_t> Mix(std::span<const std::int16_t> samples);

    // So many samples of those last mixed weren't taken and will come again.
    void RewindMix(std::size_t count);

private:
    AudioFormat m_format;
    bool m_ready = true;
    float m_volume = 1;
    std::vector<std::int16_t> m_background;
    std::size_t m_backgroundPosition = 0;
    std::string m_backgroundFile;
    float m_backgroundVolume = 0;
    bool m_playsOut = false;
    std::vector<std::int16_t> m_mixed;
    std::vector<IADEventListener*> m_listeners;
};

class TNullAudioDestination : public TAudioDestination
{
public:
    using TAudioDestination::TAudioDestination;

    std::uint32_t writeData(void* data, std::uint32_t bytes, const AudioFormat* format) override;
    void silence(std::uint32_t milliseconds) override;
    void writeEvent(std::uint32_t id, void* data, long value) override;
    const char* getDescription() override { return "null"; }
};

}

}
