/*
 * Moves trees between XML text and nodes. Reading ends in the overload that parses in place: it
 * drops the old children, measures the nesting with IsTooDeep, lets rapidxml parse, and copies the
 * result into nodes that no longer need the text. The scan before parsing must step over comments,
 * CDATA, doctypes and quoted values as the parser does, or its count goes wrong. Writing descends
 * recursively through Write, which the stream and path versions wrap.
 */
#include "unitsel/service/xml/node.h"

#include "unitsel/service/xml/xstring.h"
#include "util/files.h"
#include "util/region_file.h"

#include <rapidxml/rapidxml.hpp>

#include <algorithm>
#include <string_view>

namespace qlv::unitsel {
namespace {

constexpr std::size_t kNowhere = std::string_view::npos;

std::size_t Behind(std::string_view xml, std::string_view mark, std::size_t from)
{
    const std::size_t at = xml.find(mark, from);
    return at == kNowhere ? kNowhere : at + mark.size();
}

std::size_t BehindDoctype(std::string_view xml, std::size_t at)
{
    // A > ends the doctype only outside brackets. In "[<a>[>]]>" the count goes 1, 2, 1, 0, and
    // the last > is the end.
    int brackets = 0;
    for (at = xml.find_first_of("[]>", at); at != kNowhere; at = xml.find_first_of("[]>", at + 1))
    {
        if (xml[at] == '[')
            ++brackets;
        else if (xml[at] == ']')
            brackets -= brackets > 0;
        else if (brackets == 0)
            return at + 1;
    }
    return kNowhere;
}

// Behind the opening tag whose name begins at `at`. It may be closed at once.
std::size_t BehindTag(std::string_view xml, std::size_t at, bool& closed)
{
    char quote = 0;
    char last = 0;  // but for white space
    // The search starts where the name ends, so quotes inside a name open nothing.
    for (at = xml.find_first_of(" \t\r\n/>?", at); at < xml.size(); ++at)
    {
        const char c = xml[at];
        if (quote)
            quote = c == quote ? 0 : quote;
        else if (last == '=' && (c == '"' || c == '\''))
            quote = c;
        else if (c == '>')
        {
            // In f='/' the last byte before > is the quote, not the slash, so the tag stays open.
            closed = last == '/';
            return at + 1;
        }
        if (!utils::xstring::isWhiteSpace(c))
            last = c;
    }
    return kNowhere;
}

// Whether elements nest deeper than allowed. The parser calls itself for each level, so
// this reads the text as it does. What the parser will refuse needs no right answer.
bool IsTooDeep(std::string_view xml)
{
    std::uint32_t depth = 0;
    for (std::size_t at = xml.find('<'); at != kNowhere; at = at == kNowhere ? at : xml.find('<', at))
    {
        const std::string_view tag = xml.substr(at + 1);
        // The special forms come before the plain "!" case, because they may hold a > of their
        // own. Starting 4 bytes on keeps the opening dashes from counting as the end.
        if (tag.starts_with("!--"))
            at = Behind(xml, "-->", at + 4);
        else if (tag.starts_with("![CDATA["))
            at = Behind(xml, "]]>", at + 9);
        else if (tag.starts_with("!DOCTYPE") && tag.size() > 8 && utils::xstring::isWhiteSpace(tag[8]))
            at = BehindDoctype(xml, at + 10);
        else if (tag.starts_with('!'))
            at = Behind(xml, ">", at + 2);
        else if (tag.starts_with('?'))
            at = Behind(xml, "?>", at + 2);
        else if (tag.starts_with('/'))
        {
            at = Behind(xml, ">", at + 2);
            // A stray closing tag at depth 0 must not wrap the unsigned count.
            depth -= depth > 0;
        }
        else
        {
            bool closed = false;
            at = BehindTag(xml, at + 1, closed);
            // Tested before `closed` matters: with 1000 elements open, even a tag closed at once
            // is one too deep.
            if (depth + 1 > XNode::kDeepest)
                return true;
            depth += !closed;
        }
    }
    return false;
}

void Put(FILE* stream, std::string_view text)
{
    std::fwrite(text.data(), 1, text.size(), stream);
}

}

void XNode::loadXML(char* text)
{
    removeAllChildren();
    if (IsTooDeep(text))
        throw rapidxml::parse_error("nested too deeply", text);
    rapidxml::xml_document<char> document;
    document.parse<0>(text);
    // The document's names and values point into `text`, so everything is copied before either
    // goes away.
    copyRapidxmlNode(document.first_node());
}

void XNode::loadXML(const char* text)
{
    if (!text || !*text)
        return;
    std::string copy = text;
    loadXML(copy.data());
}

void XNode::readXML(const char* path)
{
    auto text = util::CRegionFile::ReadText(path);
    if (text && (*text)[0])
        loadXML(text->data());
}

void XNode::copyRapidxmlNode(const rapidxml::xml_node<char>* source)
{
    if (!source)
        return;
    m_name = source->name();
    if (source->type() != rapidxml::node_element)
    {
        m_text = true;
        m_value = source->value();
        return;
    }
    m_text = false;
    m_value.clear();
    for (const auto* attribute = source->first_attribute(); attribute; attribute = attribute->next_attribute())
        setAttribute(attribute->name(), attribute->value());
    for (const auto* child = source->first_node(); child; child = child->next_sibling())
    {
        auto* node = new XNode(nullptr);
        // Linked before it is filled, so the tree owns it should the copying throw. The recursion
        // goes no deeper than IsTooDeep let through.
        appendChild(node);
        node->copyRapidxmlNode(child);
    }
}

void XNode::Write(FILE* stream, unsigned long indent, bool pretty) const
{
    if (m_text)
        return Put(stream, m_value);

    const std::string newLine = pretty ? '\n' + std::string(indent, ' ') : "";
    Put(stream, newLine + '<' + m_name);
    for (const auto& [name, value] : m_attributes)
        Put(stream, ' ' + name + "=\"" + value + '"');
    Put(stream, ">");
    for (const XNode* child = m_first; child; child = child->m_next)
        child->Write(stream, indent + 2, pretty);
    // An element that is empty or ends in text closes on the same line, so no white space is added
    // to that text.
    if (m_last && !m_last->m_text)
        Put(stream, newLine);
    Put(stream, "</" + m_name + '>');
}

void XNode::writeXML(FILE* stream, unsigned long indent, bool pretty) const
{
    if (!stream)
        return;
    Write(stream, indent, pretty);
    std::fflush(stream);
}

void XNode::writeXML(const char* path, bool pretty) const
{
    FILE* stream = nullptr;
    if (!FOPEN_S(&stream, path, "wb"))
        return;
    // No line break is needed here: pretty output begins with one.
    Put(stream, R"(<?xml version="1.0" encoding="UTF-8" standalone="no" ?>)");
    writeXML(stream, 0, pretty);
    FCLOSE(stream);
}

}
