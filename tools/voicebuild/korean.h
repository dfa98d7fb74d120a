// Voices for Korean, whose labels tell much less than those of other languages:
//
//     m^u-lx+#e=x/S:2@1_2/U:2_3/E:S
//
// Phones; the syllable in its word, from either end, and the word's syllables; the word in
// its phrase, and how that ends.
#pragma once

#include "datakit/voice.h"

#include <string>
#include <vector>

namespace qlv::voicebuild {

constexpr char kKoreanLabelFormat[] =
    "(sentenceFront=#e)(sentenceEnd=#e)"
    "(P_prev_prev.identity)^(P_prev.identity)-(P_curr.identity)+(P_next.identity)=(P_next_next.identity)"
    "/S:(S_curr.position_forward)@(S_curr.position_backward)_(W_curr.#S)"
    "/U:(W_curr.position_forward)_(AP_curr.#W)/E:(AP_curr.ending)";

// Lets questions for the usual labels ask these. What they don't tell is as in an ordinary
// stressed syllable in the middle of a sentence. `initials` are the phones that only begin
// syllables.
void AskKoreanLabels(datakit::VoiceStream& stream, const std::vector<std::string>& initials, const std::vector<std::string>& vowels);

}
