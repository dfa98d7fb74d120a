// Chooses one analysis for each eojeol: the most likely way through the sentence.
#pragma once

#include "korean/text/ktagger/results.h"

#include <cstdint>
#include <string>
#include <vector>

namespace qlv::korean {

// Reuses its tables from sentence to sentence.
class CPathTagger
{
public:
    // An analysis for each eojeol as "text_TAG+text_TAG", in KS code. Needs the analyser's
    // and the tagger's resources.
    std::vector<std::string> Choose(const CResultBuffer& results);

private:
    struct Step
    {
        double score = 0;
        std::uint32_t previous = 0;
    };
    std::vector<Step> m_steps;
};

}
