/*
 * Moves bytes from a writer to a reader through a ring buffer. Appending waits on `roomCame` and
 * fetching on `dataCame`, and each wakes the other side once it has moved bytes.
 * PrepareAudioTunnel has to come before the threads start, and SetTaskFinished after the last
 * data, or the reader of an empty blocking channel waits for ever.
 */
#include "unitsel/service/audio/audio_tunnel.h"

#include "unitsel/service.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <new>

using namespace qlv::unitsel;

namespace {

// Locked only where two threads share the channel.
std::unique_lock<std::mutex> Enter(AudioTunnel& tunnel)
{
    // `blocking` is read before the mutex is held, so it mustn't change while two threads use the
    // channel.
    return tunnel.blocking ? std::unique_lock(tunnel.mutex) : std::unique_lock(tunnel.mutex, std::defer_lock);
}

// Adds all of it or, where nobody will make room, nothing.
void AppendWhole(AudioTunnel& tunnel, const std::byte* data, std::size_t bytes)
{
    std::unique_lock lock = Enter(tunnel);
    const auto fits = [&] { return bytes <= tunnel.capacity - tunnel.fill; };
    if (tunnel.blocking)
        tunnel.roomCame.wait(lock, [&] { return fits() || tunnel.abandoned; });
    // Discarding empties the ring, so new data would fit again; the second condition keeps it out.
    if (!fits() || tunnel.discarded)
        return;
    // With capacity 10, begin 7 and fill 2, four bytes start at 9: one goes there and three go to
    // the front.
    const std::size_t end = (tunnel.begin + tunnel.fill) % tunnel.capacity;
    const std::size_t first = std::min(bytes, tunnel.capacity - end);
    std::memcpy(tunnel.buffer.get() + end, data, first);
    std::memcpy(tunnel.buffer.get(), data + first, bytes - first);
    tunnel.fill += bytes;
    tunnel.dataCame.notify_one();
}

void Append(AudioTunnel& tunnel, const void* data, std::size_t bytes)
{
    const auto* from = static_cast<const std::byte*>(data);
    while (bytes > 0 && tunnel.capacity > 0)
    {
        const std::size_t piece = std::min(bytes, tunnel.capacity);  // more would wait for ever
        AppendWhole(tunnel, from, piece);
        from += piece;
        bytes -= piece;
    }
}

}

std::int32_t PrepareAudioTunnel(AudioTunnel* tunnel, std::int32_t capacity)
{
    const std::lock_guard lock(tunnel->mutex);
    tunnel->buffer.reset(capacity > 0 ? new (std::nothrow) std::byte[static_cast<std::size_t>(capacity)] : nullptr);
    tunnel->capacity = tunnel->buffer ? static_cast<std::size_t>(capacity) : 0;
    tunnel->begin = tunnel->fill = 0;
    tunnel->finished = tunnel->abandoned = tunnel->discarded = false;
    // Without a buffer nothing may wait, because no room would ever come: appends then drop their
    // data and fetches return 0.
    tunnel->blocking = tunnel->buffer != nullptr;
    return tunnel->buffer ? 0 : kTaskNoMemory;
}

void AppendData(AudioTunnel* tunnel, const void* data, std::int32_t bytes)
{
    Append(*tunnel, data, static_cast<std::size_t>(std::max(bytes, 0)));
}

void AppendAudio(AudioTunnel* tunnel, const std::int16_t* samples, std::int32_t count)
{
    Append(*tunnel, samples, static_cast<std::size_t>(std::max(count, 0)) * sizeof *samples);
}

// `buffer` must have room for all that waits, which can be as much as the channel's capacity.
std::int32_t FetchDataInternal(AudioTunnel* tunnel, void* buffer)
{
    return FetchPart(*tunnel, buffer, std::numeric_limits<std::int32_t>::max());
}

std::int32_t qlv::unitsel::FetchPart(AudioTunnel& tunnel, void* buffer, std::int32_t capacity)
{
    std::unique_lock lock = Enter(tunnel);
    if (tunnel.blocking)
        tunnel.dataCame.wait(lock, [&] { return tunnel.fill > 0 || tunnel.finished; });

    const std::size_t bytes = std::min(tunnel.fill, static_cast<std::size_t>(std::max(capacity, 0)));
    // Finishing the channel doesn't cut off what still waits, so the end is reported only when the
    // ring is empty. A capacity of 0 or less gives 0 as well.
    if (bytes == 0)
        return 0;
    const std::size_t first = std::min(bytes, tunnel.capacity - tunnel.begin);
    std::memcpy(buffer, tunnel.buffer.get() + tunnel.begin, first);
    std::memcpy(static_cast<std::byte*>(buffer) + first, tunnel.buffer.get(), bytes - first);
    tunnel.fill -= bytes;
    // A reader that keeps up then uses only the front of the buffer.
    tunnel.begin = tunnel.fill == 0 ? 0 : (tunnel.begin + bytes) % tunnel.capacity;
    tunnel.roomCame.notify_one();
    return static_cast<std::int32_t>(bytes);
}

void SetTaskFinished(AudioTunnel* tunnel)
{
    const std::lock_guard lock(tunnel->mutex);
    tunnel->finished = true;
    tunnel->dataCame.notify_all();
}

void ClearAudioTunnelBuffer(AudioTunnel* tunnel)
{
    if (!tunnel->blocking)
        tunnel->begin = tunnel->fill = 0;
}

// The reader can go on fetching, and pieces that still fit are still added.
void qlv::unitsel::Abandon(AudioTunnel& tunnel)
{
    const std::lock_guard lock(tunnel.mutex);
    tunnel.abandoned = true;
    tunnel.roomCame.notify_all();
}

// This doesn't finish the channel: a reader goes on waiting until SetTaskFinished is called.
void qlv::unitsel::Discard(AudioTunnel& tunnel)
{
    const std::lock_guard lock(tunnel.mutex);
    tunnel.abandoned = tunnel.discarded = true;
    tunnel.begin = tunnel.fill = 0;
    tunnel.roomCame.notify_all();
}

// True says only that no more is announced; data may still wait in the ring.
bool qlv::unitsel::IsFinished(AudioTunnel& tunnel)
{
    const std::lock_guard lock(tunnel.mutex);
    return tunnel.finished;
}
