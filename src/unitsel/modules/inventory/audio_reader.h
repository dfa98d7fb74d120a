// Reads recorded sound that lies in memory: an Ogg Opus file, or 16-bit samples without a
// header. A reader keeps its place, so each thread needs its own.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

namespace qlv::unitsel {

class IAudioReader
{
public:
    virtual ~IAudioReader() = default;
    virtual bool canRead() = 0;
    virtual std::uint32_t getSampleRate() = 0;

    // False only if the sound can't be searched; behind its end nothing is read.
    virtual bool seek(unsigned long sample) = 0;
    virtual bool seekTime(double seconds);

    // Answer how many samples were read: `count` at most.
    virtual std::uint32_t read(std::int16_t* samples, std::uint32_t count) = 0;
    virtual std::uint32_t readAt(unsigned long sample, std::int16_t* samples, std::uint32_t count);
    virtual std::uint32_t readAtTime(double start, double duration, std::int16_t* samples, std::uint32_t count);
};

// What isn't an Ogg Opus file counts as samples at this rate. With a key the bytes are
// scrambled. Borrows both. Null when there is nothing to read, or more than one channel.
std::unique_ptr<IAudioReader> getAudioReader(std::span<const std::byte> sound, std::span<const std::uint8_t> key,
                                             std::uint32_t sampleRate);

// Of an Ogg Opus file; null for any other.
std::unique_ptr<IAudioReader> getAudioReader(const char* path);

// Restores bytes that lie `offset` bytes behind the beginning of a scrambled region.
void Descramble(std::span<std::byte> bytes, std::span<const std::uint8_t> key, std::uint64_t offset = 0);

}
