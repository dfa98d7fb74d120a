/*
 * Turns the events of a destination into XML elements. The constructor writes the head, each event
 * of a known kind adds one line, and the destructor writes the closing tag, so the document is
 * complete only after that.
 */
#include "unitsel/service/audio/marks_writer.h"

#include "util/numbers.h"

#include <string>

namespace qlv::unitsel {
namespace {

std::string Attribute(const char* name, const std::string& value)
{
    return std::string(" ") + name + "=\"" + value + '"';
}

std::string Attribute(const char* name, float value)
{
    return Attribute(name, util::WriteShort(value));
}

}

TMarkWritter::TMarkWritter(const char* path) : m_file(path)
{
    m_file << "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<marks>\n" << std::flush;
}

TMarkWritter::~TMarkWritter()
{
    m_file << "</marks>\n";
}

void TMarkWritter::onEvent(IAudioDestination*, std::uint32_t id, void* data, long value)
{
    // Milliseconds become seconds: 1500 gives 1.5.
    const std::string time = Attribute("time", static_cast<float>(value) / 1000.0f);
    const char* const text = static_cast<const char*>(data);
    // A viseme's data is a structure and mustn't be read as text. For other events, null gives an
    // empty name.
    const std::string name = id != EVENT_viseme ? Attribute("name", text ? text : "") : "";
    switch (id)
    {
    case EVENT_sentence:
        m_file << "<s" + time + "/>\n";
        break;
    case EVENT_word:
        m_file << "<w" + name + time + " />\n";
        break;
    case EVENT_viseme:
    {
        const auto& viseme = *static_cast<const VisemeEvent*>(data);
        m_file << "<viseme" + Attribute("id", std::to_string(viseme.id)) + Attribute("start", viseme.start) +
                      Attribute("duration", viseme.duration) + Attribute("flags", std::to_string(viseme.flags)) + time +
                      Attribute("phoneme", viseme.phoneme) + " />\n";
        break;
    }
    case EVENT_mark:
        m_file << "<mark" + name + time + " />\n";
        break;
    default:
        break;
    }
    // Lets somebody who reads the file follow the events while speech goes on.
    m_file.flush();
}

}
