// The nodes and questions of letter trees, as they grow: what is the same stands there once.
#pragma once

#include "datakit/letter_to_sound.h"

#include <cstdint>
#include <map>
#include <optional>

namespace qlv::langkit {

// Builds letter trees from the bottom up while sharing equal parts. Callers make leaves first and
// pass their places to Ask, which drops a question whose two answers are the same node and
// otherwise numbers the question and adds a node. Both maps mirror what this table appended to the
// trees, so nothing else may add or reorder entries meanwhile, and the trees must outlive the
// table. Question numbers stay below kLeaf, and known questions still work once those are used up.
class CTreeTable
{
public:
    using Node = std::uint32_t;  // its place

    explicit CTreeTable(datakit::LetterTrees& trees) : m_trees(trees) {}

    Node Leaf(std::uint8_t phoneme) { return Add({.phoneme = phoneme}); }

    // Nothing if the numbers of questions are used up.
    std::optional<Node> Ask(const datakit::LetterTrees::Question& question, Node yes, Node no)
    {
        constexpr std::uint16_t kLeaf = datakit::LetterTrees::Node::kLeaf;

        if (yes == no)
            return yes;
        const auto known = m_questions.find(question);
        if (known != m_questions.end())
            return Add({known->second, yes, no});
        if (m_trees.questions.size() >= kLeaf)
            return std::nullopt;
        const auto number = static_cast<std::uint16_t>(m_trees.questions.size());
        m_trees.questions.push_back(question);
        m_questions.emplace(question, number);
        return Add({number, yes, no});
    }

private:
    Node Add(const datakit::LetterTrees::Node& node)
    {
        const auto [place, isNew] = m_nodes.try_emplace(node, static_cast<Node>(m_trees.nodes.size()));
        if (isNew)
            m_trees.nodes.push_back(node);
        return place->second;
    }

    datakit::LetterTrees& m_trees;
    std::map<datakit::LetterTrees::Node, Node> m_nodes;
    std::map<datakit::LetterTrees::Question, std::uint16_t> m_questions;
};

}
