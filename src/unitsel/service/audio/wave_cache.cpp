/*
 * Answers for a cache that is never loaded, and reads the samples of a WAV file into memory that
 * the caller frees.
 */
#include "unitsel/service/audio/wave_cache.h"

#include "util/region_file.h"

#include <algorithm>
#include <cstddef>
#include <cstdlib>
#include <limits>
#include <span>

std::uint32_t CACHE_Load(const char*) { return qlv::unitsel::kCacheNotLoaded; }
void CACHE_Unload() {}
std::uint32_t CACHE_FindWave(const char*) { return 0; }

std::int16_t* CACHE_GetWave(const char* path, std::int32_t* bytes)
{
    constexpr std::uint64_t kHeaderBytes = 44, kSizeOffset = 40;
    // The largest even number that the 32-bit result can hold.
    constexpr std::uint64_t kMost = std::numeric_limits<std::int32_t>::max() - 1;

    *bytes = 0;
    const auto file = qlv::util::CRegionFile::Open(path);
    std::uint32_t stated = 0;
    if (!file || file->Size() < kHeaderBytes || !file->ReadAt(kSizeOffset, std::as_writable_bytes(std::span(&stated, 1))))
        return nullptr;
    // The header may state more than the file has: with 10 stated and 3 bytes present, 3 are read.
    const auto size = static_cast<std::size_t>(std::min({std::uint64_t{stated}, file->Size() - kHeaderBytes, kMost}));
    // The extra zeroed sample makes room for an odd last byte, 3 bytes getting two samples, and
    // keeps the request from being for nothing when there are no samples.
    void* const samples = std::calloc(size / 2 + 1, sizeof(std::int16_t));
    if (!samples || !file->ReadAt(kHeaderBytes, {static_cast<std::byte*>(samples), size}))
    {
        std::free(samples);
        return nullptr;
    }
    *bytes = static_cast<std::int32_t>(size);
    return static_cast<std::int16_t*>(samples);
}
