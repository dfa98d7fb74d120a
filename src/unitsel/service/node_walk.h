// Walks through a tree in document order: a node before its children.
#pragma once

#include "unitsel/service/node.h"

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

}
