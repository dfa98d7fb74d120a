// Packs speech with Opus: into the records that a host fetches from a task with a coding, and
// into buffers and back. All samples are 16-bit, two channels interleaved.
//
// A record for each frame of 20 ms:
//   u32 little-endian  2 x (samples of the frame that are speech + 36); silence fills it up
//   u32 big-endian     bytes of the packet
//   u32 big-endian     the encoder's final range, which a decoder's must equal
//   the packet
// A buffer holds the bytes of its samples as u32 little-endian, then the same records without
// their first number; an empty packet stands for one that was lost.
#pragma once

#include <qlv/export.h>

#include <cstdint>

struct AudioTunnel;

struct OpusCodecSettings
{
    std::uint8_t decodes = 0;
    std::uint8_t channels = 1;   // 2 or 1
    float frameDuration = 0;     // of buffers: 2.5, 5, 10, 40 or 60 ms; else 20
    std::uint32_t sampleRate = 0;  // 0 for 24000
    std::uint32_t bitrate = 0;     // 0 for 24000
};

QLV_C_BEGIN

// Read a channel of samples to its end and write records to the other one. At a rate that
// Opus doesn't know nothing is written. Answer 0.
std::int32_t WQLD_Opus_Encode_Packet_API_THREAD(AudioTunnel* pcm, AudioTunnel* encoded, std::int32_t sampleRate,
                                                std::int32_t bitrate);
std::int32_t OpusEncPacketThread(const OpusCodecSettings* settings, AudioTunnel* pcm, AudioTunnel* encoded);

// Write a buffer's records and answer their bytes: up to 1,512 for each frame.
std::int32_t WQLD_Opus_Encode_Packet_API(const void* pcm, std::int32_t bytes, std::int32_t sampleRate,
                                         std::int32_t bitrate, void* output);
std::int32_t OpusEncPacket(const OpusCodecSettings* settings, const void* pcm, std::int32_t bytes, void* output);

// Pack a buffer and unpack it again. Answer the bytes written, 0 for what can't be read. The
// output of the decoder needs as many bytes as the buffer says at its start.
std::int32_t WQLD_Opus_Encode_API(const void* pcm, std::int32_t bytes, std::int32_t sampleRate, std::int32_t bitrate,
                                  void* output);
std::int32_t WQLD_Opus_Decode_API(const void* packed, std::int32_t bytes, std::int32_t sampleRate, std::int32_t bitrate,
                                  void* output);

// Either of them: leaves the result in *buffer, for the caller to free(). After a 0 the
// pointer is the caller's own still.
std::int32_t OpusEncDec(const OpusCodecSettings* settings, void** buffer, std::int32_t bytes);

QLV_C_END
