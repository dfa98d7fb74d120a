#include "unitsel/service/request_port.h"

#include "unitsel/modules/modules.h"
#include "unitsel/service/audio/audio_chain.h"
#include "unitsel/service/languages.h"
#include "unitsel/service/module_registry.h"
#include "unitsel/service/voice_registry.h"
#include "util/numbers.h"
#include "util/region_file.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <utility>

namespace qlv::unitsel {
namespace {

constexpr std::uint32_t kDefaultRate = 44100;
constexpr std::uint32_t kModuleRate = 44100;  // until the modules' own audio says otherwise
constexpr std::size_t kLongestLine = 2047;

// A destination that also tells the listeners of its port, such as the marks writer.
template<class Destination>
class WithListeners final : public Destination
{
public:
    using Destination::Destination;

    void writeEvent(std::uint32_t id, void* data, long value) override
    {
        AudioDestination::TAudioDestination::writeEvent(id, data, value);
        Destination::writeEvent(id, data, value);
    }
};

// The first one that a line contains counts.
constexpr auto kAudioKeys = std::to_array<std::pair<std::string_view, AudioType>>({
    {"audio=sapi5", AUDIO_sapi5},
    {"audio=wavs", AUDIO_wavs},
    {"audio=wav", AUDIO_wav},
    {"audio=raw", AUDIO_raw},
    {"audio=mp3", AUDIO_mp3},
    {"audio=custom", AUDIO_custom},
    {"audio=ogg", AUDIO_ogg},
    {"audio=null", AUDIO_null},
});

}

TPort::TPort(std::uint8_t type, std::uint32_t sampleRate)
{
    OpenAudio(type, sampleRate);
}

TPort::TPort(const char* initText)
{
    std::uint8_t type = AUDIO_default;
    std::uint32_t rate = kDefaultRate;
    const std::string text = initText ? util::CRegionFile::ReadText(initText).value_or(initText) : "";
    for (std::string_view rest = text; !rest.empty();)
    {
        std::string line(rest.substr(0, rest.find('\n')));
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        if (line.size() > kLongestLine)
            break;
        std::erase(line, '\r');
        if (IModule* const module = modules.getModule(line.c_str()))
        {
            m_modules.push_back(module);
            continue;
        }
        if (line == "All")
            LoadAllModules();
        const auto key = std::ranges::find_if(kAudioKeys, [&line](const auto& k) { return line.find(k.first) != line.npos; });
        if (key != kAudioKeys.end())
            type = key->second;
        constexpr std::string_view kRate = "samplerate=";
        if (const std::size_t at = line.find(kRate); at != line.npos)
            rate = static_cast<std::uint32_t>(util::ReadInteger(std::string_view(line).substr(at + kRate.size())));
    }
    OpenAudio(type, rate);
}

TPort::~TPort()
{
    m_handler.reset();
    m_audio->close();
    m_audio.reset();  // before the marks writer, which listens to it
}

void TPort::LoadAllModules()
{
    for (const char* name : kStandardModules)
        if (IModule* const module = modules.getModule(name))
            m_modules.push_back(module);
}

void TPort::OpenAudio(std::uint8_t type, std::uint32_t sampleRate)
{
    using namespace AudioDestination;
    constexpr std::uint32_t kLowest = 8000, kHighest = 48000, kInstead = 24000;
    constexpr int kBestQuality = 10;

    if (m_modules.empty())
        LoadAllModules();
    if (sampleRate == 0)
        sampleRate = kDefaultRate;
    const auto rate = static_cast<float>(sampleRate < kLowest || sampleRate > kHighest ? kInstead : sampleRate);
    if (type == AUDIO_custom)
        m_audio = std::make_unique<TSpeexResampler>(static_cast<float>(kModuleRate),
                                                    new WithListeners<TCustomAudioDestination>(rate), true, kBestQuality);
    else
    {
        if (type != AUDIO_null)
            std::puts("Invalid audio destination!");
        m_audio = std::make_unique<WithListeners<TNullAudioDestination>>(rate);
    }
    m_audio->open(nullptr);
}

void TPort::reOpenAudio(void* argument)
{
    m_audio->close();
    m_audio->open(argument);
}

IDiphoneDB* TPort::getDiphoneDB(void* given)
{
    const auto* const node = static_cast<const INode*>(given);
    if (!node)
        return nullptr;
    const INode* const voice = node->getAncestor("voice");
    const char* name = voice ? voice->getAttribute("vbk", "") : "";
    if (voice && !*name)
        name = voice->getAttribute("name", "");
    // The host may name any file, a request only those among the voices.
    if (std::string_view(name).find_first_of("/\\") != std::string_view::npos)
        return nullptr;
    if (!*name)
        name = getStringParameter("Voice-Name", nullptr, "");
    const char* variant = voice ? voice->getAttribute("variant", nullptr) : nullptr;
    if (!variant)
        variant = getStringParameter("Voice-Variant", nullptr, nullptr);
    return getDiphoneDBByAttr(node->getRecAttribute("lang", nullptr, nullptr, nullptr), name, variant, nullptr, nullptr);
}

const char* TPort::getLanguage(void* node)
{
    if (const char* const language = getStringParameter("lang", node, nullptr))
        return language;
    IDiphoneDB* const voice = getDiphoneDB(node);
    if (!voice)
        return nullptr;
    const char* const language = voice->getAttribute("lang");
    return language ? language : languageIDToString(voice->getLanguageID());
}

void TPort::setDefaultAttributes(void* given)
{
    auto* const node = static_cast<INode*>(given);
    IDiphoneDB* const voice = getDiphoneDB(node);
    if (!voice)
        return;
    const char* name = nullptr;
    for (std::uint32_t i = 0; (name = voice->getAttributeName(i)); ++i)
        if (!node->getRecAttribute(name, nullptr, nullptr, nullptr))
            if (const char* const value = voice->getAttribute(name))
                node->setAttribute(name, value);
}

// Nobody speaks so in this library; a synthesizer beside it uses the pelmora_ callbacks.
bool TPort::processNeural(void*)
{
    return false;
}

const char* TPort::saveTranscoded(const char* text)
{
    return text ? m_saved.emplace(text).first->c_str() : nullptr;
}

void TPort::pushLexiconId(const char* id)
{
    if (std::ranges::find(m_lexiconIds, id) == m_lexiconIds.end())
        m_lexiconIds.emplace_back(id);
}

void TPort::popLexiconId()
{
    if (!m_lexiconIds.empty())
        m_lexiconIds.pop_back();
}

const char* TPort::getLexiconId(int depth)
{
    return depth >= 0 && depth < getNumOfLexiconIds() ? m_lexiconIds.rbegin()[depth].c_str() : nullptr;
}

void TPort::addAcronym(const char* word, const char* qualifier, const char* expansion)
{
    m_acronyms[{word ? word : "", qualifier ? qualifier : ""}] = expansion ? expansion : "";
}

const char* TPort::getAcronym(const char* word, const char* qualifier)
{
    const auto found = m_acronyms.find({word ? word : "", qualifier ? qualifier : ""});
    return found == m_acronyms.end() ? nullptr : found->second.c_str();
}

}
