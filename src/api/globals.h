// The engine of the process.
#pragma once

#include "api/engine.h"

namespace qlv::api {

CEngine& Engine();

}

// The same for callers in C, who see to it that no two calls run at once.
QLV_C_BEGIN

qlv::api::CEngine* ENGINE_GetEngine(void);
qlv::config::CConfig* ENGINE_GetConfig(void);
qlv::synth::CModel* ENGINE_GetModel(void);
qlv::frontend::CLabel* ENGINE_GetLabel(void);
std::uint32_t ENGINE_Initialize(void);
std::uint32_t ENGINE_Finalize(void);
std::uint32_t ENGINE_InputText(const char* text);
std::uint32_t ENGINE_Synthesize(std::int16_t* samples);
std::uint32_t ENGINE_SynthesizeLabel(std::int16_t* samples);
std::uint32_t ENGINE_Phoneticize(char** text);
std::uint32_t ENGINE_SetVoice(std::uint32_t mode, const char* directory, char separator, const char* language,
                              const char* country, const char* voice, std::uint32_t number);
std::uint32_t ENGINE_SetVoiceWithFD(std::uint32_t mode, const _VoiceDataFdInfo* files, std::int32_t count,
                                    const char* language, const char* country, const char* voice, std::uint32_t number);

QLV_C_END
