/*
 * Builds and rearranges trees of XML nodes linked by bare pointers to parent, siblings, first and
 * last child. Insertion goes through detachFromParent, so a node stands in one place at most, and
 * its neighbours or the parent's ends are relinked with it. Deletion takes leaves off one by one.
 * Attributes sit in a sorted map beside m_kinds, a mask of name beginnings that lets the search up
 * the tree pass over nodes without a map lookup.
 */
#include "unitsel/service/xml/node.h"

#include "unitsel/service/xml/xstring.h"

#include <cassert>
#include <string_view>

namespace qlv::unitsel {
namespace {

const char* OrEmpty(const char* text)
{
    return text ? text : "";
}

// A bit that names share which begin alike.
std::uint64_t KindOf(const char* name)
{
    // For "lang" 108 * 5 + 97 is 637, and 637 & 63 gives bit 61. A name of one letter adds its
    // closing zero; an empty name has no second byte and takes bit 0.
    return std::uint64_t{1} << (*name ? (name[0] * 5 + name[1]) & 63 : 0);
}

}

XNode::XNode(const char* name) : m_name(OrEmpty(name)) {}

XNode::~XNode()
{
    removeAllChildren();
}

const char* XNode::getValue() const
{
    if (m_text)
        return m_value.c_str();
    return m_first && m_first == m_last && m_first->m_text ? m_first->getValue() : nullptr;
}

const char* XNode::getAttribute(const char* name, const char* otherwise) const
{
    if (!name)
        return otherwise;
    const auto found = m_attributes.find(std::string_view(name));
    return found == m_attributes.end() ? otherwise : found->second.c_str();
}

const char* XNode::getRecAttribute(const char* name, const char* otherwise, const INode* stop, INode** found) const
{
    if (!name)
        return otherwise;
    const std::uint64_t kind = KindOf(name);
    // A clear bit proves that the node lacks the attribute; a set one only sends the search to the
    // map. `stop` is compared with the parent, so the starting node is asked in any case.
    for (const XNode* node = this; node; node = node->m_parent == stop ? nullptr : node->m_parent)
        if (const char* value = node->m_kinds & kind ? node->getAttribute(name, nullptr) : nullptr)
        {
            if (found)
                *found = const_cast<XNode*>(node);
            return value;
        }
    return nullptr;
}

INode* XNode::getAncestor(const char* name) const
{
    const XNode* node = this;
    while (node && !utils::xstring::equals(node->getName(), name))
        node = node->m_parent;
    return const_cast<XNode*>(node);
}

void XNode::setName(const char* name)
{
    m_name = OrEmpty(name);
}

void XNode::setValue(const char* text)
{
    if (m_text)
        m_value = OrEmpty(text);
    else if (m_first && m_first == m_last && m_first->m_text)
        m_first->setValue(text);
    else
    {
        removeAllChildren();
        appendChild(createText(text));
    }
}

void XNode::setAttribute(const char* name, const char* value)
{
    if (!name)
        return;
    if (!value)
        return removeAttribute(name);
    m_attributes[name] = value;
    m_kinds |= KindOf(name);
}

void XNode::removeAttribute(const char* name)
{
    // The bit in m_kinds stays, because another name may share it. A stale bit costs a lookup but
    // can't hide an attribute.
    if (const auto found = name ? m_attributes.find(std::string_view(name)) : m_attributes.end(); found != m_attributes.end())
        m_attributes.erase(found);
}

std::uint32_t XNode::getNumberOfChildren() const
{
    std::uint32_t count = 0;
    for (const XNode* child = m_first; child; child = child->m_next)
        ++count;
    return count;
}

INode* XNode::cloneNode(bool deep) const
{
    auto* clone = new XNode(getName());
    clone->m_text = m_text;
    clone->m_value = m_value;
    clone->copyAttributes(this);
    for (const XNode* child = deep ? m_first : nullptr; child; child = child->m_next)
        clone->appendChild(child->cloneNode(true));
    return clone;
}

INode* XNode::createText(const char* text) const
{
    auto* node = new XNode(nullptr);
    node->m_text = true;
    node->m_value = OrEmpty(text);
    return node;
}

INode* XNode::createNode(const char* name) const
{
    return new XNode(name);
}

INode* XNode::importNode(INode* node) const
{
    return node ? node->cloneNode(true) : nullptr;
}

INode* XNode::appendChild(INode* child)
{
    // The parent of m_last is this node, so insertAfter can do the linking. A child that is
    // already last comes back unmoved.
    if (m_last)
        return insertAfter(child, m_last);
    assert(!m_first);
    if (!child)
        return nullptr;
    auto* node = static_cast<XNode*>(child);
    node->detachFromParent();
    node->m_parent = this;
    m_first = m_last = node;
    return child;
}

void XNode::removeChild(INode* child)
{
    if (!child)
        return;
    auto* node = static_cast<XNode*>(child);
    node->detachFromParent();
    delete node;
}

void XNode::copyAttributes(const INode* source)
{
    const auto* const node = static_cast<const XNode*>(source);
    m_attributes = node->m_attributes;
    m_kinds = node->m_kinds;
}

INode* XNode::insertBefore(INode* node, INode* reference)
{
    // Detaching a node that is its own reference would leave it without a place to return to.
    if (!node || node == reference)
        return node;
    auto* added = static_cast<XNode*>(node);
    auto* next = static_cast<XNode*>(reference);
    // Must come before the reference's links are read. With a directly before b, b's m_previous is
    // a until this call; linking with that value would make a its own neighbour.
    added->detachFromParent();
    if (!next || !next->m_parent)
        return node;
    added->m_parent = next->m_parent;
    added->m_next = next;
    added->m_previous = next->m_previous;
    (added->m_previous ? added->m_previous->m_next : added->m_parent->m_first) = added;
    next->m_previous = added;
    return node;
}

INode* XNode::insertAfter(INode* node, INode* reference)
{
    if (!node || node == reference)
        return node;
    auto* added = static_cast<XNode*>(node);
    auto* previous = static_cast<XNode*>(reference);
    added->detachFromParent();
    if (!previous || !previous->m_parent)
        return node;
    added->m_parent = previous->m_parent;
    added->m_previous = previous;
    added->m_next = previous->m_next;
    (added->m_next ? added->m_next->m_previous : added->m_parent->m_last) = added;
    previous->m_next = added;
    return node;
}

INode* XNode::splitText(std::uint32_t offset)
{
    if (offset >= m_value.size())
        return nullptr;
    // The rest is copied before the text shrinks. Offsets count bytes: cutting "hello" at 3 leaves
    // "hel" and answers "lo".
    INode* rest = createText(m_value.c_str() + offset);
    m_value.resize(offset);
    // A detached text has no parent, so its rest comes back detached too and is the caller's.
    return insertAfter(rest, this);
}

void XNode::detachFromParent()
{
    if (!m_parent)
        return;
    (m_previous ? m_previous->m_next : m_parent->m_first) = m_next;
    (m_next ? m_next->m_previous : m_parent->m_last) = m_previous;
    m_parent = m_next = m_previous = nullptr;
}

void XNode::removeAllChildren()
{
    // Leaves first, without recursion: modules may have nested the tree to any depth.
    for (XNode* node = this; m_first;)
    {
        while (node->m_first)
            node = node->m_first;
        // Kept before the links go, for the walk resumes at the parent: with a holding b and c,
        // the order is b, c, a.
        XNode* const parent = node->m_parent;
        node->detachFromParent();
        delete node;
        node = parent;
    }
}

}
