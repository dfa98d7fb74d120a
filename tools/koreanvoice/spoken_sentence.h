// A sentence that the speaker of the recorded voice has read, and where each sound lies in it.
#pragma once

#include "korean/synth/selection/unit_stream.h"
#include "korean/text/types/up_list.h"
#include "recording/speaker.h"  // kFrameSamples

#include <cstddef>
#include <vector>

namespace qlv::koreanvoice {


// What the engine makes of a text before it looks for units. The pitch and the durations in it
// are those of models without knowledge.
struct PlannedSentence
{
    korean::UPList phrases;
    char sentenceClass = '$';             // '?' for a question
    korean::SentenceProsody records;
    korean::UnitStream units;             // made of the records
};

struct SpokenPhone
{
    std::size_t start = 0, length = 0;    // samples
};

struct SpokenSentence
{
    std::vector<SpokenPhone> phones;      // for each unit; breaks have no length
    std::vector<float> pitch;             // Hz in each frame, also between voiced sounds
};

}
