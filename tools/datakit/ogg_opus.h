// Writes an Ogg Opus file in memory: how voices keep long recordings.
#pragma once

#include "datakit/byte_writer.h"

#include <cstdint>
#include <span>

namespace qlv::datakit {

// Readers get it back at 48 kHz. Throws std::runtime_error when it can't be written.
Bytes WriteOggOpus(std::span<const std::int16_t> samples, std::int32_t sampleRate, std::int32_t bitrate);

}
