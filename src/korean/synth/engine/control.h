// Runs the Korean engine: loads what all its steps need, and takes a text through them, a
// sentence at a time.
//
//   TextAnalysis             text into phone units            text/sentence/text_analysis.h
//   ProsodyGeneration        their rhythm and melody          synth/prosody/generation.h
//   _WaveSynthesis_step1     recorded units, joined           synth/joining/wave_synthesis.h
#pragma once

#include "korean/text/types/engine_record.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::korean {

// The voice's directory becomes start_dir. 0 for success; 1 for failure, with nothing loaded.
int LoadTTSEngine(std::string directory);
void UnLoadTTSEngine();

using OutputCallback = int (*)(void* context, const BlockRecord& block);
std::unique_ptr<TTSThread> InitTTSThread(void* context, OutputCallback output, std::uint64_t clientValue, int speaker);

// The voice's own speaker, with the speed, pitch and volume that the host wants.
void ResetTTSAttr(TTSThread& engine);
int ChangeSpeaker(TTSThread& engine, int speaker);  // 0 for a number that no speaker can have
int CheckValidSpeaker(int speaker);                 // 1 for those that the voice has

// Applies a control tag at once, as <Speed="150">, and for good: the host wants it.
void ChangeTTSAttr(TTSThread& engine, std::string_view tag);

// --- A text, in KS code ---

// 1; 0 when another text is open.
int _TextToSpeech_step1(TTSThread& engine, std::string_view text, bool areTagsEnabled);

// Speaks the next sentence: `samples` gets it. With an output block size in the record its callback
// gets the next blocks instead, and more calls speak the rest. 0 when the text is used up or was stopped.
int _TextToSpeech_step2(TTSThread& engine, std::vector<std::int16_t>& samples);

void _TextToSpeech_step4(TTSThread& engine);  // closes the text
void _TextToSpeech_step5(TTSThread& engine);  // no more blocks

// The sentence at hand ends early, and the text with it.
void StopTextToSpeech(TTSThread& engine);

// --- What the engine says of itself ---

struct EngineInfo
{
    std::string_view name, version, language;
    char kind;
};
EngineInfo GetEngineInfo();

struct DBInfo
{
    int speaker = -1;                // -1 for one that the voice hasn't
    std::uint32_t samplingRate = 0;  // Hz
};
DBInfo GetDBInfo(int speaker);

}
