/*
 * Writes the header of a wave file and reads a whole text file into a C string; the two share
 * nothing.
 */
#include <qlv/korean_tools.h>

#include "util/region_file.h"

#include <array>
#include <cstdlib>
#include <cstring>
#include <new>

// Meant for two calls: with leaveRoom it puts 44 zero bytes before the samples, and once their
// size is known it writes over them. The second call needs a stream that can seek. 1 for success,
// else 0.
std::int32_t MakeWaveHeader(FILE* stream, std::uint32_t samplingRate, std::uint32_t dataBytes, std::int32_t leaveRoom)
{
    std::array<std::uint8_t, 44> header{};
    if (leaveRoom)
        return std::fwrite(header.data(), header.size(), 1, stream) == 1;

    std::size_t place = 0;
    const auto text = [&](const char* name) {
        std::memcpy(&header[place], name, 4);
        place += 4;
    };
    // Lowest byte first: 16000 is 0x3E80 and becomes 80 3E 00 00.
    const auto number = [&](std::uint32_t value, int bytes) {
        for (; bytes > 0; --bytes, value >>= 8)
            header[place++] = static_cast<std::uint8_t>(value);
    };
    text("RIFF");
    // Counts what follows this field: the samples and the header's 44 bytes less 8.
    number(dataBytes + 36, 4);
    text("WAVE");
    text("fmt ");
    number(16, 4);
    number(1, 2);                 // PCM
    number(1, 2);                 // channels
    number(samplingRate, 4);
    number(samplingRate * 2, 4);  // bytes in a second
    number(2, 2);                 // bytes in a sample
    number(16, 2);
    text("data");
    number(dataBytes, 4);

    // The stream returns to this place afterwards, so more can be written behind the samples.
    const long end = std::ftell(stream);
    return end >= 0 && std::fseek(stream, 0, SEEK_SET) == 0 && std::fwrite(header.data(), header.size(), 1, stream) == 1 &&
           std::fseek(stream, end, SEEK_SET) == 0;
}

// The caller releases the copy with free. An empty file gives an empty string; a failed read or
// allocation gives null.
char* ReadTextFile(const char* path)
try
{
    const std::optional<std::string> text = qlv::util::CRegionFile::ReadText(path);
    char* const copy = text ? static_cast<char*>(std::malloc(text->size() + 1)) : nullptr;
    return copy ? static_cast<char*>(std::memcpy(copy, text->c_str(), text->size() + 1)) : nullptr;
}
catch (const std::bad_alloc&)
{
    return nullptr;
}
