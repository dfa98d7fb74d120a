#include "lang/asian/class_tree.h"

#include <utility>

namespace qlv::asian {

bool CClassTree::Load(std::span<const std::byte> data)
{
    util::CByteReader in(data);
    std::uint16_t count = 0, poolSize = 0;
    if (!in.Read(count))
        return false;
    std::vector<std::uint16_t> offsets(count);
    for (std::uint16_t& offset : offsets)
        if (!in.Read(offset))
            return false;
    std::span<const std::byte> poolBytes;
    if (!in.Read(poolSize) || !in.Take(poolSize, poolBytes) || !in.Read(count))
        return false;
    const std::string_view pool(reinterpret_cast<const char*>(poolBytes.data()), poolBytes.size());

    std::vector<Node> nodes(count);
    for (Node& node : nodes)
    {
        std::uint8_t kind = 0;
        std::uint16_t value = 0;
        if (!in.Read(node.feature) || !in.Read(kind) || !in.Read(node.no) || !in.Read(value) || value >= offsets.size() || offsets[value] >= pool.size())
            return false;
        if (node.feature != kLeaf && (kind != 0 || node.no >= nodes.size()))
            return false;
        const std::string_view rest = pool.substr(offsets[value]);
        node.value = rest.substr(0, rest.find('\0'));
    }
    if (nodes.empty() || nodes.back().feature != kLeaf || in.Remaining() != 0)
        return false;
    m_nodes = std::move(nodes);
    return true;
}

std::string_view CClassTree::Ask(std::span<const std::string> features) const
{
    std::size_t at = 0;
    for (std::size_t steps = 0; steps < m_nodes.size(); ++steps)  // more only in a circle
    {
        const Node& node = m_nodes[at];
        if (node.feature == kLeaf)
            return node.value;
        at = node.feature < features.size() && features[node.feature] == node.value ? at + 1 : node.no;
    }
    return {};
}

}
