// Tells after which words of a long Korean sentence a phrase ends, by a small decision tree that a
// linguist writes as text, phrasing.txt:
//
//     word other          words that stand for themselves; all others go by their tags
//     1                   words that the tree sees on each side
//     if Var2 = { word _TAG } then class = 2    (goes on at node 2)
//     elseif Var3=_null then class 3            (no word there)
//     else 0              no break; above 0 there is one
//     2 class = 1         the next node
#pragma once

#include <cstdint>
#include <functional>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::eastasian {

struct TPhrasingData
{
    std::string_view m_text;
    std::string_view m_tag;   // empty for none
    char m_break = 0;         // ',' where a phrase ends
    bool m_may_break = true;  // others aren't judged
};

struct TPhrasingModelNode
{
    using Words = std::set<std::string, std::less<>>;
    struct Branch
    {
        Words words;
        std::int32_t target = -1;  // the node to go on at; negative to stay
    };

    std::int32_t position = 0;      // of the word to look at, from the leftmost one seen
    std::int32_t default_class = 0;
    std::vector<Branch> branches;
};

class TPhrasingModel
{
public:
    // Replaces the model. False for an empty text; whatever isn't understood in others
    // is passed over.
    bool parseModelData(std::string_view text);

    // Marks the words before breaks and leaves the others alone. May run on several
    // threads at once.
    void predict(std::span<TPhrasingData> words) const;

    void printNodes() const;  // to the standard output

private:
    TPhrasingModelNode::Words m_vocabulary;
    std::int32_t m_width = 0;
    std::vector<TPhrasingModelNode> m_nodes;
};

}
