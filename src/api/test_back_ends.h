// Scripted stand-ins for the back ends and for the Mandarin front end, and a folder with
// voices for all of them.
#pragma once

#include "datakit/control_file.h"
#include "synth/test_voice.h"

#include <cstdint>
#include <deque>
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

namespace qlv::api {

struct TestBackEnds
{
    std::string calls;  // of the Korean engine and of the service, as "StartTask FetchAudio ..."
    std::string accept;
    std::string text;
    std::deque<std::vector<std::int16_t>> chunks;  // what the next texts come to
    std::int32_t startTask = 0;                    // what StartTask answers
    _eTypeEngine inventory = ENGINE_unit_selection;  // what CreateEngine finds
    bool noMemory = false;                         // CreateTask fails
    bool endlessSilence = false;                   // the Korean engine's text has nothing to speak
    std::function<void()> whileFetching = [] {};

    void Note(const char* call) { calls += (calls.empty() ? "" : " ") + std::string(call); }
};
inline TestBackEnds g_backEnds;

// A statistical voice for zh_CN, a Korean voice x01 and a unit-selection voice en_US M02.
// Sentences of the Mandarin front end are phonemes: "sil a sp s sil", with "sp" between two
// chunks; "-" and "¿" are sentences without speech, "#" one that fails.
class TestVoices
{
public:
    TestVoices()
    {
        for (const char* type : {"dt", "qs", "am", "cfg"})
            std::filesystem::rename(m_voice.folder / (std::string("v.") + type),
                                    m_voice.folder / (std::string("qlv_zh_CN_f00.") + type));
        m_voice.Write("qlv_zh_CN.lng", {});
        const datakit::Bytes inventory = datakit::WriteControlFile({.properties = {{"_DB_name", "us"}}});
        std::filesystem::create_directories(m_voice.folder / "qlv_ko_KR_x01.am");
        std::filesystem::create_directories(m_voice.folder / "qlv_en_US_M02.am/belib/data/voices");
        m_voice.Write("qlv_ko_KR_x01.am/TTSDBJJ.dat", {});
        m_voice.Write("qlv_en_US_M02.am/belib/cfg", inventory);
        m_voice.Write("qlv_en_US_M02.am/belib/lng", {});
        m_voice.Write("qlv_en_US_M02.am/belib/data/voices/us.vbk", {});
    }

    std::uint32_t Choose(const char* voice) const
    {
        const std::string folder = m_voice.folder;
        const std::string_view letter = voice;
        return letter == "f"   ? QLVSetVoice(0, folder.c_str(), '/', "zh", "CN", voice, 0)
               : letter == "x" ? QLVSetVoice(0, folder.c_str(), '/', "ko", "KR", voice, 1)
                               : QLVSetVoice(0, folder.c_str(), '/', "en", "US", voice, 2);
    }

private:
    synth::CTestVoice m_voice{synth::MakeTestVoice(), datakit::VoiceForm::Compact, LANGUAGE_zh_CN};
};

}
