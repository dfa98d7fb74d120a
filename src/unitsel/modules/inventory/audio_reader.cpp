#include "unitsel/modules/inventory/audio_reader.h"

#include <opus/opusfile.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <limits>
#include <string_view>

namespace qlv::unitsel {
namespace {

// A number of samples, cut off at its ends.
std::uint64_t Samples(double count)
{
    constexpr double kMost = 4e18;
    return count > 0 ? static_cast<std::uint64_t>(std::min(count, kMost)) : 0;
}

// The bytes of a sound in clear, from the current position on.
class CSource
{
public:
    CSource(std::span<const std::byte> bytes, std::span<const std::uint8_t> key) : m_bytes(bytes), m_key(key) {}

    std::size_t Read(std::span<std::byte> target)
    {
        const std::size_t begin = std::min<std::uint64_t>(m_position, m_bytes.size());
        const std::size_t count = std::min(target.size(), m_bytes.size() - begin);
        std::ranges::copy(m_bytes.subspan(begin, count), target.begin());
        Descramble(target.first(count), m_key, begin);
        m_position += count;
        return count;
    }
    void Seek(std::uint64_t position) { m_position = position; }
    std::uint64_t Position() const { return m_position; }
    std::uint64_t Size() const { return m_bytes.size(); }

private:
    std::span<const std::byte> m_bytes;
    std::span<const std::uint8_t> m_key;
    std::uint64_t m_position = 0;
};

class TPCMAudioReader final : public IAudioReader
{
public:
    TPCMAudioReader(const CSource& source, std::uint32_t sampleRate) : m_source(source), m_sampleRate(sampleRate) {}

    bool canRead() override { return m_sampleRate != 0 && m_source.Size() != 0; }
    std::uint32_t getSampleRate() override { return m_sampleRate; }
    bool seek(unsigned long sample) override
    {
        m_source.Seek(sample > m_source.Size() ? m_source.Size() : sample * sizeof(std::int16_t));
        return true;
    }
    std::uint32_t read(std::int16_t* samples, std::uint32_t count) override
    {
        const std::uint64_t left = m_source.Size() - std::min(m_source.Position(), m_source.Size());
        const auto whole = std::min<std::uint64_t>(count, left / sizeof *samples);
        m_source.Read(std::as_writable_bytes(std::span(samples, whole)));
        return static_cast<std::uint32_t>(whole);
    }

private:
    CSource m_source;
    std::uint32_t m_sampleRate;
};

// Decodes at 48 kHz whatever the recording had.
class TOpusAudioReader final : public IAudioReader
{
public:
    explicit TOpusAudioReader(const CSource& source) : m_source(source)
    {
        constexpr OpusFileCallbacks kCallbacks = {mem_read_func, mem_seek_func, mem_tell_func, mem_close_func};
        Take(op_open_callbacks(&m_source, &kCallbacks, nullptr, 0, nullptr));
    }
    explicit TOpusAudioReader(const char* path) : m_source({}, {}) { Take(op_open_file(path, nullptr)); }
    TOpusAudioReader(const TOpusAudioReader&) = delete;  // opusfile keeps the address of the source
    TOpusAudioReader& operator=(const TOpusAudioReader&) = delete;

    bool IsMono() const { return op_channel_count(m_file.get(), -1) == 1; }

    bool canRead() override { return m_file != nullptr; }
    std::uint32_t getSampleRate() override { return 48000; }
    bool seek(unsigned long sample) override
    {
        return m_file && sample <= std::numeric_limits<ogg_int64_t>::max() &&
               op_pcm_seek(m_file.get(), static_cast<ogg_int64_t>(sample)) == 0;
    }
    std::uint32_t read(std::int16_t* samples, std::uint32_t count) override
    {
        constexpr std::uint32_t kMost = 1'000'000;  // at a time

        std::uint32_t done = 0;
        while (m_file && done < count)
        {
            const int result = op_read(m_file.get(), samples + done, static_cast<int>(std::min(count - done, kMost)), nullptr);
            if (result < 1)
                break;
            done += static_cast<std::uint32_t>(result);
        }
        return done;
    }

private:
    struct Deleter
    {
        void operator()(OggOpusFile* file) const { op_free(file); }
    };

    void Take(OggOpusFile* file)
    {
        m_file.reset(file);
        if (file && !op_seekable(file))
            m_file.reset();
    }

    static int mem_read_func(void* source, unsigned char* target, int bytes)
    {
        return static_cast<int>(static_cast<CSource*>(source)->Read(
            std::as_writable_bytes(std::span(target, static_cast<std::size_t>(std::max(bytes, 0))))));
    }
    static int mem_seek_func(void* stream, opus_int64 offset, int from)
    {
        CSource& source = *static_cast<CSource*>(stream);
        const std::uint64_t base = from == SEEK_SET ? 0 : from == SEEK_CUR ? source.Position() : source.Size();
        source.Seek(base + static_cast<std::uint64_t>(offset));
        return 0;
    }
    static opus_int64 mem_tell_func(void* source) { return static_cast<opus_int64>(static_cast<CSource*>(source)->Position()); }
    static int mem_close_func(void*) { return 0; }

    CSource m_source;
    std::unique_ptr<OggOpusFile, Deleter> m_file;
};

bool IsOgg(CSource source)
{
    constexpr std::string_view kOgg = "OggS";
    std::array<char, kOgg.size()> start{};
    source.Read(std::as_writable_bytes(std::span(start)));
    return std::ranges::equal(start, kOgg);
}

}

bool IAudioReader::seekTime(double seconds)
{
    return seek(Samples(getSampleRate() * seconds));
}

std::uint32_t IAudioReader::readAt(unsigned long sample, std::int16_t* samples, std::uint32_t count)
{
    return seek(sample) ? read(samples, count) : 0;
}

std::uint32_t IAudioReader::readAtTime(double start, double duration, std::int16_t* samples, std::uint32_t count)
{
    const double rate = getSampleRate();
    const auto wanted = static_cast<std::uint32_t>(std::min<std::uint64_t>(Samples(rate * duration), count));
    return readAt(Samples(rate * start), samples, wanted);
}

std::unique_ptr<IAudioReader> getAudioReader(std::span<const std::byte> sound, std::span<const std::uint8_t> key,
                                             std::uint32_t sampleRate)
{
    const CSource source(sound, key);
    if (IsOgg(source))  // opusfile would search plain samples for a beginning
        if (auto opus = std::make_unique<TOpusAudioReader>(source); opus->canRead())
            return opus->IsMono() ? std::move(opus) : nullptr;
    auto samples = std::make_unique<TPCMAudioReader>(source, sampleRate);
    return samples->canRead() ? std::move(samples) : nullptr;
}

std::unique_ptr<IAudioReader> getAudioReader(const char* path)
{
    auto opus = std::make_unique<TOpusAudioReader>(path);
    return opus->canRead() && opus->IsMono() ? std::move(opus) : nullptr;
}

void Descramble(std::span<std::byte> bytes, std::span<const std::uint8_t> key, std::uint64_t offset)
{
    if (key.empty())
        return;
    std::size_t at = offset % key.size();
    for (std::byte& byte : bytes)
    {
        byte ^= std::byte{key[at]};
        if (++at == key.size())
            at = 0;
    }
}

}
