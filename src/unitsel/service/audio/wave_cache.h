// Recordings of whole sentences that could be played instead of speaking them. No cache can be
// loaded yet, so that no sentence is ever found in it.
#pragma once

#include <qlv/export.h>

#include <cstdint>

namespace qlv::unitsel {

constexpr std::uint32_t kCacheNotLoaded = 1000003;

}

QLV_C_BEGIN

std::uint32_t CACHE_Load(const char* directory);
void CACHE_Unload(void);
std::uint32_t CACHE_FindWave(const char* sentence);  // 0: it isn't there

// The samples of a WAV file and their bytes; free() them. Null when the file can't be read.
std::int16_t* CACHE_GetWave(const char* path, std::int32_t* bytes);

QLV_C_END
