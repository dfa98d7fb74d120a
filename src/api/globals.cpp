// The long-lived objects of the process, in place before the first call into the library.
#include "api/globals.h"

#include "analyzer/language.h"

using qlv::api::Engine;

namespace qlv::api {

CEngine& Engine()
{
    static CEngine engine;
    return engine;
}

namespace {

[[maybe_unused]] const bool g_inPlace = [] {
    config::SetArbiterConfig(&Engine().GetConfig());
    frontend::SetLabelStore(&Engine().GetLabel());
    analyzer::GlobalLanguage();
    PROPERTY_GetInstance();
    return true;
}();

}

}

qlv::api::CEngine* ENGINE_GetEngine() { return &Engine(); }
qlv::config::CConfig* ENGINE_GetConfig() { return &Engine().GetConfig(); }
qlv::synth::CModel* ENGINE_GetModel() { return &Engine().GetModel(); }
qlv::frontend::CLabel* ENGINE_GetLabel() { return &Engine().GetLabel(); }
std::uint32_t ENGINE_Initialize() { return Engine().Initialize(); }
std::uint32_t ENGINE_Finalize() { return Engine().Finalize(); }
std::uint32_t ENGINE_InputText(const char* text) { return Engine().InputText(text); }
std::uint32_t ENGINE_Synthesize(std::int16_t* samples) { return Engine().Synthesize(samples); }
std::uint32_t ENGINE_SynthesizeLabel(std::int16_t* samples) { return Engine().SynthesizeLabel(samples); }
std::uint32_t ENGINE_Phoneticize(char** text) { return Engine().Phoneticize(text); }
std::uint32_t ENGINE_SetVoice(std::uint32_t mode, const char* directory, char separator, const char* language,
                              const char* country, const char* voice, std::uint32_t number)
{
    return Engine().SetVoice(mode, directory, separator, language, country, voice, number);
}
std::uint32_t ENGINE_SetVoiceWithFD(std::uint32_t mode, const _VoiceDataFdInfo* files, std::int32_t count,
                                    const char* language, const char* country, const char* voice, std::uint32_t number)
{
    return Engine().SetVoiceWithFD(mode, files, count, language, country, voice, number);
}
