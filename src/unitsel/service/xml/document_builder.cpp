#include "unitsel/service/xml/document_builder.h"

#include "unitsel/service/data_root.h"
#include "unitsel/service/xml/node_walk.h"
#include "unitsel/service/xml/xstring.h"

#include <algorithm>
#include <array>
#include <ranges>
#include <string_view>
#include <utility>

namespace qlv::unitsel {
namespace {

using utils::xstring::compareIString;
using utils::xstring::equals;

constexpr const char* kMarkup = "markup";

// What stands in a sentence. Any other element ends one.
constexpr auto kInline = std::to_array<const char*>(
    {"audio", "break", "emphasis", "mark", "say-as", "prosody", "sub", "phoneme", "w", "token", "phrase", "div"});

bool Is(const char* name, const char* tag)
{
    return compareIString(name, tag) == 0;
}

bool IsInline(const char* name)
{
    return std::ranges::any_of(kInline, [name](const char* tag) { return Is(name, tag); });
}

const char* ShortName(const char* name)
{
    return Is(name, "paragraph") ? "p" : Is(name, "sentence") ? "s" : name;
}

bool IsMarkup(const INode& node)
{
    return equals(node.getAttribute(kMarkup, nullptr), "true");
}

// The element without its content, as it goes on behind a sentence's end.
INode* Continue(const INode& node)
{
    INode* const copy = node.cloneNode(false);
    if (Is(node.getName(), "audio"))
        copy->setAttribute(kContinued, "true");
    return copy;
}

const char* Value(const XNode::Attributes& attributes, const char* name)
{
    const auto found = attributes.find(std::string_view(name));
    return found == attributes.end() ? nullptr : found->second.c_str();
}

// Whether modules have divided the sentence: the way to its first words shows it. A phrase that
// only came with the request may stand anywhere.
INode* FirstPhrase(INode& sentence)
{
    INode* node = &sentence;
    while (node && !equals(node->getName(), "phrase"))
        node = node->getFirstChild() || node == &sentence ? node->getFirstChild() : node->getNextSibling();
    return node;
}

// Phrases in a phrase were spoken with it, and modules may go on dividing it.
INode* NextPhrase(INode* phrase, const INode& sentence)
{
    return Find("phrase", NextBehind(phrase, &sentence), &sentence);
}

}

void SAX2DOMHandlers::startElement(const char* given, const XNode::Attributes& attributes)
{
    const char* const name = ShortName(given);
    if (Is(name, "speak"))
    {
        ReadOutputs(attributes);
        m_speakSeen = true;
    }
    if (!m_speakSeen || !m_current)
        return AddElement(name, attributes);

    if (m_sentenceOpen)
    {
        if (!IsInline(name) && !m_explicitSentence)
            CloseOwnElements();
    }
    else if (Is(m_current->getName(), "s") && m_current->getParent())
    {
        INode& sentence = *std::exchange(m_current, m_current->getParent());
        EndSentence(sentence);
    }
    if (!m_sentenceOpen && IsInline(name))
        StartSentence();
    if (!Is(name, "s"))
        return AddElement(name, attributes);
    StartSentence();
    m_explicitSentence = true;
    if (!attributes.empty())
        AddAttributes(*m_current->getAncestor("s"), attributes);
}

void SAX2DOMHandlers::endElement(const char* given)
{
    const char* const name = ShortName(given);
    INode* last = m_current;
    while (last && !Is(last->getName(), name))
        last = last->getParent();
    if (!last)
        return;  // a sentence in a sentence: the inner one ended both

    if (const std::string alias = m_current->getAttribute("alias", ""); Is(name, "phoneme") && !alias.empty())
        if (alias.back() == '.' || alias.back() == '!' || alias.back() == '?')
            m_sentenceOpen = false;

    // Elements that the request closes later go on behind this one, with the innermost first
    // here. They are copied now: the end of a sentence deletes its content.
    std::vector<std::unique_ptr<XNode>> goOn;
    for (bool done = false; !done;)
    {
        INode& node = *m_current;
        done = &node == last;
        if (!done && IsMarkup(node))
            goOn.emplace_back(static_cast<XNode*>(Continue(node)));
        if (Is(node.getName(), "s"))
            EndSentence(node);
        m_current = node.getParent();
    }
    if (m_current)
        for (auto& node : goOn | std::views::reverse)
            Open(node.release());
}

void SAX2DOMHandlers::characters(const char* text)
{
    if (m_current && !utils::xstring::isAllWhiteSpace(text))
        m_current->appendChild(m_current->createText(text));
}

void SAX2DOMHandlers::endDocument()
{
    if (m_writesDebugXml && m_document)
        m_document->writeXML(m_debugXmlFile.empty() ? (getRootPath() + std::string("debug.xml")).c_str() : m_debugXmlFile.c_str(),
                             true);
}

void SAX2DOMHandlers::ReadOutputs(const XNode::Attributes& attributes)
{
    if (const char* const debug = Value(attributes, "writeDebugXML"))
        m_writesDebugXml = utils::xstring::isTrue(debug);
    else
        m_writesDebugXml = m_port.getBoolParameter("writeDebugXML", nullptr, false);

    if (const char* const file = Value(attributes, "writeDebugXMLFile"))
        m_debugXmlFile = OutputPath("writeDebugXMLFile", file);
    else
        m_debugXmlFile = m_port.getStringParameter("writeDebugXMLFile", nullptr, "");

    if (const char* const marks = Value(attributes, "writeMarksTo"); marks && *marks)
        if (const std::string path = OutputPath("writeMarksTo", marks); !path.empty())
            m_port.setStringParameter("writeMarksTo", path.c_str());
}

// A request may write below the data root only. What the host set itself stands as it is; the
// port hands it on as an attribute when it speaks plain text.
std::string SAX2DOMHandlers::OutputPath(const char* name, const std::string& value) const
{
    return equals(m_port.getStringParameter(name, nullptr, nullptr), value.c_str()) ? value : OutputBelowRoot(value.c_str());
}

void SAX2DOMHandlers::AddAttributes(INode& node, const XNode::Attributes& attributes)
{
    for (const auto& [name, value] : attributes)
        node.setAttribute(name.c_str(), value.c_str());

    const bool voice = Is(node.getName(), "voice");
    const bool first = std::exchange(m_firstElement, false);
    if (!voice && !first && !Is(node.getName(), "speak"))
        return;
    if (!node.getRecAttribute("lang", nullptr, nullptr, nullptr))
        if (const char* const language = m_port.getLanguage(&node))
            node.setAttribute("lang", language);
    if (voice || first)
        m_port.setDefaultAttributes(&node);
}

void SAX2DOMHandlers::AddElement(const char* name, const XNode::Attributes& attributes)
{
    // The attributes come first: a voice has its own language, whatever the one around it.
    auto node = std::make_unique<XNode>(name);
    AddAttributes(*node, attributes);
    node->setAttribute(kMarkup, "true");
    if (m_current)
        return Open(node.release());
    m_document = std::move(node);
    m_current = m_document.get();
}

void SAX2DOMHandlers::Open(INode* node)
{
    m_current = m_current->appendChild(node);
}

void SAX2DOMHandlers::CloseOwnElements()
{
    while (!IsMarkup(*m_current))  // the root is
        endElement(std::string(m_current->getName()).c_str());
}

// Opens a sentence behind the open one, which is answered, with the same markup in it.
INode* SAX2DOMHandlers::StartNewSentence()
{
    std::vector<INode*> markup;  // the innermost first
    bool inParagraph = false;
    INode* sentence = m_current;
    for (; sentence && !Is(sentence->getName(), "s"); sentence = sentence->getParent())
    {
        inParagraph |= Is(sentence->getName(), "p");
        if (!equals(sentence->getAttribute(kMarkup, nullptr), "false"))
            markup.push_back(sentence);
    }
    if (sentence && sentence->getParent())
        m_current = sentence->getParent();
    else
    {
        sentence = nullptr;
        markup.clear();
        if (!inParagraph)
            Open(new XNode("p"));
    }
    Open(new XNode("s"));
    for (const INode* node : markup | std::views::reverse)
        Open(Continue(*node));
    m_sentenceOpen = true;
    return sentence;
}

void SAX2DOMHandlers::StartSentence()
{
    if (INode* const former = StartNewSentence())
        EndSentence(*former);
    m_sentenceOpen = true;
}

void SAX2DOMHandlers::EndSentence(INode& sentence)
{
    m_sentenceOpen = m_explicitSentence = false;
    ProcessSentence(sentence);
}

void SAX2DOMHandlers::ProcessSentence(INode& sentence)
{
    if (!m_port.canProcess(nullptr))
        return;
    for (auto module = m_modules.begin(); module != m_modules.end(); ++module)
    {
        if (!m_port.getBoolParameter((*module)->name(), &sentence, true))
            continue;
        INode* phrase = FirstPhrase(sentence);
        if (!phrase)
        {
            (*module)->handle(&sentence, &m_port);
            continue;
        }
        // From here on phrase by phrase: the first one sounds while others wait.
        for (; phrase; phrase = NextPhrase(phrase, sentence))
            std::for_each(module, m_modules.end(), [&](IModule* next) { next->handle(phrase, &m_port); });
        break;
    }
    if (!m_writesDebugXml)
        sentence.setValue(nullptr);
}

}
