// For tests: a voice's file as a text, for a folder of files.
#pragma once

#include "datakit/unit_voice.h"

#include <string>

namespace qlv::unitsel {

using datakit::ToBytes;

inline std::string TestVoice(const datakit::UnitVoice& voice)
{
    const datakit::Bytes bytes = datakit::WriteUnitVoice(voice);
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

}
