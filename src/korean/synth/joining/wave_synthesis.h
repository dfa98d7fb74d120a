// Prosody into speech: finds the units, decodes and joins them.
#pragma once

#include "korean/synth/joining/unit_sounds.h"
#include "korean/synth/prosody/phoneme_prosody.h"
#include "korean/text/types/engine_record.h"

#include <cstdint>
#include <functional>
#include <span>
#include <vector>

namespace qlv::korean {

// The voice's files in start_dir. 0 for success, 1 for a voice that can't be used; nothing
// stays loaded then. Loading again replaces the voice.
int LoadWavSynDB();
void UnLoadWavSynDB();

// Speaks a sentence. With an output block size in the engine record its callback gets the
// speech, and the answer is empty; else the answer is the whole sentence. Ends early when the
// record's stop flag is set.
std::vector<std::int16_t> _WaveSynthesis_step1(TTSThread& engine, std::span<const PhonemeProsody> records);

// For the callback: chooses the units, and speaks when the answer is called, see JoinBitByBit. Empty
// when there is nothing to speak. Nobody may unload the voice before it is over.
std::function<bool()> SpeakBitByBit(TTSThread& engine, std::span<const PhonemeProsody> records);

// The first one with a voice of the caller's.
std::vector<std::int16_t> DoWaveSynthesis_step1(TTSThread& engine, const CInventory& inventory, CUnitSounds& sounds,
                                                std::span<const PhonemeProsody> records);

// In Hz; 0 without a voice.
std::uint32_t GetLoadedDBSampleRate();

}
