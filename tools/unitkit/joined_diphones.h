// Makes a voice of recorded diphones: one or two recordings for each pair of phones.
#pragma once

#include "datakit/unit_voice.h"
#include "unitkit/diphone_recordings.h"
#include "unitkit/voice_source.h"

#include <string>
#include <vector>

namespace qlv::unitkit {

// Names nothing but the phones, units and sounds. Recordings of phones that the source
// doesn't list are left out.
datakit::UnitVoice MakeDiphoneVoice(const VoiceSource& source, std::vector<DiphoneRecording> recordings);

}
