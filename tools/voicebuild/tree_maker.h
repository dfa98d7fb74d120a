// Builds the decision trees of a voice from their leaves. Branches that are the same are
// stored once, and questions whose answers make no difference vanish.
#pragma once

#include "datakit/voice.h"

#include <cstddef>
#include <map>
#include <string>
#include <vector>

namespace qlv::voicebuild {

class CTreeMaker
{
public:
    using Node = std::size_t;

    // New questions are added to those of the stream that the tree is for.
    explicit CTreeMaker(std::vector<datakit::VoiceQuestion>& questions) : m_questions(questions) {}

    Node Leaf(const std::vector<float>& pdf);
    Node Ask(const std::vector<std::string>& patterns, Node yes, Node no);

    datakit::VoiceTree Finish(int state, Node root) const;

private:
    static constexpr std::size_t kLeaf = SIZE_MAX;

    struct Record
    {
        std::size_t question;
        Node yes, no;
        std::vector<float> pdf;
        auto operator<=>(const Record&) const = default;
    };

    Node Add(const Record& record);

    std::vector<datakit::VoiceQuestion>& m_questions;
    std::vector<Record> m_records;
    std::map<Record, Node> m_places;
};

}
