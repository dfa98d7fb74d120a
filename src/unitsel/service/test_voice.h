// For tests: the file of a voice that has phones, but no recordings.
#pragma once

#include "unitsel/modules/diphone_db.h"

#include <cstring>
#include <string>
#include <utility>
#include <vector>

namespace qlv::unitsel {

struct VoiceTraits
{
    std::string name;
    std::uint32_t language = 7;  // en-us
    std::uint32_t flags = 0;
    std::vector<std::pair<std::string, std::uint32_t>> phones = {};  // with their properties
};

inline std::string TestVoice(const VoiceTraits& traits)
{
    std::string phones;
    for (const auto& [name, properties] : traits.phones)
    {
        phones.append(reinterpret_cast<const char*>(&properties), sizeof properties);
        phones.append({static_cast<char>(traits.language), 5});  // the alphabet of front ends
        for (const char c : name)
            phones.append({c, 0});
        phones.append({0, 0});
    }

    TBinVoiceHeader header = {};
    header.formatVersion = TBinVoiceHeader::kFormatVersion;
    traits.name.copy(header.voiceName, sizeof header.voiceName - 1);
    header.sampleRate = 16000;
    header.maskedVoiceId = 0x12345678;
    header.languageId = traits.language;
    header.phoneFlags = traits.flags;
    header.phoneCount = static_cast<std::uint32_t>(traits.phones.size());
    header.phoneTableOffset = sizeof header;
    header.diphoneTableOffset = header.instanceTableOffset = header.dataAreaOffset = sizeof header + phones.size();
    header.pitchMarkFlags = TBinVoiceHeader::kNoPitchMarks;
    header.keyLength = 4;
    std::memcpy(header.scrambleKey, "ABCD", 4);
    return std::string(reinterpret_cast<const char*>(&header), sizeof header) + phones;
}

}
