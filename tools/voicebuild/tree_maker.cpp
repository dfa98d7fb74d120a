#include "voicebuild/tree_maker.h"

#include <algorithm>
#include <functional>

namespace qlv::voicebuild {

using datakit::VoiceQuestion;
using datakit::VoiceTree;

CTreeMaker::Node CTreeMaker::Leaf(const std::vector<float>& pdf)
{
    return Add({.question = kLeaf, .yes = 0, .no = 0, .pdf = pdf});
}

CTreeMaker::Node CTreeMaker::Ask(const std::vector<std::string>& patterns, Node yes, Node no)
{
    if (yes == no || patterns.empty())
        return no;
    const auto found = std::ranges::find(m_questions, patterns, &VoiceQuestion::patterns);
    const auto question = static_cast<std::size_t>(found - m_questions.begin());
    if (found == m_questions.end())
        m_questions.push_back({std::to_string(question) + "t", patterns});
    return Add({.question = question, .yes = yes, .no = no, .pdf = {}});
}

CTreeMaker::Node CTreeMaker::Add(const Record& record)
{
    const auto [place, isNew] = m_places.emplace(record, m_records.size());
    if (isNew)
        m_records.push_back(record);
    return place->second;
}

// Several questions may lead to the same node, which stands behind all of them.
VoiceTree CTreeMaker::Finish(int state, Node root) const
{
    std::vector<Node> order;
    std::vector<bool> seen(m_records.size());
    const std::function<void(Node)> visit = [&](Node node) {
        if (seen[node])
            return;
        seen[node] = true;
        if (m_records[node].question != kLeaf)
        {
            visit(m_records[node].yes);
            visit(m_records[node].no);
        }
        order.push_back(node);
    };
    visit(root);
    std::ranges::reverse(order);

    VoiceTree tree{.state = state, .nodes = {}, .pdfs = {}};
    std::map<Node, int> children;  // as a parent names them
    int nodes = 0;
    for (const Node node : order)
        if (m_records[node].question == kLeaf)
        {
            tree.pdfs.push_back(m_records[node].pdf);
            children[node] = static_cast<int>(tree.pdfs.size());
        }
        else
            children[node] = -nodes++;
    for (const Node node : order)
        if (const Record& record = m_records[node]; record.question != kLeaf)
            tree.nodes.push_back({.id = children[node], .question = record.question, .no = children[record.no], .yes = children[record.yes]});
    return tree;
}

}
