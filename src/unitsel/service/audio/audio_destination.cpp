/*
 * Turns recordings, silence and a looping background into 16-bit samples for the writeData of a
 * derived destination. Play and silence send blocks through writeSamples and offer again what
 * wasn't taken. setBackground loads a file into memory; a derived writeData calls Mix to lay it
 * under a block, which moves the loop position on, and RewindMix to move it back by the untaken
 * part. The null destination only prints what reaches it.
 */
#include "unitsel/service/audio/audio_destination.h"

#include "unitsel/service/data_root.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <fstream>

namespace qlv::unitsel {

std::map<std::string, std::string> audio_name_files;

namespace AudioDestination {
namespace {

constexpr std::size_t kBlock = 2048;            // samples
// The rest behind the last whole block is left out: 2500 samples give a loop of 2048, and fewer
// than 1024 give none.
constexpr std::size_t kBackgroundBlock = 1024;  // a file counts in whole ones

// What isn't a regular file, such as a device, may never end.
std::ifstream OpenSound(const std::string& path)
{
    constexpr std::uintmax_t kLargest = 100'000'000;  // half an hour

    std::error_code error;
    // The overloads with an error code don't throw. When the size can't be read, file_size answers
    // the largest value, so that file is refused as well.
    if (!std::filesystem::is_regular_file(path, error) || std::filesystem::file_size(path, error) > kLargest)
        return {};
    return std::ifstream(path, std::ios::binary);
}

// False when the file ends before.
bool ReadSamples(std::ifstream& file, std::span<std::int16_t> samples)
{
    // A file that ends exactly with the block still counts as read; the next call then fails.
    return file.read(reinterpret_cast<char*>(samples.data()), static_cast<std::streamsize>(samples.size_bytes())).good();
}

}

std::string RequestedSound(const char* name)
{
    if (!name)
        return "";
    const auto registered = audio_name_files.find(name);
    return registered != audio_name_files.end() ? registered->second : PathBelowRoot(name);
}

std::uint32_t TAudioDestination::writeSamples(std::int16_t* samples, std::uint32_t count, std::uint32_t rate)
{
    const AudioFormat format = {1, 2, static_cast<float>(rate)};
    return writeData(samples, 2 * count, &format) / 2;
}

void TAudioDestination::silence(std::uint32_t milliseconds)
{
    std::array<std::int16_t, kBlock> zeros = {};
    // 500 ms at 24000 are 12000 samples: five blocks of 2048 and one of 1760.
    auto left = static_cast<std::uint64_t>(static_cast<float>(milliseconds) * m_format.sampleRate / 1000.0);
    while (left > 0)
    {
        const auto count = static_cast<std::uint32_t>(std::min<std::uint64_t>(left, kBlock));
        const std::uint32_t taken = writeSamples(zeros.data(), count, static_cast<std::uint32_t>(m_format.sampleRate));
        // A destination that takes nothing ends the silence, or the loop would never stop.
        if (taken == 0)
            return;
        left -= std::min(taken, count);
    }
}

bool TAudioDestination::canPlay(const char* name)
{
    return OpenSound(RequestedSound(name)).is_open();
}

void TAudioDestination::Play(const char* name)
{
    std::ifstream file = OpenSound(RequestedSound(name));
    std::array<std::int16_t, kBlock> block;
    std::size_t carried = 0;  // samples that weren't taken stand in front
    while (ReadSamples(file, std::span(block).subspan(carried)))
    {
        const std::size_t taken = writeSamples(block.data(), kBlock, static_cast<std::uint32_t>(m_format.sampleRate));
        if (taken == 0)
            return;
        carried = kBlock - std::min(taken, kBlock);
        // With 1500 of 2048 taken, the other 548 move to the front and the next read fills the
        // 1500 places behind them.
        std::shift_left(block.begin(), block.end(), static_cast<std::ptrdiff_t>(kBlock - carried));
    }
}

void TAudioDestination::setBackground(const char* file, float volume, bool playOut)
{
    // The same file goes on from where it is, only with the new volume.
    if (file && m_backgroundFile == file)
    {
        m_backgroundVolume = volume;
        return;
    }
    // m_playsOut comes from the call that set the old file. Its rest sounds under silence, 12000
    // samples at 24000 as 500 ms, so this has to happen before its volume and samples are
    // replaced.
    if (m_playsOut && !m_background.empty() && m_backgroundPosition != 0)
    {
        const auto left = static_cast<float>(m_background.size() - m_backgroundPosition);
        silence(static_cast<std::uint32_t>(left * 1000 / m_format.sampleRate));
    }
    m_backgroundVolume = volume;
    if (!file && m_backgroundFile.empty())
        return;
    m_playsOut = playOut;
    m_backgroundFile = file ? file : "";
    m_background.clear();
    m_backgroundPosition = 0;
    std::ifstream in = OpenSound(m_backgroundFile);
    std::array<std::int16_t, kBackgroundBlock> block;
    while (ReadSamples(in, block))
        m_background.insert(m_background.end(), block.begin(), block.end());
}

bool TAudioDestination::open(void*)
{
    setBackground(nullptr, 0, false);
    return m_ready = true;
}

void TAudioDestination::writeEvent(std::uint32_t id, void* data, long value)
{
    for (std::size_t i = 0; i < m_listeners.size(); ++i)  // which a listener may change
        if (m_listeners[i])
            m_listeners[i]->onEvent(this, id, data, value);
}

void TAudioDestination::removeEventListener(IADEventListener* listener)
{
    if (const auto found = std::ranges::find(m_listeners, listener); found != m_listeners.end())
        m_listeners.erase(found);
}

std::span<const std::int16_t> TAudioDestination::Mix(std::span<const std::int16_t> samples)
{
    constexpr float kLimit = 32767;

    if (m_background.empty())
        return samples;
    m_mixed.resize(samples.size());
    const float weight = m_volume * m_backgroundVolume;
    for (std::size_t i = 0; i < samples.size(); ++i)
    {
        const float sum = std::fma(static_cast<float>(m_background[m_backgroundPosition]), weight, static_cast<float>(samples[i]));
        // Limits the sum before the cast, which is undefined outside the range: 30000 plus 10000
        // at weight 0.5 is 35000 and becomes 32767.
        m_mixed[i] = static_cast<std::int16_t>(std::clamp(sum, -kLimit, kLimit));
        if (++m_backgroundPosition == m_background.size())
            m_backgroundPosition = 0;
    }
    return m_mixed;
}

void TAudioDestination::RewindMix(std::size_t count)
{
    // Adding the length first keeps the unsigned value from falling below zero: in a loop of 1024,
    // 300 back from 100 is 824.
    if (const std::size_t length = m_background.size())
        m_backgroundPosition = (m_backgroundPosition + length - count % length) % length;
}

std::uint32_t TNullAudioDestination::writeData(void*, std::uint32_t bytes, const AudioFormat*)
{
    std::printf("Null audio: %u bytes\n", bytes);
    // Answers that all was taken, so that writers don't stop or repeat.
    return bytes;
}

void TNullAudioDestination::silence(std::uint32_t milliseconds)
{
    std::printf("Null audio: silence %ums\n", milliseconds);
}

void TNullAudioDestination::writeEvent(std::uint32_t id, void*, long)
{
    // Indexed by AudioEvent, so the order must follow its values; a larger id prints just "event".
    constexpr const char* kNames[] = {"", "sentence boundary ", "word boundary ", "viseme ", "mark ", "rename "};
    std::printf("Null audio: %sevent\n", id < std::size(kNames) ? kNames[id] : "");
}

}

}
