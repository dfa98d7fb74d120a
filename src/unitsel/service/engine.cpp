#include "unitsel/service/engine.h"

#include "unitsel/service/data_root.h"
#include "unitsel/service/module_registry.h"
#include "unitsel/service/request_port.h"
#include "unitsel/service/voice_registry.h"
#include "unitsel/service/xml/xstring.h"

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <memory>
#include <string>

#include <unistd.h>

using namespace qlv::unitsel;

namespace {

std::string g_appName;

// No exception leaves the library, not even when memory runs out.
template<class T, class Function>
T Try(T otherwise, const Function& function)
{
    try
    {
        return function();
    }
    catch (...)
    {
        return otherwise;
    }
}

template<class Function>
int Set(IPort* port, const char* name, const Function& set)
{
    return port && name ? Try(kPortRefused, [&] { return set(), kPortOk; }) : kPortRefused;
}

const voice_info* FindVoice(const char* name)
{
    const auto found = std::ranges::find_if(
        voice_infos, [name](const voice_info& voice) { return utils::xstring::compareIString(voice.name.c_str(), name) == 0; });
    return found == voice_infos.end() ? nullptr : &*found;
}

}

QLV_PROTECTED bool initialized = false;
QLV_PROTECTED const char* appname = "";

void initialize(const char* appName)
{
    if (initialized)
        return;
    initialized = Try(false, [appName] {
        if (appName)
            g_appName = appName;
        appname = g_appName.c_str();
        modules.initialize((getRootPath() + std::string("modules.txt")).c_str());
        initializeDBServices();
        return true;
    });
}

void terminateService()
{
    unloadAllDiphoneDB();
    initialized = false;
}

int loadVoice(const char* name)
{
    if (!name)
        return 0;
    return Try(0, [name] { return getDiphoneDBByAttr(nullptr, name, nullptr, nullptr, nullptr) ? -1 : 0; });
}

int unloadVoice(const char* name) { return unloadDiphoneDB(name); }
std::uint32_t getNumberOfVoices() { return static_cast<std::uint32_t>(voice_infos.size()); }

const char* getVoiceName(int index)
{
    return index >= 0 && static_cast<std::size_t>(index) < voice_infos.size() ? voice_infos[index].name.c_str() : nullptr;
}

const char* getVoiceLanguage(const char* name)
{
    const voice_info* const voice = FindVoice(name);
    return voice ? voice->language.c_str() : nullptr;
}

const char* getVoiceGender(const char* name)
{
    const voice_info* const voice = FindVoice(name);
    return voice ? voice->gender.c_str() : nullptr;
}

std::uint32_t getVoiceSRate(const char* name)
{
    const voice_info* const voice = FindVoice(name);
    return voice ? voice->sampleRate : 0;
}

const char* getVoiceNameX(int index) { return getVoiceName(index); }
const char* getVoiceLanguageX(const char* name) { return getVoiceLanguage(name); }
const char* getVoiceGenderX(const char* name) { return getVoiceGender(name); }
std::uint32_t getVoiceSRateX(const char* name) { return getVoiceSRate(name); }

bool supportsAudioType(int type)
{
    constexpr int kTypes[] = {AUDIO_null, AUDIO_raw, AUDIO_wav, AUDIO_wavs, AUDIO_custom, AUDIO_ogg};
    return std::ranges::find(kTypes, type) != std::end(kTypes);
}

IPort* openPort(const char* initText)
{
    return Try<IPort*>(nullptr, [initText] { return new TPort(initText); });
}

IPort* openTtSPort(std::uint32_t type, const char*, std::uint32_t sampleRate, std::uint32_t)
{
    return Try<IPort*>(nullptr, [=] { return new TPort(static_cast<std::uint8_t>(type), sampleRate); });
}

void closePort(IPort* port)
{
    delete port;
}

int portSetCustomAudioPlugin(IPort* port, const CustomAudioPlugin* plugin, void* user)
{
    if (!port)
        return kPortOk;
    CustomAudioTarget target = {user, plugin ? *plugin : CustomAudioPlugin{}};
    port->reOpenAudio(plugin ? &target : user);
    return kPortOk;
}

int portSetParameter(IPort* port, const char* name, const char* value)
{
    return Set(port, name, [=] { port->setStringParameter(name, value); });
}

int portSetEncoding(IPort* port, const char* encoding) { return portSetParameter(port, "Content-Encoding", encoding); }

int portSetBoolParameter(IPort* port, const char* name, bool value)
{
    return Set(port, name, [=] { port->setBoolParameter(name, value); });
}

int portSetIntParameter(IPort* port, const char* name, int value)
{
    return Set(port, name, [=] { port->setIntParameter(name, value); });
}

