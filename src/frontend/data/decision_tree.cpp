#include "frontend/data/decision_tree.h"

#include "util/bisect.h"
#include "util/byte_reader.h"

#include <algorithm>
#include <array>

namespace qlv::frontend {

namespace {

constexpr std::size_t kMostDefaults = 256;
constexpr int kMostTreeSteps = 100'000;  // more only in a circle

template<class Records>
bool Holds(const Records& records, std::uint32_t first, std::uint32_t count)
{
    return first <= records.size() && count <= records.size() - first;
}

// Those that the caller has, by the numbers of their questions.
class CFeatures
{
public:
    explicit CFeatures(std::span<const TreeFeature> features) : m_features(features) {}
    TreeFeature operator()(std::size_t question) const { return question < m_features.size() ? m_features[question] : TreeFeature(); }

private:
    std::span<const TreeFeature> m_features;
};

}

bool CDecisionTree::Load(CBlock block)
{
    enum Word { Skipped, Root = 2, Questions = 3, Nodes = 5, Answers = 7, Ranges = 9, Words = 13 };
    std::array<std::uint32_t, Words> head{};
    util::CByteReader in(block.Bytes());
    for (std::uint32_t& word : head)
        if (!in.Read(word))
            return false;

    Tree tree;
    std::span<const std::byte> skipped, pool;
    if (!in.Take(std::uint64_t{head[Skipped] & 0x3FFFFFFF} * 4, skipped) || !in.Read(head[Questions], tree.questions) ||
        !in.Take(head[Nodes], tree.nodes) || !in.Take(head[Answers], tree.answers) || !in.Read(head[Ranges], tree.ranges) ||
        !in.Take(in.Remaining(), pool))
        return false;
    for (std::uint32_t& type : tree.questions)
        if (type != Number && type != ShortNumber && type != SignedNumber && type != Text && type != Range)
            type = Unknown;
    tree.root = head[Root];
    tree.pool = {reinterpret_cast<const char*>(pool.data()), pool.size()};
    tree.block = std::move(block);
    m_tree = std::move(tree);
    m_numbers_behind = {};
    return true;
}

// A way down the tree. Remembers the answers that nodes on it offer for anything else:
// a dead end further down returns to the last of them.
struct CDecisionTree::Walk
{
    explicit Walk(std::uint32_t root) : index(root) {}
    Walk(const Walk& other) : index(other.index), steps(other.steps), pending(other.pending)
    {
        std::copy_n(other.defaults.begin(), pending, defaults.begin());
    }

    // Goes on behind an answer, or null for none.
    std::uint32_t Follow(const Answer* answer)
    {
        if (!answer && pending == 0)
            return kTreeNoDecision;
        index = answer ? answer->child : defaults[--pending]->child;
        return 0;
    }

