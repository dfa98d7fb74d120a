// Walks through a tree in document order: a node before its children.
#pragma once

#include "unitsel/service/xml/node.h"
#include "unitsel/service/xml/xstring.h"

namespace qlv::unitsel {

// The node after `node` that isn't below it; null when it lies outside `top`.
inline INode* NextBehind(INode* node, const INode* top)
{
    for (; node && node != top; node = node->getParent())
        if (INode* const sibling = node->getNextSibling())
            return sibling;
    return nullptr;
}

inline INode* Next(INode* node, const INode* top)
{
    INode* const child = node->getFirstChild();
    return child ? child : NextBehind(node, top);
}

// The first element of that name, `node` or one behind it; null for none.
inline INode* Find(const char* name, INode* node, const INode* top)
{
    while (node && !utils::xstring::equals(node->getName(), name))
        node = Next(node, top);
    return node;
}

}