int portSetFloatParameter(IPort* port, const char* name, float value)
{
    return Set(port, name, [=] { port->setFloatParameter(name, value); });
}

const char* portGetParameter(IPort* port, const char* name, const char* otherwise)
{
    if (!port || !name)
        return otherwise;
    return Try(otherwise, [=] {
        const char* const text = port->getStringParameter(name, nullptr, nullptr);
        return text ? port->saveTranscoded(text) : otherwise;
    });
}

bool portGetBoolParameter(IPort* port, const char* name, bool otherwise)
{
    return port && name ? port->getBoolParameter(name, nullptr, otherwise) : otherwise;
}

int portGetIntParameter(IPort* port, const char* name, int otherwise)
{
    return port && name ? port->getIntParameter(name, nullptr, otherwise) : otherwise;
}

float portGetFloatParameter(IPort* port, const char* name, float otherwise)
{
    return port && name ? port->getFloatParameter(name, nullptr, otherwise) : otherwise;
}

int portSendContent(IPort* port, const char* content, int length, int flags)
{
    if (port && content)
        Try(0, [=] {
            if (length > 0)
                port->setIntParameter("Content-Length", length);
            return port->addJob(const_cast<char*>(content), static_cast<std::uint8_t>(flags));
        });
    return kPortOk;
}

int portSendText(IPort* port, const char* text, int length)
{
    return portSendContent(port, text, length, kJobWaits | kJobSteps);
}

int portSendXml(IPort* port, const char* xml, int length)
{
    return portSendContent(port, xml, length, kJobXml | kJobWaits | kJobSteps);
}

int portSendTextFile(IPort* port, const char* path)
{
    return portSendContent(port, path, 0, kJobFile | kJobWaits | kJobSteps);
}

int portSendXmlFile(IPort* port, const char* path)
{
    return portSendContent(port, path, 0, kJobXml | kJobFile | kJobWaits | kJobSteps);
}

bool portProcessDone(IPort* port)
{
    return !port || Try(true, [port] { return port->areJobsDone(nullptr); });
}

int portStop(IPort* port)
{
    if (port)
        port->stopJobs();
    return kPortOk;
}

int portReset(IPort* port)
{
    if (port)
        port->resetJobs();
    return kPortOk;
}

std::int64_t portGetAudioDuration(IPort* port)
{
    if (!port)
        return 0;
    port->stopJobs();
    return static_cast<std::int64_t>(port->getAudioDuration() * 1000.0f);
}

int portAddLexicon(IPort* port, const char* id, const char*)
{
    Set(port, id, [=] { port->pushLexiconId(id); });
    return kPortOk;
}

std::int64_t portProxy(IPort* port, int operation, void* argument, unsigned long value)
{
    if (!port)
        return kPortRefused;
    switch (operation)
    {
    case 1:
        closePort(port);
        return 0;
    case 2:
        Try(0, [=] { return port->addJob(argument, static_cast<std::uint8_t>(value)); });
        return 0;
    case 3:
        return portProcessDone(port);
    case 4:
        return portReset(port);
    case 5:
        return value && argument
                   ? portSetCustomAudioPlugin(port, static_cast<CustomAudioPlugin*>(argument), reinterpret_cast<void*>(value))
                   : portSetCustomAudioPlugin(port, nullptr, argument);
    default:
        return kPortRefused;
    }
}

void tessa_log(int, int level, const char* message)
{
    const std::string path = getRootPath() + std::string("TessarineTtS.4294967295.log");
    if (utils::xstring::equals(message, "closePort"))
    {
        unlink(path.c_str());
        return;
    }
    FILE* const file = std::fopen(path.c_str(), "a");
    if (!file)
        return;
    const long long milliseconds = static_cast<long long>(std::clock()) * 1000 / CLOCKS_PER_SEC;
    std::fprintf(file, "[%lld.%03lld] %d %s\n", milliseconds / 1000, milliseconds % 1000, level, message ? message : "");
    std::fclose(file);
}

void pelmora_audio_callback(void* given, std::int16_t* samples, unsigned long count)
{
    constexpr AudioFormat kFormat = {1, 2, 24000};

    auto* const port = static_cast<IPort*>(given);
    IAudioDestination* const audio = port ? port->getAudioDestination() : nullptr;
    const auto bytes = static_cast<std::uint32_t>(2 * count);
    if (audio && audio->writeData(samples, bytes, &kFormat) != bytes)
        std::puts("Samples not written");
}

bool pelmora_is_stopping_callback(void* port)
{
    return port && !static_cast<IPort*>(port)->canProcess(nullptr);
}
