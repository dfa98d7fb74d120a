// C streams behind functions that tell success plainly.
#pragma once

#include <qlv/export.h>

#include <cstdint>
#include <cstdio>

QLV_C_BEGIN

// Opens `path`; stores the stream, or null on failure, in `stream` and answers it.
FILE* FOPEN_S(FILE** stream, const char* path, const char* mode);
int FCLOSE(FILE* stream);

// The stream's size, 0 when it can't be told. Goes back to the start.
std::uint32_t FILEGetSize(FILE* stream);

// 1 only when all items were read.
int FRead(void* buffer, std::uint32_t size, std::uint32_t count, FILE* stream);
int FSeekRead(void* buffer, std::uint32_t size, std::uint32_t count, FILE* stream, std::int64_t offset);

// Read one line of at most capacity - 1 bytes and terminate it; carriage
// returns vanish. FGETS keeps the line feed, FRead_Line drops it. Both answer
// the number of bytes stored.
std::uint32_t FGETS(char* buffer, std::uint32_t capacity, FILE* stream);
std::uint32_t FRead_Line(char* buffer, std::uint32_t capacity, FILE* stream);

QLV_C_END
