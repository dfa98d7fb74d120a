// For tests: nodes from XML texts, and back.
#pragma once

#include "unitsel/service/xml/node.h"

#include <cstdlib>
#include <memory>
#include <string>

namespace qlv::unitsel {

// The caller owns the tree. A parse error passes through as an exception, and the node is freed on
// the way.
inline std::unique_ptr<XNode> Parse(const char* xml)
{
    auto node = std::make_unique<XNode>(nullptr);
    node->loadXML(xml);
    return node;
}

inline std::string Print(const INode& node, bool pretty = false)
{
    char* text = nullptr;
    std::size_t size = 0;
    FILE* stream = open_memstream(&text, &size);
    static_cast<const XNode&>(node).writeXML(stream, 0, pretty);
    // Closing completes `text` and `size`, so it must precede reading them.
    std::fclose(stream);
    const std::string xml(text, size);
    std::free(text);
    return xml;
}

}
