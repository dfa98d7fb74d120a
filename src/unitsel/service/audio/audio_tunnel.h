// A channel on which one thread hands audio to another. The writer waits for room, the
// reader for data, until the writer finishes the channel or somebody abandons it.
#pragma once

#include <qlv/export.h>

#include <condition_variable>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <mutex>

struct AudioTunnel
{
    std::unique_ptr<std::byte[]> buffer;  // none until the channel is prepared; a ring
    std::size_t capacity = 0;
    std::size_t begin = 0;  // of the bytes that wait
    std::size_t fill = 0;   // how many wait
    bool finished = false;
    bool abandoned = false;
    bool discarded = false;
    std::uint32_t taskNumber = 0;

    // Off where writer and reader are one thread: then nothing waits, and what finds no room
    // is dropped.
    bool blocking = false;

    std::mutex mutex;  // guards all above once the channel is prepared
    std::condition_variable dataCame, roomCame;
};

QLV_C_BEGIN

// 0, or qlv::unitsel::kTaskNoMemory.
std::int32_t PrepareAudioTunnel(AudioTunnel* tunnel, std::int32_t capacity);

// Add all or nothing: on an abandoned channel, what finds no room is dropped whole.
void AppendData(AudioTunnel* tunnel, const void* data, std::int32_t bytes);
void AppendAudio(AudioTunnel* tunnel, const std::int16_t* samples, std::int32_t count);

// Waits for data and takes all of it. 0 at the end, and at once on an unprepared channel.
std::int32_t FetchDataInternal(AudioTunnel* tunnel, void* buffer);
void SetTaskFinished(AudioTunnel* tunnel);
void ClearAudioTunnelBuffer(AudioTunnel* tunnel);  // of a channel that isn't blocking

QLV_C_END

namespace qlv::unitsel {

// The same up to `capacity` bytes; the rest stays.
std::int32_t FetchPart(AudioTunnel& tunnel, void* buffer, std::int32_t capacity);

// From now on nobody waits for room, since nobody may take what waits.
void Abandon(AudioTunnel& tunnel);

// The same, and nobody will take anything: what waits is dropped, and what comes.
void Discard(AudioTunnel& tunnel);

bool IsFinished(AudioTunnel& tunnel);

}
