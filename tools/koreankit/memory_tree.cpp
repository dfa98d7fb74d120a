/*
 * Learns a tree by asking the questions in their given order, one for each level. At each level
 * the examples are sorted by the value asked for, and each run of equal values is learnt by
 * itself. A node begins with a default, the commonest answer of its examples, and a branch is kept
 * only if it leads elsewhere. Nodes refer to each other by their place in m_nodes, where children
 * come before their parents.
 */
#include "koreankit/memory_tree.h"

#include "datakit/language.h"

#include <algorithm>
#include <array>
#include <map>
#include <span>

namespace qlv::koreankit {

using datakit::TreeNode;

namespace {

class CTreeLearner
{
public:
    CTreeLearner(const std::vector<TreeQuestion>& questions, const std::vector<std::string>& texts, float least)
        : m_questions(questions), m_texts(texts), m_least(least) {}

    // Learns once per object: the nodes are moved out at the end, while m_leaves still holds their
    // old places.
    datakit::Bytes Learn(std::span<TreeExample> examples)
    {
        const std::uint32_t root = Learn(examples, 0, Commonest(examples));
        std::vector<std::uint32_t> types;
        for (const TreeQuestion& question : m_questions)
        {
            constexpr std::uint32_t kNumber = 1, kText = 4;
            // The table is indexed by feature, not by question. Questions about the features 0 and
            // 3 make four entries, of which 1 and 2 stay kNumber.
            types.resize(std::max<std::size_t>(types.size(), question.feature + 1), kNumber);
            types[question.feature] = question.is_text ? kText : kNumber;
        }
        return datakit::WriteTree(types, std::move(m_nodes), root);
    }

private:
    // On a tie the smallest byte wins, as max_element returns the first maximum. Without examples
    // the answer is 0.
    static char Commonest(std::span<const TreeExample> examples)
    {
        std::array<float, 256> weights = {};
        for (const TreeExample& example : examples)
            weights[static_cast<std::uint8_t>(example.answer)] += example.weight;
        return static_cast<char>(std::ranges::max_element(weights) - weights.begin());
    }

    // Each answer has a single leaf, so comparing places in m_nodes is enough to compare answers.
    std::uint32_t Leaf(char answer)
    {
        const auto [leaf, isNew] = m_leaves.try_emplace(answer, static_cast<std::uint32_t>(m_nodes.size()));
        if (isNew)
            m_nodes.push_back({.feature = 0, .answers = {}, .leaf = std::string(1, answer)});
        return leaf->second;
    }

    // All of these examples have the same values up to `depth`.
    std::uint32_t Learn(std::span<TreeExample> examples, std::size_t depth, char answer)
    {
        if (depth == m_questions.size() || std::ranges::all_of(examples, [&](const TreeExample& e) { return e.answer == answer; }))
            return Leaf(answer);
        // Sorts in place. Deeper calls reorder only their own run, so `begin` and `end` stay right
        // here.
        std::ranges::sort(examples, {}, [&](const TreeExample& e) { return e.values[depth]; });
        // The empty key holds the default, for values without a branch of their own.
        TreeNode node{.feature = m_questions[depth].feature, .answers = {{{}, Leaf(answer)}}, .leaf = {}};
        for (std::size_t begin = 0, end = 0; begin < examples.size(); begin = end)
        {
            const std::uint32_t value = examples[begin].values[depth];
            float weight = 0;
            for (; end < examples.size() && examples[end].values[depth] == value; ++end)
                weight += examples[end].weight;
            const std::span<TreeExample> same = examples.subspan(begin, end - begin);
            // The sum of weights counts, not the number: with a `least` of 2, three examples of
            // weight 0.5 are too few and fall to the default.
            if (weight < m_least)
                continue;
            const std::uint32_t child = Learn(same, depth + 1, Commonest(same));
            if (child == Leaf(answer))
                continue;
            node.answers.push_back({m_questions[depth].is_text ? TreeNode::Key(m_texts[value]) : TreeNode::Key(value), child});
        }
        // Nothing differs from the default, so a leaf will do, and the caller can drop this branch
        // in turn.
        if (node.answers.size() == 1)
            return Leaf(answer);
        m_nodes.push_back(std::move(node));
        return static_cast<std::uint32_t>(m_nodes.size() - 1);
    }

    // These two belong to the caller and have to outlive the learner.
    const std::vector<TreeQuestion>& m_questions;
    const std::vector<std::string>& m_texts;
    float m_least;
    std::vector<TreeNode> m_nodes;
    std::map<char, std::uint32_t> m_leaves;
};

}

datakit::Bytes LearnTree(const std::vector<TreeQuestion>& questions, const std::vector<std::string>& texts, std::vector<TreeExample> examples, float least)
{
    return CTreeLearner(questions, texts, least).Learn(examples);
}

}
