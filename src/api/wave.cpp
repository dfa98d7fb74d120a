// WAV files of what the engine speaks: 16 bits, mono.
#include "api/engine.h"
#include "util/files.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

namespace qlv::api {
namespace {

constexpr std::uint32_t kWritten = 0, kNotWritten = 1;

// Written to files as it lies in memory, so the order and width of the fields are the format
// itself, and its numbers come out in the machine's byte order.
struct WaveHeader
{
    char riff[4] = {'R', 'I', 'F', 'F'};
    // Counts what follows this field: 44 - 8 = 36 bytes of header plus the samples.
    std::uint32_t bytes_behind;
    char wave[4] = {'W', 'A', 'V', 'E'};
    char format[4] = {'f', 'm', 't', ' '};
    std::uint32_t format_bytes = 16;
    std::uint16_t coding = 1;  // PCM
    std::uint16_t channels = 1;
    std::uint32_t rate;
    std::uint32_t bytes_per_second;
    std::uint16_t bytes_per_frame = 2;
    std::uint16_t bits = 16;
    char data[4] = {'d', 'a', 't', 'a'};
    std::uint32_t data_bytes;
};
static_assert(sizeof(WaveHeader) == 44);

WaveHeader MakeHeader(std::int32_t rate, std::int32_t dataBytes)
{
    const auto bytes = static_cast<std::uint32_t>(dataBytes), samples = static_cast<std::uint32_t>(rate);
    return {.bytes_behind = bytes + 36, .rate = samples, .bytes_per_second = samples * 2, .data_bytes = bytes};
}

}

// The caller's buffer needs room for 44 bytes but no alignment, as the header is copied bytewise.
void CEngine::SetWaveHeader(void* header, std::int32_t dataBytes)
{
    const WaveHeader filled = MakeHeader(GetSamplingRate(), dataBytes);
    if (header)
        std::memcpy(header, &filled, sizeof filled);
}

std::uint32_t CEngine::SaveWave(const char* path, const std::int16_t* samples, std::int32_t dataBytes)
{
    // Half a sample is dropped: 5 bytes give 2 samples. A negative size counts as none.
    const std::int32_t count = std::max(dataBytes, 0) / 2;
    FILE* stream = nullptr;
    // Arguments are tested before opening, because "wb" would already empty an existing file. Null
    // samples are accepted when there are none to write.
    if (!path || (!samples && count > 0) || !FOPEN_S(&stream, path, "wb"))
        return kNotWritten;
    const bool written = SaveWave_Header(stream, dataBytes) == 1 &&
                         SaveWave_Pcm(stream, samples, count) == static_cast<std::uint32_t>(count);
    // Closing comes first in the expression, so the stream is closed even after a failed write.
    // Buffered bytes may reach the disk only here, so its result counts too.
    return FCLOSE(stream) == 0 && written ? kWritten : kNotWritten;
}

std::uint32_t CEngine::SaveWave_Header(void* stream, std::int32_t dataBytes)
{
    const WaveHeader header = MakeHeader(GetSamplingRate(), dataBytes);
    return stream ? static_cast<std::uint32_t>(std::fwrite(&header, sizeof header, 1, static_cast<FILE*>(stream))) : 0;
}

// Answers samples, not bytes, which is what SaveWave compares with its count.
std::uint32_t CEngine::SaveWave_Pcm(void* stream, const std::int16_t* samples, std::int32_t count)
{
    if (!stream || !samples || count <= 0)
        return 0;
    return static_cast<std::uint32_t>(
        std::fwrite(samples, sizeof *samples, static_cast<std::size_t>(count), static_cast<FILE*>(stream)));
}

}
