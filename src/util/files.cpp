#include "util/files.h"

namespace {

std::uint32_t ReadLine(char* buffer, std::uint32_t capacity, FILE* stream, bool keepLineFeed)
{
    if (capacity == 0)
        return 0;
    std::uint32_t length = 0;
    while (length + 1 < capacity)
    {
        const int byte = std::getc(stream);
        if (byte == EOF)
            break;
        if (byte == '\r')
            continue;
        if (byte != '\n' || keepLineFeed)
            buffer[length++] = static_cast<char>(byte);
        if (byte == '\n')
            break;
    }
    buffer[length] = 0;
    return length;
}

}

FILE* FOPEN_S(FILE** stream, const char* path, const char* mode)
{
    return *stream = std::fopen(path, mode);
}

int FCLOSE(FILE* stream)
{
    return std::fclose(stream);
}

std::uint32_t FILEGetSize(FILE* stream)
{
    if (std::fseek(stream, 0, SEEK_END) != 0)
        return 0;
    const long size = std::ftell(stream);
    std::fseek(stream, 0, SEEK_SET);
    return size < 0 ? 0 : static_cast<std::uint32_t>(size);
}

int FRead(void* buffer, std::uint32_t size, std::uint32_t count, FILE* stream)
{
    return std::fread(buffer, size, count, stream) == count;
}

int FSeekRead(void* buffer, std::uint32_t size, std::uint32_t count, FILE* stream, std::int64_t offset)
{
    return fseeko(stream, offset, SEEK_SET) == 0 && FRead(buffer, size, count, stream);
}

std::uint32_t FGETS(char* buffer, std::uint32_t capacity, FILE* stream)
{
    return ReadLine(buffer, capacity, stream, true);
}

std::uint32_t FRead_Line(char* buffer, std::uint32_t capacity, FILE* stream)
{
    return ReadLine(buffer, capacity, stream, false);
}
