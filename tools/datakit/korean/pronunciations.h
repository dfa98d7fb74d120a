// Writes the pronunciation dictionaries of the Korean engine (see
// src/korean/text/pronunciation/dictionaries.h). Keys are UTF-8.
#pragma once

#include "datakit/korean/dictionary.h"
#include "datakit/korean/pause_rules.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace qlv::datakit {

struct Pronunciations
{
    std::map<std::string, std::string> words = {};  // phones by "word_POS"
    std::map<std::string, int> counters = {};       // as GetPronNBUFeature answers
    std::map<std::string, int> insertedN = {};      // 1 by "word_POS"

    // Where the first speaker drops a ㅎ. At most four finals.
    struct DroppedH
    {
        char final, result;
        std::vector<std::string> contexts;          // the phones before the final and behind the ㅎ
    };
    std::vector<DroppedH> droppedH = {};

    std::map<std::string, std::vector<PauseRule>> pauses = {};

    std::map<std::string, std::uint32_t> letterPairs = {};  // how often English words have "TH"
};

// By their names. Throws std::invalid_argument for what doesn't fit the format.
KoreanFiles WritePronunciations(const Pronunciations& pronunciations);

}
