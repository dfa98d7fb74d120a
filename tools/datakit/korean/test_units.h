// A tiny Korean voice for tests: a buzz for each voiced phone, noise for the others, silence and
// a click for stops.
#pragma once

#include "korean/synth/prosody/phoneme_prosody.h"

#include <string>
#include <string_view>

namespace qlv::datakit {

// Writes TTSDBAA.dat and TTSDBJJ.dat. `folder` ends with a separator.
void WriteTestUnits(const std::string& folder);

// A record for each letter: breaks and phones of 100 ms, at 200 Hz.
korean::SentenceProsody MakeProsody(std::string_view phones);

}
