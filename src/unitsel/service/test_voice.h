// For tests: the smallest file of a voice, which has nothing but its header.
#pragma once

#include "unitsel/modules/diphone_db.h"

#include <cstring>
#include <string>

namespace qlv::unitsel {

struct VoiceTraits
{
    std::string name;
    std::uint32_t language = 7;  // en-us
    std::uint32_t flags = 0;
};

inline std::string TestVoice(const VoiceTraits& traits)
{
    TBinVoiceHeader header = {};
    header.formatVersion = TBinVoiceHeader::kFormatVersion;
    traits.name.copy(header.voiceName, sizeof header.voiceName - 1);
    header.sampleRate = 16000;
    header.maskedVoiceId = 0x12345678;
    header.languageId = traits.language;
    header.phoneFlags = traits.flags;
    header.phoneTableOffset = header.diphoneTableOffset = header.instanceTableOffset = header.dataAreaOffset = sizeof header;
    header.pitchMarkFlags = TBinVoiceHeader::kNoPitchMarks;
    header.keyLength = 4;
    std::memcpy(header.scrambleKey, "ABCD", 4);
    return {reinterpret_cast<const char*>(&header), sizeof header};
}

}
