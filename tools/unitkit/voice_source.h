// What the voice.txt of a voice of recorded units tells, see data/README.md.
#pragma once

#include "datakit/unit_voice.h"

#include <filesystem>
#include <string>
#include <vector>

namespace qlv::unitkit {

struct VoiceSource
{
    bool is_male = false;
    std::string words;                       // a file beside it, with words that the language's own voice reads
    std::size_t sentences = 0;               // so many sentences of these
    std::string diphones;                    // a file among the packages; without it, units are cut from what is read
    std::vector<double> lengths = {1};       // parts of each recorded half, to choose from
    std::vector<double> pitches;             // each recording is offered so much higher or lower, too
    double rise = 1;                         // how much higher questions end than they were read
    std::vector<datakit::UnitPhone> phones;  // the pause comes first
    std::string options;                     // names and values for the search of units
};

// `language` is the engine's id for phones. Throws std::runtime_error with the line of a mistake.
VoiceSource ReadVoiceSource(const std::filesystem::path& file, std::uint8_t language);

}
