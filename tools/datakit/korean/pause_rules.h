// Writes the breaks that a voice's own rules ask for (see src/korean/phrasing/pause_rules.h).
#pragma once

#include "datakit/korean/dictionary.h"

#include <map>
#include <string>
#include <vector>

namespace qlv::datakit {

struct PauseRule
{
    static constexpr char kAsItIs = 'c';

    char level = kAsItIs;        // of the break, or kAsItIs
    char kind = '*';             // what the pattern is compared with, see pause_rules.cpp there
    char excluded = 0;           // the context that it isn't for
    std::string pattern = {};    // UTF-8, as the words
};

// By the word behind the break. The rules of the first word in their order are also tried when
// no other fits, whatever the word.
Bytes WritePauseRules(const std::map<std::string, std::vector<PauseRule>>& rules);

}
