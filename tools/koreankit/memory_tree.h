// Learns a decision tree from examples: it asks for one feature after the other, and keeps
// only what differs from the commonest answer so far.
#pragma once

#include "datakit/byte_writer.h"

#include <cstdint>
#include <string>
#include <vector>

namespace qlv::koreankit {

struct TreeExample
{
    std::vector<std::uint32_t> values;  // in the order of the questions: a number, or the place of a text
    char answer = 0;
    float weight = 1;
};

struct TreeQuestion
{
    std::uint32_t feature;
    bool is_text;
};

// What fewer examples than `least` show isn't learnt.
datakit::Bytes LearnTree(const std::vector<TreeQuestion>& questions, const std::vector<std::string>& texts, std::vector<TreeExample> examples, float least);

}
