// A free voice that lends its sounds: a file of data/voices/ tells where it is and how
// its phones are used.
#pragma once

#include "datakit/voice.h"
#include "voicebuild/recipe.h"
#include "voicebuild/melody.h"

#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <vector>

namespace qlv::voicebuild {

struct Lender
{
    std::string file;                    // in the folder of packages
    float level = 0;                     // added to coefficient 0
    std::map<int, std::vector<float>> spectrum;  // by sampling rate: how much each coefficient moves in a sentence
    float movement = 0.5f;               // the share of it that is enforced: more sounds clearer, too much harsh
    std::string fall = "0";              // by how many semitones a phrase begins higher than she does, in languages without tones
    float range = 1;                     // how much more her pitch moves than the means of its states
    Pauses pauses;
    std::string paragraph = "0";         // by how many ms a paragraph pauses longer than a sentence
    std::string accents;                 // what its labels say where ours know nothing
    std::map<std::string, std::vector<std::string>> questions;  // patterns that mean others
    Melody melody, tonal_melody;         // the other is for languages with tones
    std::vector<std::string> voiced_obstruents;
    std::map<std::string, Recipes, std::less<>> sounds;  // by IPA
};

// Throws std::runtime_error with the line of a mistake.
Lender ReadLender(const std::filesystem::path& file);

// Durations, spectrum and log F0 in the engine's own records.
struct LentVoice
{
    datakit::VoiceStream durations, spectrum, logF0;
};
LentVoice LoadVoice(const Lender& lender, const std::filesystem::path& packages, int rate);

}
