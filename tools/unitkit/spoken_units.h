// Makes a voice of units that are cut from whole sentences.
#pragma once

#include "datakit/unit_voice.h"
#include "unitkit/phone_distances.h"
#include "unitkit/reader.h"
#include "unitkit/voice_source.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace qlv::unitkit {

class CUnitCutter
{
public:
    explicit CUnitCutter(const VoiceSource& source);

    void Add(const ReadPhrase& phrase, const recording::Recording& recording);
    datakit::UnitVoice Finish();

private:
    datakit::UnitVoice m_voice;
    std::map<std::string, std::uint16_t> m_phones;
    CPhoneSpectra m_spectra;
    std::vector<std::int16_t> m_sound;
    std::uint32_t m_next = 0;  // unit in the order of the recordings
};

}