    std::uint32_t index;
    int steps = 0;
    std::size_t pending = 0;
    std::array<const Answer*, kMostDefaults> defaults;
};

// Gives the answers of the node where the walk stands, none for a leaf, and puts its
// default aside. Nodes are only checked here: most of a large tree is never visited.
[[gnu::always_inline]] inline std::uint32_t CDecisionTree::Ask(Walk& walk, std::span<const Answer>& answers) const
{
    answers = {};
    if (++walk.steps > kMostTreeSteps || walk.index >= m_tree.nodes.size())
        return kTreeBadNode;
    const Node& node = m_tree.nodes[walk.index];
    if (node.question == kLeaf)
        return Holds(m_tree.pool, node.first, node.count) ? 0 : kTreeBadNode;
    if (node.question >= m_tree.questions.size() || !Holds(m_tree.answers, node.first, node.count))
        return kTreeBadNode;
    answers = m_tree.answers.subspan(node.first, node.count);
    if (answers.empty())
        return kTreeNoAnswers;
    if (m_tree.questions[node.question] == Unknown)
        return kTreeBadQuestion;
    if (answers.front().key == kDefault)
    {
        if (walk.pending == kMostDefaults)
            return kTreeBadNode;
        walk.defaults[walk.pending++] = &answers.front();
        answers = answers.subspan(1);
    }
    return 0;
}

std::uint32_t CDecisionTree::Do(std::string_view& leaf, std::span<const TreeFeature> features) const
{
    return Finish(Walk(m_tree.root), leaf, CFeatures(features));
}

std::uint32_t CDecisionTree::Do(std::string_view& leaf, const FeatureOf& featureOf) const
{
    return Finish(Walk(m_tree.root), leaf, featureOf);
}

std::uint32_t CDecisionTree::Finish(Walk walk, std::string_view& leaf, const auto& featureOf) const
{
    for (;;)
    {
        std::span<const Answer> answers;
        if (const std::uint32_t result = Ask(walk, answers))
            return result;
        const Node& node = m_tree.nodes[walk.index];
        if (node.question == kLeaf)
        {
            leaf = m_tree.pool.substr(node.first, node.count);
            return 0;
        }
        if (const std::uint32_t result = walk.Follow(FindAnswer(answers, m_tree.questions[node.question], featureOf(node.question))))
            return result;
    }
}

std::uint32_t CDecisionTree::DoForEach(std::size_t feature, std::span<std::string_view> leaves, std::span<TreeFeature> features) const
{
    // All values go the same way until one finds an answer of its own; that one leaves
    // the others and walks on alone.
    std::ranges::fill(leaves, std::string_view());
    Walk walk(m_tree.root);
    std::uint32_t result = 0;
    for (std::size_t decided = 0; result == 0 && decided < leaves.size();)
    {
        std::span<const Answer> answers;
        if ((result = Ask(walk, answers)) != 0)
            break;
        const Node& node = m_tree.nodes[walk.index];
        if (node.question == kLeaf)
        {
            for (std::string_view& leaf : leaves)
                if (!leaf.data())
                    leaf = m_tree.pool.substr(node.first, node.count);
            break;
        }
        const std::uint32_t type = m_tree.questions[node.question];
        if (node.question != feature)
        {
            result = walk.Follow(FindAnswer(answers, type, CFeatures(features)(node.question)));
            continue;
        }
        for (const Answer& answer : answers)
        {
            const NumberRange numbers = NumbersOf(answer, type);
            for (std::int64_t value = std::max(numbers.low, 0); value <= numbers.high && value < std::ssize(leaves); ++value)
            {
                std::string_view& leaf = leaves[static_cast<std::size_t>(value)];
                if (leaf.data())
                    continue;
                features[feature] = static_cast<std::uint32_t>(value);
                Walk own(walk);
                own.Follow(&answer);
                result = Finish(own, leaf, CFeatures(features));
                if (result != 0 && result != kTreeNoDecision)
                    return result;
                decided += result == 0;
            }
        }
        result = walk.Follow(nullptr);
    }
    return result == kTreeNoDecision ? 0 : result;
}

bool CDecisionTree::MayDecide(std::span<const TreeFeature> first) const
{
    Walk walk(m_tree.root);
    for (;;)
    {
        std::span<const Answer> answers;
        if (Ask(walk, answers) != 0)
            return true;  // Do tells what is wrong
        const Node& node = m_tree.nodes[walk.index];
        if (node.question >= first.size())
            return true;
        if (walk.Follow(FindAnswer(answers, m_tree.questions[node.question], first[node.question])) != 0)
            return false;
    }
}

std::vector<std::uint32_t> CDecisionTree::NumbersBehind(const char* text, std::uint32_t end) const
{
    return m_numbers_behind.Ask(text, end, [&] {
        std::vector<std::uint32_t> numbers;
        for (std::uint32_t number = 0; number < end; ++number)
            if (const TreeFeature first[] = {text, number}; MayDecide(first))
                numbers.push_back(number);
        return numbers;
    });
}

// The numbers that an answer is for.
CDecisionTree::NumberRange CDecisionTree::NumbersOf(const Answer& answer, std::uint32_t type) const
{
    if (type == Text)
        return {0, -1};
    if (type == Range)
        return RangeOf(answer.key);
    const auto number = static_cast<std::int32_t>(type == ShortNumber ? answer.key & 0xFFFF : answer.key);
    return {number, number};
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
    case Text:
        if (!feature.text)
            return nullptr;
        return search([&, text = feature.text](std::uint32_t key) {
            // Words are short, and most differ in their first letters: a call would take longer.
            const char *a = text, *b = key < m_tree.pool.size() ? &m_tree.pool[key] : "";
            for (; *a == *b && *a != '\0'; ++a)
                ++b;
            return static_cast<unsigned char>(*a) - static_cast<unsigned char>(*b);
        });
    default:
        return search([&](std::uint32_t key) {
            const NumberRange range = RangeOf(key);
            const auto value = static_cast<std::int32_t>(number);
            return value < range.low ? -1 : value > range.high ? 1 : 0;
        });
    }
}

}
