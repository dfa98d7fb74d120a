// Lets a voice speak another language. Its trees ask for its own phones by name: their
// questions are rewritten to ask for the phonemes that borrow them, and phonemes that are
// more than one phone get a branch of their own.
#pragma once

#include "datakit/voice.h"
#include "voicebuild/recipe.h"

#include <string>
#include <vector>

namespace qlv::voicebuild {

struct LentSound
{
    std::string phoneme;  // as labels name it
    Recipes recipes;
};

// Changes the streams of a voice whose records are the engine's, see mapping.h.
void LendDurations(datakit::VoiceStream& durations, const std::vector<LentSound>& sounds);
void LendSpectrum(datakit::VoiceStream& spectrum, const std::vector<LentSound>& sounds);
void LendLogF0(datakit::VoiceStream& logF0, const std::vector<LentSound>& sounds);

// For labels that show a syllable's vowel where others show its stress, as "/B:a1-" for
// "/B:1-": lets questions about stress understand them.
void AskVowelsForStress(datakit::VoiceStream& stream, const std::vector<LentSound>& sounds);

}
