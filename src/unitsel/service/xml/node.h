// The trees in which the unit-selection engine keeps XML: requests, its configuration, and
// the sentence documents that modules read, annotate and rearrange.
//
// Elements have a name, attributes and children, text nodes a value. A node owns its
// children. Nodes that the factories make are detached and belong to the caller until they
// are put into a tree. Texts that a node answers last until it changes.
#pragma once

#include <cstdint>
#include <cstdio>
#include <functional>
#include <map>
#include <string>

namespace rapidxml {

template<class Ch>
class xml_node;

}

namespace qlv::unitsel {

// Whoever holds an INode holds an XNode; only the owner of a tree deletes it, as XNode.
// The order of the operations is fixed: modules may be built apart.
class INode
{
public:
    virtual bool isText() const = 0;
    virtual const char* getName() const = 0;

    // Of a text node its text; of an element the text of its only child, else null.
    virtual const char* getValue() const = 0;
    virtual std::uint64_t getValueLength() const = 0;  // 0 for an element

    virtual const char* getAttribute(const char* name, const char* otherwise) const = 0;

    // The attribute of this node or of the nearest node above it that has it, `found`. The
    // search ends below `stop`. Null when nobody has it: `otherwise` is for a null name only.
    virtual const char* getRecAttribute(const char* name, const char* otherwise, const INode* stop, INode** found) const = 0;

    virtual INode* getAncestor(const char* name) const = 0;  // begins with the node itself
    virtual void setName(const char* name) = 0;

    // An element is left with this text as its only child.
    virtual void setValue(const char* text) = 0;
    virtual void setAttribute(const char* name, const char* value) = 0;  // a null value removes it
    virtual void removeAttribute(const char* name) = 0;

    virtual INode* getParent() const = 0;
    virtual INode* getPreviousSibling() const = 0;
    virtual INode* getNextSibling() const = 0;
    virtual INode* getFirstChild() const = 0;
    virtual INode* getLastChild() const = 0;
    virtual std::uint32_t getNumberOfChildren() const = 0;
    virtual bool hasAttributes() const = 0;

    // Factories. What they make does not depend on this node, except for cloneNode.
    virtual INode* cloneNode(bool deep) const = 0;
    virtual INode* createText(const char* text) const = 0;
    virtual INode* createNode(const char* name) const = 0;
    virtual INode* importNode(INode* node) const = 0;  // a deep copy

    // Take `child` from wherever it stands; null answers null.
    virtual INode* appendChild(INode* child) = 0;
    virtual void removeChild(INode* child) = 0;  // deletes it with all below it
    virtual void copyAttributes(const INode* source) = 0;

    // Put `node` beside `reference`, whoever its parent is. Without a reference the node is
    // left detached.
    virtual INode* insertBefore(INode* node, INode* reference) = 0;
    virtual INode* insertAfter(INode* node, INode* reference) = 0;

    // Cuts a text node; the rest becomes its next sibling, which is answered. Null when
    // there is no rest.
    virtual INode* splitText(std::uint32_t offset) = 0;

protected:
    ~INode() = default;
};

class XNode final : public INode
{
public:
    using Attributes = std::map<std::string, std::string, std::less<>>;

    // An XML text may nest this deep; loadXML refuses a deeper one.
    static constexpr std::uint32_t kDeepest = 1000;

    explicit XNode(const char* name);
    ~XNode();
    XNode(const XNode&) = delete;
    XNode& operator=(const XNode&) = delete;

    bool isText() const override { return m_text; }
    const char* getName() const override { return m_name.c_str(); }
    const char* getValue() const override;
    std::uint64_t getValueLength() const override { return m_value.size(); }
    const char* getAttribute(const char* name, const char* otherwise) const override;
    const char* getRecAttribute(const char* name, const char* otherwise, const INode* stop, INode** found) const override;
    INode* getAncestor(const char* name) const override;
    void setName(const char* name) override;
    void setValue(const char* text) override;
    void setAttribute(const char* name, const char* value) override;
    void removeAttribute(const char* name) override;
    INode* getParent() const override { return m_parent; }
    INode* getPreviousSibling() const override { return m_previous; }
    INode* getNextSibling() const override { return m_next; }
    INode* getFirstChild() const override { return m_first; }
    INode* getLastChild() const override { return m_last; }
    std::uint32_t getNumberOfChildren() const override;
    bool hasAttributes() const override { return !m_attributes.empty(); }
    INode* cloneNode(bool deep) const override;
    INode* createText(const char* text) const override;
    INode* createNode(const char* name) const override;
    INode* importNode(INode* node) const override;
    INode* appendChild(INode* child) override;
    void removeChild(INode* child) override;
    void copyAttributes(const INode* source) override;
    INode* insertBefore(INode* node, INode* reference) override;
    INode* insertAfter(INode* node, INode* reference) override;
    INode* splitText(std::uint32_t offset) override;

    INode* getNode() { return this; }
    const Attributes& attributes() const { return m_attributes; }
    void detachFromParent();
    void removeAllChildren();

    // Take name, attributes and content of the text's first element. Text that isn't XML
    // throws rapidxml::parse_error and leaves the node without children; an empty or
    // missing text or file changes nothing.
    void loadXML(char* text);  // parses in place: the text is changed
    void loadXML(const char* text);
    void readXML(const char* path);

    // Write names, values and texts as they are, without escapes. Pretty output has a line
    // for each tag, indented.
    void writeXML(FILE* stream, unsigned long indent, bool pretty) const;
    void writeXML(const char* path, bool pretty) const;

private:
    void copyRapidxmlNode(const rapidxml::xml_node<char>* source);
    void Write(FILE* stream, unsigned long indent, bool pretty) const;

    bool m_text = false;
    std::string m_name;
    std::string m_value;
    Attributes m_attributes;
    std::uint64_t m_kinds = 0;  // of their names: modules ask for many attributes that nobody has
    XNode* m_parent = nullptr;
    XNode* m_next = nullptr;
    XNode* m_previous = nullptr;
    XNode* m_first = nullptr;
    XNode* m_last = nullptr;
};

}
