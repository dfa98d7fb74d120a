// Decision trees that lead the label of a phone to what a voice learnt of such phones, as HMM
// voices store them: numbers in one file, questions and trees as text in another.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace qlv::unitsel {

class CHtsTrees
{
public:
    // A leaf holds so many means, as many variances, and perhaps a weight. A damaged file
    // leaves no trees. Questions stay in the text, which must outlive the trees.
    void Load(std::span<const std::byte> leaves, std::string_view text, std::size_t means, bool hasWeight);
    bool IsEmpty() const { return m_trees.empty(); }

    // The leaf for a label in a state of the phone. There must be trees.
    std::span<const float> Find(int state, std::string_view label) const;

private:
    using Patterns = std::string_view;  // a list like { "a*", "*b" } or (a*,*b), in the text
    struct Child
    {
        bool isLeaf;
        std::uint32_t index;
    };
    struct Node
    {
        std::uint32_t question;
        Child no, yes;
    };
    struct Tree
    {
        Patterns labels;  // for which it is
        int state;
        std::vector<Node> nodes;  // from the root on
        Child root;
        std::vector<float> leaves;
    };

    bool ReadTrees(std::string_view text);
    bool ReadLeaves(std::span<const std::byte> bytes);

    std::vector<Patterns> m_questions;
    std::vector<Tree> m_trees;
    std::size_t m_leafSize = 0;
};

}
