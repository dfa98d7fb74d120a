// Cuts a request into sentences, one element or text at a time, and runs the modules on each
// sentence as soon as it is complete.
//
// What the request holds is copied into a document of its own, where every sentence is an
// element "s" in a paragraph "p". Markup that is open when a sentence ends goes on in the next
// one. Copied elements have the attribute markup="true", and an "audio" that goes on kContinued: its
// sound, if there is one, was played for all of them.
#pragma once

#include "unitsel/service/port.h"
#include "unitsel/service/xml/node.h"

#include <memory>
#include <string>
#include <vector>

namespace qlv::unitsel {

inline constexpr const char* kContinued = "continued";

class SAX2DOMHandlers
{
public:
    // Borrows both.
    SAX2DOMHandlers(const std::vector<IModule*>& steps, IPort& port) : m_modules(steps), m_port(port) {}

    // What a module throws comes out of these two.
    void startElement(const char* name, const XNode::Attributes& attributes);
    void endElement(const char* name);

    void characters(const char* text);
    void endDocument();

private:
    // What "speak" says of files to be written.
    void ReadOutputs(const XNode::Attributes& attributes);
    std::string OutputPath(const char* name, const std::string& value) const;

    void AddAttributes(INode& node, const XNode::Attributes& attributes);
    void AddElement(const char* name, const XNode::Attributes& attributes);
    void Open(INode* node);
    void CloseOwnElements();
    INode* StartNewSentence();
    void StartSentence();
    void EndSentence(INode& sentence);
    void ProcessSentence(INode& sentence);

    const std::vector<IModule*>& m_modules;
    IPort& m_port;
    std::unique_ptr<XNode> m_document;
    INode* m_current = nullptr;     // receives what comes next
    bool m_speakSeen = false;       // until then the request is one sentence as it stands
    bool m_sentenceOpen = false;    // takes further inline content
    bool m_explicitSentence = false;  // the request marked it
    bool m_firstElement = true;
    bool m_writesDebugXml = false;
    std::string m_debugXmlFile;
};

}
