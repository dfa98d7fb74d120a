#include "korean/synth/engine/wrapper.h"

#include "korean/synth/engine/control.h"
#include "korean/synth/joining/block_record.h"
#include "korean/text/normalise/user_dictionary.h"

#include <algorithm>
#include <cmath>

namespace qlv::korean {

namespace {

constexpr std::uint16_t kBlockBytes = 1600;  // 50 ms: the first block of a text shall come soon

bool IsWithin(VoiceRange range, int value) { return value >= range.lowest && value <= range.highest; }

int ToInt(float value)
{
    constexpr float kLargest = 10000;
    return std::isfinite(value) ? static_cast<int>(std::clamp(value, -kLargest, kLargest)) : 0;
}

}

// In single precision 100 times 1.8 is 180, in double it falls short of it.
int SpeedInPercent(float speed) { return std::max(ToInt(100 * speed), 60); }
int PitchInPercent(float offset) { return 100 + ToInt(offset / 15); }

int CBrevoTTSCE::LoadEngine(std::string_view directory)
{
    if (m_engine)
        return kBrevoLoaded;
    std::string path(directory);
    if (!path.ends_with('/') && !path.ends_with('\\'))
        path += '/';
    m_speaker = 0;
    m_pitch = m_speed = m_volume = 100;
    m_isPlaying = m_isPaused = false;
    std::unique_ptr<TTSThread> engine = InitTTSThread(this, PcmOutputCallback, 0, m_speaker);
    if (LoadTTSEngine(std::move(path)) != 0)
        return kBrevoNoVoice;
    m_engine = std::move(engine);
    return kBrevoOk;
}

void CBrevoTTSCE::UnLoadEngine()
{
    Stop();
    if (!m_engine)
        return;
    m_engine.reset();
    m_samples = {};
    UnLoadTTSEngine();
}

int CBrevoTTSCE::_Play_step1(std::string_view text)
{
    if (!m_engine)
        return 0;
    if (m_isPlaying && !m_isPaused)
        return kBrevoPlaying;
    if (m_isPaused)
        Stop();
    m_engine->outputBlockSize = kBlockBytes;

    // Tags that the last text left open end with it: one message must not silence the others.
    ResetTTSAttr(*m_engine);
    m_isPlaying = _TextToSpeech_step1(*m_engine, text, /*areTagsEnabled=*/true) == 1;
    return m_isPlaying;
}

int CBrevoTTSCE::_Play_step2()
{
    m_samples.clear();
    std::vector<std::int16_t> wholeSentence;  // stays empty: the speech comes in blocks
    if (m_engine && _TextToSpeech_step2(*m_engine, wholeSentence))
        return 1;
    m_isPlaying = false;
    return 0;
}

void CBrevoTTSCE::_Play_step3()
{
    m_isPlaying = false;
    m_samples.clear();
    if (!m_engine)
        return;
    _TextToSpeech_step4(*m_engine);
    _TextToSpeech_step5(*m_engine);
}

int CBrevoTTSCE::PcmOutputCallback(void* context, const BlockRecord& block)
{
    CBrevoTTSCE& self = *static_cast<CBrevoTTSCE*>(context);
    self.m_samples.insert(self.m_samples.end(), block.samples, block.samples + block.byteCount / sizeof(std::int16_t));
    return !self.m_isPlaying;
}

int CBrevoTTSCE::Stop()
{
    if (m_engine && m_isPlaying)
    {
        StopTextToSpeech(*m_engine);
        m_isPlaying = m_isPaused = false;
    }
    return kBrevoOk;
}

int CBrevoTTSCE::Pause()
{
    if (!m_isPlaying)
        return kBrevoRefused;
    m_isPaused = true;
    return kBrevoOk;
}

int CBrevoTTSCE::Resume()
{
    if (!m_isPaused)
        return kBrevoRefused;
    m_isPaused = false;
    return kBrevoOk;
}

int CBrevoTTSCE::SetAttribute(const char* name, int percent, int& current)
{
    if (!m_engine)
        return kBrevoNoEngine;
    current = percent;
    ChangeTTSAttr(*m_engine, "<" + std::string(name) + "=\"" + std::to_string(percent) + "\"> ");
    return kBrevoOk;
}

int CBrevoTTSCE::SetPitch(int percent)
{
    return m_engine && !IsWithin(kPitchRange, percent) ? kBrevoOutOfRange : SetAttribute("Pitch", percent, m_pitch);
}

int CBrevoTTSCE::SetSpeed(int percent) { return SetAttribute("Speed", percent, m_speed); }

int CBrevoTTSCE::SetVolume(int percent)
{
    return m_engine && !IsWithin(kVolumeRange, percent) ? kBrevoOutOfRange : SetAttribute("Volume", percent, m_volume);
}

int CBrevoTTSCE::SetGwalho(bool readsBrackets)
{
    if (!m_engine)
        return kBrevoNoEngine;
    m_engine->readsBrackets = readsBrackets;
    return kBrevoOk;
}

int CBrevoTTSCE::LoadUserDict(const std::string& path, int& code, int& entry)
{
    constexpr int kDictionaryCodes = 100;  // of the dictionary, among the engine's

    if (!m_engine)
        return kBrevoNoDictionary;
    const UserDictStatus status = LoadUSRDict(m_engine.get(), path);
    if (status.code == UserDictCode::Loaded)
        return kBrevoOk;
    code = static_cast<int>(status.code) + kDictionaryCodes;
    entry = status.entry;
    return kBrevoRefused;
}

void CBrevoTTSCE::UnLoadUserDict() { UnLoadUSRDict(m_engine.get()); }

}
