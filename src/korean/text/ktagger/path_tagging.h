// Chooses one analysis for each eojeol: the most likely way through the sentence.
#pragma once

#include "korean/text/ktagger/results.h"

#include <cstdint>
#include <string>
#include <vector>

namespace qlv::korean {

// "text_TAG+text_TAG", in KS code.
std::string ResultString(const Candidate& candidate);

// Reuses its tables from sentence to sentence.
class CPathTagger
{
public:
    // One candidate for each eojeol. Needs the analyser's and the tagger's resources.
    std::vector<Candidate> Choose(const CResultBuffer& results);

private:
    struct Step
    {
        double score = 0;
        std::uint32_t previous = 0;
    };
    std::vector<Step> m_steps;
};

}
