#pragma once

#include <cstdint>
#include <cstdio>

namespace qlv::korean {

// The header of a WAV file of one 16-bit channel. Call it first with `isRoom` set, which leaves
// room for the header; then, behind the samples, without. False when the stream can't be written.
bool MakeWaveHeader(std::FILE* stream, std::uint32_t samplingRate, std::uint32_t dataBytes, bool isRoom);

}
