// Writes the tables of the Korean dependency parser (see src/korean/text/parser/tables.h).
// All texts are UTF-8; parts of speech are pos::Id, 0 for any.
#pragma once

#include "datakit/korean/dictionary.h"

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <utility>
#include <vector>

namespace qlv::datakit {

struct ParserTables
{
    using Pair = std::pair<int, int>;
    std::map<Pair, Pair> bigrams = {};                          // categories by the morphemes' parts of speech
    std::map<std::string, std::vector<std::string>> meanings = {};  // by "word_pos", the latter in small letters
    std::map<std::string, std::vector<std::string>> frames = {};    // by stem, pos and suffix code

    struct Test
    {
        int category = 0;
        int kind = 0;
        std::string words = {};
    };
    struct Rule
    {
        int group = 0, relation = 0, maxDistance = 0;
        std::array<Test, 4> tests = {};
    };
    std::vector<Rule> rules = {};                               // group by group
};

// Throws std::invalid_argument for what doesn't fit the format.
KoreanFiles WriteParserTables(const ParserTables& tables);

}
