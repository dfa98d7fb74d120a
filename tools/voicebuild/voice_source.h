// What a language's voice.txt tells, see data/README.md.
#pragma once

#include "voicebuild/melody.h"

#include <filesystem>
#include <string>
#include <vector>

namespace qlv::voicebuild {

struct VoiceSource
{
    struct Sound
    {
        std::string phoneme;  // as labels name it
        std::string ipa;      // may be missing
        std::string recipe;   // the same, if the lender's usual one doesn't do
    };

    std::string name = "f00";
    std::string lender;
    int rate = 16000;     // samples in a second
    float length = 1;  // of all sounds, beside the lender's
    std::string fall;  // of phrases, if not the lender's
    bool has_stress_in_vowels = false;  // only labels of vowels tell it, as "a1"
    std::vector<Sound> sounds;  // none: the lender's own
    Tones tones;                // none: the lender's melody
    Melody melody;              // before the lender's
    Pauses pauses;              // where they aren't the lender's
};

// Throws std::runtime_error with the line of a mistake.
VoiceSource ReadVoiceSource(const std::filesystem::path& file);

}
