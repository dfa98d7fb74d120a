// Learns a decision tree from examples: which questions part them best into alike ones.
#pragma once

#include "datakit/korean/prosody_models.h"

#include <span>
#include <vector>

namespace qlv::recording {

struct Example
{
    std::vector<int> features;
    std::vector<float> answer;           // as many values in each example
};

struct TreeForm
{
    std::vector<bool> isNumeric;         // for each feature: a count, or one of the numbers 0 to 64
    std::size_t fewest = 12;             // examples in a part
};

// The answers are the means of the examples.
datakit::ProsodyTree LearnTree(const TreeForm& form, std::span<const Example> examples);

}
