// Writes the dictionary by which a text without marks between its words is cut: a decision
// tree that frontend::AddDictionaryWords asks.
#pragma once

#include "datakit/byte_writer.h"

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace qlv::datakit {

struct DictionaryWord
{
    struct Part
    {
        std::uint8_t pos = 0;
        float score = 0;  // the greater, the more usual
    };

    std::vector<std::string> units = {};  // its characters, or its syllables
    std::vector<Part> parts = {};    // of speech; at most 9
    std::string pronunciation = {};
};

// No word may be there twice, nor have more than 200 units.
Bytes WriteWordDictionary(std::span<const DictionaryWord> words);

}
