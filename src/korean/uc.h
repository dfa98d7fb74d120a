// The Korean concatenative engine as the C interface drives it: one text at a time,
// never from two threads. A test may define these functions itself instead of linking
// the engine.
#pragma once

#include <qlv/export.h>

#include <cstdint>
#include <functional>

namespace qlv::korean {

constexpr std::uint32_t kUcDone = 1;
constexpr std::uint32_t kUcNotLoaded = 1001002;
constexpr std::uint32_t kUcNoMemory = 1001003;
constexpr std::uint32_t kUcTextRefused = 1001004;

// _UC_Synthesize for a host that may change its mind: asks `goesOn` before each sentence, and
// ends the text when it doesn't. A long text may hold nothing to speak.
std::uint32_t Synthesize(std::int16_t* samples, const char* text, const std::function<bool()>& goesOn);

}

QLV_C_BEGIN

// Loads the voice in the directory that the model-file table has as ".am", and sets
// the speech controls to the Korean engine's own. 0 or kUcNotLoaded.
std::uint32_t _UC_Initialize(void);
void _UC_Finalize(void);

// Drops the text being spoken; the next _UC_Synthesize starts afresh.
void _UC_Stop(void);

// Writes 80 samples: 0, kUcDone with nothing written, or a code. Reads the text, in
// UTF-8, only when it starts one.
std::uint32_t _UC_Synthesize(std::int16_t* samples, const char* text);

// A pause has passed since the last sentence: the next one needs no silence before it.
void DUDUD_KOREAN_InitializeSilenceData(void);

QLV_C_END
