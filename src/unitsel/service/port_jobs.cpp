// How a port speaks a request: plain text at once, XML a node at a time.
#include "unitsel/service/request_port.h"

#include "inventory/inventory.h"
#include "unitsel/service/xml/sentence_xml.h"
#include "util/region_file.h"

#include <cstdio>
#include <new>
#include <utility>

namespace qlv::unitsel {
namespace {

// Hands over a node, and the ends of elements that follow it. Answers the node after that.
INode* Hand(SAX2DOMHandlers& handler, INode* node)
{
    if (node->isText())
        handler.characters(node->getValue());
    else
        handler.startElement(node->getName(), static_cast<XNode*>(node)->attributes());
    if (INode* const child = node->getFirstChild())
        return child;
    for (; node; node = node->getParent())
    {
        if (!node->isText())
            handler.endElement(node->getName());
        if (INode* const sibling = node->getNextSibling())
            return sibling;
    }
    return nullptr;
}

}

// Notes the code of the exception at hand. Modules throw messages, which are for the one who looks on. Lack of memory is
// thrown on: whoever waits for the speech must hear that some is missing.
void TPort::Fail(std::uint32_t ofMessage, std::uint32_t ofOther)
{
    m_error = ofOther;
    try
    {
        throw;
    }
    catch (const std::bad_alloc&)
    {
        throw;
    }
    catch (const std::string& message)
    {
        std::puts(message.c_str());
        m_error = ofMessage;
    }
    catch (const char* message)
    {
        std::puts(message);
        m_error = ofMessage;
    }
    catch (...)
    {
        // Its code is all there is to tell.
    }
}

int TPort::addJob(void* content, std::uint8_t flags)
{
    if (!content)
    {
        m_active = false;
        m_audio->Stop();
        return 0;
    }
    m_done = false;
    const auto* const text = static_cast<const char*>(content);
    m_job = flags & kJobFile ? util::CRegionFile::ReadText(text).value_or("") : text;
    m_flags = flags;
    m_next = nullptr;
    m_active = true;
    if (!(flags & kJobWaits))
        return flags;
    while (!areJobsDone(nullptr))
        continue;
    return true;
}

bool TPort::areJobsDone(void*)
{
    if (m_job.empty())
        m_done = true;
    if (m_done)
        return true;
    if (m_flags & kJobXml)
        StepXml();
    else
    {
        SpeakPlainText();
        m_job.clear();
    }
    return m_done;
}

void TPort::resetJobs()
{
    m_handler.reset();
    m_next = nullptr;
    m_job.clear();
    m_active = false;
}

float TPort::getAudioDuration()
{
    return m_error ? static_cast<float>(m_error) / -1000.0f : m_audio->getDuration();
}

// Modules speak phones, so the text goes through the front end of the inventory first. Without
// one nothing is spoken.
void TPort::SpeakPlainText()
{
    const auto* const frontEnd = static_cast<const analyzer::ILanguage*>(g_TTS_Inventory.front_end);
    if (!frontEnd)
        return;
    try
    {
        const XNode::Attributes parameters = m_strings;  // "speak" may change them
        SAX2DOMHandlers handler(m_modules, *this);
        handler.startElement("speak", parameters);

        frontend::CLabel labels;
        analyzer::ILanguage language(*frontEnd, &labels);
        std::uint32_t result = language.InputText(m_job.c_str(), m_job.size());
        while (result == 0 && canProcess(nullptr))
            result = TakeSentence(language, labels, [&](const char* xml) {
                XNode sentence(nullptr);
                sentence.loadXML(xml);
                for (INode* node = &sentence; node && canProcess(nullptr);)
                    node = Hand(handler, node);
            });
        handler.endElement("speak");
        handler.endDocument();
    }
    catch (...)
    {
        Fail(kJobFailedMessage, kJobFailed);
    }
}

void TPort::StepXml()
{
    m_error = 0;
    if (!m_next)
    {
        m_handler = std::make_unique<SAX2DOMHandlers>(m_modules, *this);
        m_document = std::make_unique<XNode>(nullptr);
        try
        {
            m_document->loadXML(m_job.c_str());
        }
        catch (...)
        {
            EndXml(false);
            return Fail(kJobNoXmlMessage, kJobNoXml);
        }
        m_next = m_document.get();
    }
    try
    {
        m_next = canProcess(nullptr) ? Hand(*m_handler, m_next) : nullptr;
        if (!m_next)
            EndXml(true);
    }
    catch (...)
    {
        EndXml(false);
        Fail(kJobFailedMessage, kJobFailed);
    }
}

// A job that failed is done at the next question: its caller may then look at the code.
void TPort::EndXml(bool done)
{
    m_handler->endDocument();
    m_handler.reset();
    m_next = nullptr;
    m_document.reset();
    m_job.clear();
    m_done = done;
}

}
