// Trees of questions about features, as "is the next word 'of'?". A leaf holds bytes
// that the caller understands. Trees choose parts of speech, phrase breaks and so on.
#pragma once

#include "frontend/data/block.h"
#include "util/memo.h"

#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>
#include <string_view>
#include <vector>

namespace qlv::frontend {

constexpr std::uint32_t kTreeNoAnswers = 15054;
constexpr std::uint32_t kTreeBadQuestion = 15055;
constexpr std::uint32_t kTreeNoDecision = 15056;  // no answer fits: callers go on without
constexpr std::uint32_t kTreeBadNode = 15057;

// What a question asks for: a number or a text, which may be missing.
struct TreeFeature
{
    TreeFeature() = default;
    TreeFeature(std::uint32_t value) : number(value) {}
    TreeFeature(const char* value) : text(value) {}

    const char* text = nullptr;
    std::uint32_t number = 0;
};

class CDecisionTree
{
public:
    // False for a damaged head; then it stays as it was. Walks tell of damaged nodes that they meet.
    bool Load(CBlock block);
    bool IsLoaded() const { return !m_tree.nodes.empty(); }

    // Answers 0 and the bytes of the leaf, or a code. A feature that the caller doesn't
    // have is 0 and no text. Safe from several threads.
    std::uint32_t Do(std::string_view& leaf, std::span<const TreeFeature> features) const;

    // The same for features that take time: a walk asks for few of them. Their texts must stay until the next one.
    using FeatureOf = std::function<TreeFeature(std::size_t)>;
    std::uint32_t Do(std::string_view& leaf, const FeatureOf& featureOf) const;

    // The same for each value of one feature, from 0 to the last of `leaves`, but in one
    // walk. A leaf without data() stands for kTreeNoDecision. Changes that feature.
    std::uint32_t DoForEach(std::size_t feature, std::span<std::string_view> leaves, std::span<TreeFeature> features) const;

    // Whether the tree may decide anything when the first features are these: false saves
    // asking with the others.
    bool MayDecide(std::span<const TreeFeature> first) const;

    // The numbers below `end` with which it may, where a text and the number are the first features.
    std::vector<std::uint32_t> NumbersBehind(const char* text, std::uint32_t end) const;

private:
    enum QuestionType : std::uint32_t { Unknown, Number = 1, ShortNumber = 2, SignedNumber = 3, Text = 4, Range = 6 };

    // As they are stored, at any byte.
    struct [[gnu::packed]] Node
    {
        std::uint32_t question, first, count;  // a leaf: kLeaf, then where its bytes are
    };
    struct [[gnu::packed]] Answer
    {
        std::uint32_t key, child;
    };
    struct NumberRange
    {
        std::int32_t low, high;
    };
    struct Tree
    {
        CBlock block;  // where nodes, answers and pool lie
        std::uint32_t root = 0;
        std::vector<std::uint32_t> questions;  // their types
        std::span<const Node> nodes;
        std::span<const Answer> answers;
        std::vector<NumberRange> ranges;
        std::string_view pool;  // what begins in it ends: see CBlock
    };

    static constexpr std::uint32_t kLeaf = 0xFFFFFFFF;
    static constexpr std::uint32_t kDefault = 0xFFFFFFFF;

    struct Walk;

    std::uint32_t Finish(Walk walk, std::string_view& leaf, const auto& featureOf) const;
    std::uint32_t Ask(Walk& walk, std::span<const Answer>& answers) const;
    NumberRange RangeOf(std::uint32_t key) const { return key < m_tree.ranges.size() ? m_tree.ranges[key] : NumberRange{0, -1}; }
    NumberRange NumbersOf(const Answer& answer, std::uint32_t type) const;
    const Answer* FindAnswer(std::span<const Answer> answers, std::uint32_t type, const TreeFeature& feature) const;

    Tree m_tree;
    util::CMemo<std::vector<std::uint32_t>, 64> m_numbers_behind;  // every sentence asks anew, but only a few questions
};

}
