// The Korean engine as its entry points use it: one voice, one text at a time, with the voice's
// settings in percent.
#pragma once

#include "korean/text/types/engine_record.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::korean {

// Why a call of the wrapper failed.
enum BrevoCode
{
    kBrevoOk = 0,
    kBrevoRefused = 1,        // nothing is playing, or paused
    kBrevoLoaded = 3,         // a voice is loaded already
    kBrevoNoVoice = 4,        // the voice's files can't be used
    kBrevoNoMemory = 5,
    kBrevoNoEngine = 7,
    kBrevoPlaying = 12,
    kBrevoOutOfRange = 13,
    kBrevoNoDictionary = 17,  // no engine to take it
};

// What a host's speed and pitch come to, in percent. Hosts may set anything.
int SpeedInPercent(float speed);
int PitchInPercent(float offset);

class CBrevoTTSCE
{
public:
    int LoadEngine(std::string_view directory);
    void UnLoadEngine();

    // 1 when the text, in KS code, was started. 0 when it was refused, kBrevoPlaying while
    // another one plays.
    int _Play_step1(std::string_view text);
    int _Play_step2();        // speaks on, at most to the sentence's end; 0 when nothing is left
    bool IsWithinSentence() const { return m_engine && m_engine->speakOn; }
    void _Play_step3();       // closes the text

    // What _Play_step2 spoke last, until the text is closed.
    const std::vector<std::int16_t>& Samples() const { return m_samples; }

    int Stop();
    int Pause();
    int Resume();
    int IsPlay() const { return m_isPlaying; }
    int IsPaused() const { return m_isPaused; }

    // In percent. Speeds beyond what a text may ask for are taken.
    int SetPitch(int percent);
    int SetSpeed(int percent);
    int SetVolume(int percent);
    int GetPitch() const { return m_engine ? m_pitch : 0; }
    int GetSpeed() const { return m_engine ? m_speed : 0; }
    int GetVolume() const { return m_volume; }
    int GetSpeaker() const { return m_speaker; }

    int SetGwalho(bool readsBrackets);

    // Kept for the host; the engine speaks alike in all of them.
    int SetTTSMode(unsigned mode) { return mode > 4 ? kBrevoOutOfRange : (m_mode = mode, kBrevoOk); }
    unsigned GetTTSMode() const { return m_mode; }
    int SetPostFilter(unsigned filter) { return filter > 3 ? kBrevoOutOfRange : (m_postFilter = filter, kBrevoOk); }
    unsigned GetPostFilter() const { return m_postFilter; }
    void SetVolumeWavOut(unsigned volume) { m_waveOutVolume = volume; }
    static std::string_view GetTTSEdInfo() { return "ZiruzOVEVA DU060Z02"; }

    // `entry`: the one that failed, counted from 1.
    int LoadUserDict(const std::string& path, int& code, int& entry);
    void UnLoadUserDict();

private:
    static int PcmOutputCallback(void* context, const BlockRecord& block);
    int SetAttribute(const char* name, int percent, int& current);

    std::unique_ptr<TTSThread> m_engine;  // while a voice is loaded
    std::vector<std::int16_t> m_samples;
    int m_speaker = 0;
    int m_pitch = 100, m_speed = 100, m_volume = 100;
    unsigned m_mode = 0, m_postFilter = 0, m_waveOutVolume = 65535;
    bool m_isPlaying = false, m_isPaused = false;
};

}
