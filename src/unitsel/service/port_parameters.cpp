// Where a port finds the value of a parameter, and what its words mean.
#include "unitsel/service/request_port.h"

#include "unitsel/service/engine_config.h"
#include "unitsel/service/xml/xstring.h"
#include "util/ascii.h"
#include "util/numbers.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace qlv::unitsel {
namespace {

constexpr const char* kWriteMarksTo = "writeMarksTo";

struct Keyword
{
    std::string_view parameter, text;
    int value;
};
constexpr auto kKeywords = std::to_array<Keyword>({
    {"volume", "silent", 0},   {"volume", "x-soft", 25}, {"volume", "soft", 50},  {"volume", "default", 100},
    {"volume", "loud", 125},   {"volume", "x-loud", 150}, {"pitch", "x-low", -50}, {"pitch", "low", -25},
    {"pitch", "default", 0},   {"pitch", "high", 50},    {"pitch", "x-high", 200}, {"rate", "x-slow", 25},
    {"rate", "slow", 50},      {"rate", "default", 100}, {"rate", "fast", 150},   {"rate", "x-fast", 200},
});

// Decibels change the default, by e, not by 10: 6 dB are a third more. Hertz say nothing here.
int ToInt(std::string_view name, std::string_view text, int otherwise)
{
    if (text.ends_with("dB"))
        return static_cast<int>(std::clamp(otherwise * std::exp(util::ReadFloat(text) / 20.0), -1e9, 1e9));
    if (text.ends_with("Hz"))
        return otherwise;
    const std::string_view number = text.substr(std::min(text.find_first_not_of(' '), text.size()));
    const std::size_t sign = number.starts_with('+') || number.starts_with('-');
    if (number.size() > sign && util::IsAsciiDigit(number[sign]))
        return utils::xstring::parseSignedInt(number.data());
    const auto word = std::ranges::find_if(kKeywords, [&](const Keyword& k) { return k.parameter == name && k.text == text; });
    return word == kKeywords.end() ? otherwise : word->value;
}

}

template<class T, class Convert>
T TPort::Parameter(const Map<T>& own, const char* name, void* node, T otherwise, const Convert& convert)
{
    const char* text = node ? static_cast<INode*>(node)->getRecAttribute(name, nullptr, nullptr, nullptr) : nullptr;
    if (!text)
    {
        if (const auto set = own.find(std::string_view(name)); set != own.end())
            return set->second;
        text = getStringParameter(name, nullptr, nullptr);
    }
    return text ? convert(text) : otherwise;
}

bool TPort::getBoolParameter(const char* name, void* node, bool otherwise)
{
    return Parameter(m_bools, name, node, otherwise, utils::xstring::isTrue);
}

int TPort::getIntParameter(const char* name, void* node, int otherwise)
{
    return Parameter(m_ints, name, node, otherwise, [&](const char* text) { return ToInt(name, text, otherwise); });
}

float TPort::getFloatParameter(const char* name, void* node, float otherwise)
{
    return Parameter(m_floats, name, node, otherwise, [](const char* text) { return util::ReadFloat(text); });
}

const char* TPort::getStringParameter(const char* name, void* node, const char* otherwise)
{
    if (node)
        if (const char* const text = static_cast<INode*>(node)->getRecAttribute(name, nullptr, nullptr, nullptr))
            return text;
    if (const auto set = m_strings.find(std::string_view(name)); set != m_strings.end())
        return set->second.c_str();
    const auto global = globalconfigs.find(std::string_view(name));
    return global == globalconfigs.end() ? otherwise : global->second.c_str();
}

void TPort::setStringParameter(const char* name, const char* value)
{
    const std::string& stored = m_strings[name] = value ? value : "";
    if (utils::xstring::equals(name, kWriteMarksTo) && !stored.empty())
        WriteMarksTo(stored);
}

// The file that is being written goes on; another one takes its place.
void TPort::WriteMarksTo(const std::string& path)
{
    if (m_marks && m_marksPath == path)
        return;
    if (m_marks)
        m_audio->removeEventListener(m_marks.get());
    m_marks = std::make_unique<TMarkWritter>(path.c_str());
    m_marksPath = path;
    m_audio->addEventListener(m_marks.get());
}

}
