// Reads an HMM voice in the one-file format of HTS 2.3: a text header, binary
// pdfs, and decision trees as text.
#pragma once

#include "datakit/voice.h"

#include <filesystem>

namespace qlv::voicebuild {

// The records are those of the file, not yet the engine's.
struct HtsVoice
{
    datakit::VoiceStream durations;  // 5 means, 5 variances
    datakit::VoiceStream spectrum;   // 3 windows of means, 3 windows of variances
    datakit::VoiceStream logF0;      // 3 means, 3 variances, weight of the voiced space
};

// Throws std::runtime_error with a reason for a file that it can't read.
HtsVoice ReadHtsVoice(const std::filesystem::path& file);

}
