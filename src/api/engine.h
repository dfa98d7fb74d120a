// The engine behind <qlv/qlv.h>: it finds a voice, loads it, turns texts into speech a
// block at a time and keeps the host's controls. One source file a topic. Functions of
// the C interface do the same as the methods of their names, on the one engine of the
// process, and say there what arguments mean.
#pragma once

#include "analyzer/language.h"
#include "config/config.h"
#include "config/property.h"
#include "config/version.h"
#include "frontend/labels/label.h"
#include "synth/streams.h"
#include "util/locale.h"

#include <qlv/qlv.h>

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

namespace qlv::api {

struct _sTypeTTSVoice;

class CEngine
{
public:
    CEngine() = default;
    virtual ~CEngine() = default;
    CEngine(const CEngine&) = delete;
    CEngine& operator=(const CEngine&) = delete;

    config::CConfig& GetConfig() { return m_config; }
    synth::CModel& GetModel() { return m_model; }
    frontend::CLabel& GetLabel() { return m_labels; }

    // ---- Voice selection. A failed one changes nothing.
    std::uint32_t SetVoice(std::uint32_t mode, const char* directory, char separator, const char* language,
                           const char* country, const char* voice, std::uint32_t number);
    std::uint32_t SetVoiceWithFD(std::uint32_t mode, const _VoiceDataFdInfo* files, std::int32_t count,
                                 const char* language, const char* country, const char* voice, std::uint32_t number);
    static std::uint32_t CheckVoiceAvailable(std::uint32_t mode, const char* directory, char separator,
                                             const char* language, const char* country, const char* voice,
                                             std::uint32_t number);
    std::uint32_t Set_Language(std::uint32_t language, std::uint32_t voice, std::uint32_t directory);
    static const char* GetDefaultVoice(std::uint32_t mode, const char* language, const char* country);
    static const char* GetSupportedLocales();

    // ---- Speaking
    std::uint32_t Initialize();
    std::uint32_t Finalize();
    std::uint32_t InputText(const char* text);
    void ClearText();

    // Whoever wants to clear the text may do so in `giveWay`, which is called between sentences
    // that hold nothing to speak: there may be many.
    using GiveWay = std::function<void()>;
    std::uint32_t Synthesize(std::int16_t* samples, const GiveWay& giveWay = [] {});
    std::uint32_t Phoneticize(char** text, const GiveWay& giveWay = [] {});
    std::uint32_t SynthesizeLabel(std::int16_t* samples);
    std::uint32_t GetNumberOfGeneratedPcms() const { return m_generated; }
    void ResetNumberOfGeneratedPcms() { m_generated = 0; }
    static std::uint32_t GetNumberOfContinuousFullStops(const char* text, std::int32_t* bytes)
    {
        return ::GetNumberOfContinuousFullStops(text, bytes);
    }

    // ---- Speech controls
    void SetSpeechSpeed(std::uint32_t level);
    std::uint32_t VoiceControl(std::int32_t pitch, std::int32_t spectrum, std::int32_t speed);
    void ApplyPercentages();  // of the last VoiceControl, for the engine chosen since
    void VoiceSelect(std::uint32_t type);
    void SetCtrlParam_SpeechSpeed(float offset);
    void SetCtrlParam_Pitch(float offset);
    void SetCtrlParam_Spectrum(float offset);
    void SetFramePeriod(std::int32_t samples);
    std::int32_t GetFramePeriod() { return m_config.GetCtrlParam()->m_frame_period; }
    std::int32_t GetSamplingRate() { return m_config.GetCtrlParam()->m_sampling_rate; }
    std::uint32_t GetVolume() { return m_config.GetCtrlParam()->m_volume; }

    // ---- WAV files at the voice's rate
    void SetWaveHeader(void* header, std::int32_t dataBytes);
    std::uint32_t SaveWave(const char* path, const std::int16_t* samples, std::int32_t dataBytes);
    std::uint32_t SaveWave_Header(void* stream, std::int32_t dataBytes);
    std::uint32_t SaveWave_Pcm(void* stream, const std::int16_t* samples, std::int32_t count);

    // ---- Properties: of any voice's file, and of the statistical voice that is loaded
    static std::uint32_t LoadProperty(char** value, const char* key, const char* directory, char separator,
                                      const char* language, const char* country, const char* voice,
                                      std::uint32_t number);
    static std::uint32_t LoadProperty_1(char** value, const char* key, const char* directory, const char* file);
    std::uint32_t SetProperty(const char* key, const char* value);
    const char* GetProperty(const char* key) const { return m_properties.GetProperty(key); }

    // The number of locales, then the version.
    static std::uint32_t GetVersion() { return LOCALE_GetNumberOfTTSLangauges() * 10'000'000 + 2'001'081; }
    static const char* GetVersion_String() { return config::kVersion; }

private:
    enum class State
    {
        Ready,        // no text waits
        NextSentence,
        NextChunk,
        Frames,       // of a chunk
        Finalized,    // no voice is loaded
    };

    // What the host asked of VoiceControl, in percent.
    struct Percentages
    {
        std::int32_t pitch = 100, spectrum = 100, speed = 100;
    };

    enum class Input { Text, Labels };
    static constexpr std::uint32_t kNoSentenceLeft = 51;
    static constexpr std::uint32_t kSentenceIsSilent = 52;  // the text goes on behind it

    void _Finalize();
    std::uint32_t StartFrontEnd();
    void StopFrontEnd();
    void ResetFrontEnd();
    analyzer::ILanguage& Text();
    void BeginSentence();
    void StopChunk();
    void StopSentence();
    std::uint32_t EndText(std::uint32_t result);  // answers `result`
    std::uint32_t _Synthesize(std::int16_t* samples, Input input);
    std::uint32_t _Phoneticize(char*& text);
    std::uint32_t _Step_LanguageProcessing();
    std::uint32_t TakeLabels();

    static std::uint32_t _CheckVoiceAvailable(_sTypeTTSVoice& voice);
    static std::uint32_t _CheckParametricValid(const _sTypeTTSVoice& voice);
    static std::uint32_t _CheckParametricInstalled(const _sTypeTTSVoice& voice);
    std::uint32_t _SetVoice(_sTypeTTSVoice& voice);
    void Use(_sTypeTTSVoice& voice);
    static std::uint32_t _LoadProperty(std::optional<std::string>& value, const char* key, const std::string& path);

    config::CProperty m_properties;  // the statistical voice's
    config::CConfig m_config{&m_properties};
    synth::CModel m_model{&m_config};
    frontend::CLabel m_labels{&m_config};
    synth::CSstream m_states{&m_config, &m_model, &m_labels};
    synth::CPstream m_parameters{&m_config, &m_model, &m_states};
    synth::CGstream m_wave{&m_config, &m_parameters};
    analyzer::ILanguage m_language{&m_labels};
    FrontEndTable m_mandarin = {};  // drives mainland Mandarin in place of m_language
    _eTypeLanguage m_spoken = LANGUAGE_none;  // by the voice that is loaded
    State m_state = State::Ready;
    std::uint32_t m_generated = 0;  // samples since the text came
    Percentages m_percentages;
};

}
