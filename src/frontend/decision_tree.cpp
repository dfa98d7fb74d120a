#include "frontend/decision_tree.h"

#include "util/bisect.h"
#include "util/byte_reader.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace qlv::frontend {

namespace {

constexpr std::size_t kMostDefaults = 256;
constexpr int kMostSteps = 100'000;  // more only in a circle

template<class Records>
bool Holds(const Records& records, std::uint32_t first, std::uint32_t count)
{
    return first <= records.size() && count <= records.size() - first;
}

}

bool CDecisionTree::Load(std::span<const std::byte> block)
{
    enum Word { Skipped, Root = 2, Questions = 3, Nodes = 5, Answers = 7, Ranges = 9, Words = 13 };
    std::array<std::uint32_t, Words> head{};
    util::CByteReader in(block);
    for (std::uint32_t& word : head)
        if (!in.Read(word))
            return false;

    Tree tree;
    std::span<const std::byte> skipped, pool;
    if (!in.Take(std::uint64_t{head[Skipped] & 0x3FFFFFFF} * 4, skipped) || !in.Read(head[Questions], tree.questions) ||
        !in.Read(head[Nodes], tree.nodes) || !in.Read(head[Answers], tree.answers) || !in.Read(head[Ranges], tree.ranges) ||
        !in.Take(in.Remaining(), pool))
        return false;
    tree.root = head[Root];
    tree.pool.assign(reinterpret_cast<const char*>(pool.data()), pool.size());
    if (!IsSound(tree))
        return false;
    m_tree = std::move(tree);
    return true;
}

bool CDecisionTree::IsSound(const Tree& tree)
{
    // Nodes may share answers: so each answer is judged once, for both kinds of keys that
    // point to something. The pool ends with a 0 byte of its own.
    std::vector<std::uint32_t> badTexts(1), badRanges(1);  // before each answer
    for (const Answer& answer : tree.answers)
    {
        badTexts.push_back(badTexts.back() + (answer.key > tree.pool.size()));
        badRanges.push_back(badRanges.back() + (answer.key >= tree.ranges.size()));
    }
    return tree.root < tree.nodes.size() && std::ranges::all_of(tree.nodes, [&](const Node& node) {
        if (node.question == kLeaf)
            return Holds(tree.pool, node.first, node.count);
        if (node.question >= tree.questions.size() || !Holds(tree.answers, node.first, node.count))
            return false;
        const std::uint32_t type = tree.questions[node.question];
        const bool hasDefault = node.count > 0 && tree.answers[node.first].key == kDefault;
        const std::uint32_t first = node.first + hasDefault, end = node.first + node.count;
        return (type != Text || badTexts[first] == badTexts[end]) && (type != Range || badRanges[first] == badRanges[end]);
    });
}

std::uint32_t CDecisionTree::Do(std::string_view& leaf, std::span<const TreeFeature> features) const
{
    // Answers that nodes on the way offer for anything else: a dead end further down
    // returns to the last of them.
    std::array<const Answer*, kMostDefaults> defaults;
    std::size_t pending = 0;

    std::uint32_t index = m_tree.root;
    for (int steps = 0; steps < kMostSteps && index < m_tree.nodes.size(); ++steps)
    {
        const Node& node = m_tree.nodes[index];
        if (node.question == kLeaf)
        {
            leaf = std::string_view(m_tree.pool).substr(node.first, node.count);
            return 0;
        }
        auto answers = std::span(m_tree.answers).subspan(node.first, node.count);
        if (answers.empty())
            return kTreeNoAnswers;
        const std::uint32_t type = m_tree.questions[node.question];
        if (type != Number && type != ShortNumber && type != SignedNumber && type != Text && type != Range)
            return kTreeBadQuestion;
        if (answers.front().key == kDefault)
        {
            if (pending == kMostDefaults)
                return kTreeBadNode;
            defaults[pending++] = &answers.front();
            answers = answers.subspan(1);
        }

        const Answer* answer = FindAnswer(answers, type, node.question < features.size() ? features[node.question] : TreeFeature());
        if (!answer && pending == 0)
            return kTreeNoDecision;
        index = answer ? answer->child : defaults[--pending]->child;
    }
    return kTreeBadNode;
}

const CDecisionTree::Answer* CDecisionTree::FindAnswer(std::span<const Answer> answers, std::uint32_t type, const TreeFeature& feature) const
{
    const auto search = [&](auto compare) -> const Answer* {
        const auto found = util::Bisect(static_cast<std::uint32_t>(answers.size()), [&](std::uint32_t i) { return compare(answers[i].key); });
        return found ? &answers[*found] : nullptr;
    };
    const std::uint32_t number = feature.number;
    const auto order = [](auto a, auto b) { return a < b ? -1 : a > b ? 1 : 0; };
    switch (type)
    {
    case Number: return search([&](std::uint32_t key) { return order(number, key); });
    case ShortNumber: return search([&](std::uint32_t key) { return order(number, key & 0xFFFF); });
    case SignedNumber: return search([&](std::uint32_t key) { return order(static_cast<std::int32_t>(number - key), 0); });
    case Text: return feature.text ? search([&](std::uint32_t key) { return std::strcmp(feature.text, &m_tree.pool[key]); }) : nullptr;
    default:
        return search([&](std::uint32_t key) {
            const NumberRange& range = m_tree.ranges[key];
            const auto value = static_cast<std::int32_t>(number);
            return value < range.low ? -1 : value > range.high ? 1 : 0;
        });
    }
}

}
