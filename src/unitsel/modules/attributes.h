// Reads and writes an element's own attributes; those of elements above it don't count.
// `otherwise` stands for one that is missing or empty.
#pragma once

#include "unitsel/service/xml/node.h"
#include "unitsel/service/xml/xstring.h"
#include "util/numbers.h"

#include <concepts>
#include <string>

namespace qlv::unitsel {

// Null for no element, or without the attribute.
inline const char* getAttribute(const INode* node, const char* name)
{
    return node ? node->getAttribute(name, nullptr) : nullptr;
}

inline bool getAttribute(const INode* node, const char* name, bool otherwise)
{
    const char* const text = getAttribute(node, name);
    return text && *text ? utils::xstring::isTrue(text) : otherwise;
}

inline int getAttribute(const INode* node, const char* name, int otherwise)
{
    const char* const text = getAttribute(node, name);
    return text && *text ? utils::xstring::parseSignedInt(text) : otherwise;
}

inline float getAttribute(const INode* node, const char* name, float otherwise)
{
    const char* const text = getAttribute(node, name);
    return text && *text ? util::ReadFloat(text) : otherwise;
}

// Nothing happens without an element. Null removes the attribute.
inline void setAttribute(INode* node, const char* name, const char* value)
{
    if (node)
        node->setAttribute(name, value);
}

template<std::integral Number>  // true is 1
void setAttribute(INode* node, const char* name, Number value)
{
    setAttribute(node, name, std::to_string(value).c_str());
}

inline void setAttribute(INode* node, const char* name, float value, int decimals)
{
    setAttribute(node, name, util::WriteFixed(value, decimals).c_str());
}

}
