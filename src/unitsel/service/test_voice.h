// For tests: a voice's file as a text, for a folder of files, and texts as its parts.
#pragma once

#include "datakit/unit_voice.h"

#include <span>
#include <string>
#include <string_view>

namespace qlv::unitsel {

inline datakit::Bytes ToBytes(std::string_view text)
{
    const auto bytes = std::as_bytes(std::span(text));
    return {bytes.begin(), bytes.end()};
}

inline std::string TestVoice(const datakit::UnitVoice& voice)
{
    const datakit::Bytes bytes = datakit::WriteUnitVoice(voice);
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

}
