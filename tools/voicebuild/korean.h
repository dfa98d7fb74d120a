// Voices for Korean, whose labels tell much less than those of other languages:
//
//     m^u-lx+#e=x/S:2@1_2/U:2_3|1-0
//
// Phones; the syllable in its word, from either end, and the word's syllables; the word in
// its phrase; whether this is the sentence's last sound, and a question.
#pragma once

#include "datakit/voice.h"

#include <string>
#include <vector>

namespace qlv::voicebuild {

// Lets questions for the usual labels ask these. What they don't tell is as in an ordinary
// stressed syllable in the middle of a sentence. `initials` are the phones that only begin
// syllables.
void AskKoreanLabels(datakit::VoiceStream& stream, const std::vector<std::string>& initials);

}
