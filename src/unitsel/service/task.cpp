#include "unitsel/service/task.h"

#include "config/property.h"
#include "config/version.h"
#include "inventory/inventory.h"
#include "util/numbers.h"
#include "util/unicode.h"

#include <algorithm>
#include <new>
#include <string_view>

using namespace qlv::unitsel;
using qlv::util::ReadFloat;
using qlv::util::ReadInteger;
using qlv::util::WriteFixed;

const char* const EngineOutputType[] = {"pcm", "wav", "silk", "opus"};

namespace {

// Hosts may shorten names in values: "text" stands for "text/plain", nothing for anything.
bool IsShortFor(std::string_view part, const char* name)
{
    return part.empty() || STRNICMP(part.data(), name, static_cast<std::int32_t>(part.size())) == 0;
}

// Takes what stands before the next `separator` off the text.
std::string_view Next(std::string_view& text, char separator)
{
    const std::string_view part = text.substr(0, text.find(separator));
    text.remove_prefix(std::min(part.size() + 1, text.size()));
    return part;
}

// Calls `take` for each "name=value" between semicolons.
template<class Take>
void ForEachParameter(std::string_view text, Take take)
{
    while (!text.empty())
    {
        std::string_view parameter = Next(text, ';');
        if (parameter.find('=') != parameter.npos)
        {
            const std::string_view name = Next(parameter, '=');
            take(name, parameter);
        }
    }
}

std::int32_t SetContentType(TTSTask& task, std::string_view value)
{
    if (value.empty())
        return 0;
    const std::string_view type = Next(value, ';');
    if (IsShortFor(type, "text/plain"))
        task.contentType = CONTENT_plain;
    else if (IsShortFor(type, "application/json"))
        task.contentType = CONTENT_json;
    else
        return kTaskBadContentType;

    std::string_view charset;
    ForEachParameter(value, [&](std::string_view name, std::string_view text) {
        if (IsShortFor(name, "charset"))
            charset = text;
    });
    return IsShortFor(charset, "utf-8") ? 0 : kTaskBadContentType;
}

std::int32_t SetAccept(TTSTask& task, std::string_view value)
{
    if (value.empty() || value.starts_with("*/*"))
    {
        task.coding = CODING_pcm;
        task.sampleRate = task.bitrate = 24000;
        return 0;
    }
    if (!IsShortFor(Next(value, ';'), "audio/raw"))
        return kTaskBadAccept;

    std::string_view coding;
    ForEachParameter(value, [&](std::string_view name, std::string_view text) {
        if (IsShortFor(name, "coding"))
            coding = text;
        else if (IsShortFor(name, "samplerate"))
            task.sampleRate = ReadInteger(text);
        else if (IsShortFor(name, "bitrate"))
            task.bitrate = ReadInteger(text);
        else if (IsShortFor(name, "speedrate"))
            task.speedRate = ReadFloat(text);
        else if (IsShortFor(name, "f0rate"))
            task.f0Rate = ReadFloat(text);
    });
    task.coding = IsShortFor(coding, "pcm")    ? CODING_pcm
                  : IsShortFor(coding, "silk") ? CODING_silk
                  : IsShortFor(coding, "opus") ? CODING_opus
                                               : CODING_pcm;
    return 0;
}

std::int32_t SetLocale(TTSTask& task, std::string_view value)
{
    task.locale[value.copy(task.locale, sizeof task.locale - 1)] = 0;
    return 0;
}

// An inventory with the standard speaker takes any name.
std::int32_t CheckSpeaker(TTSTask&, std::string_view value)
{
    const std::string_view speaker = g_TTS_Inventory.variant ? g_TTS_Inventory.variant : "";
    return value == speaker || speaker == "F01" ? 0 : kTaskNoSpeaker;
}

// A key needs to begin with the name only.
constexpr struct
{
    std::string_view name;
    std::int32_t (*set)(TTSTask& task, std::string_view value);
} kOptions[] = {
    {"Content-Type", SetContentType},
    {"Accept", SetAccept},
    {"locale", SetLocale},
    {"speaker", CheckSpeaker},
};

void Copy(char* buffer, std::string_view text)
{
    buffer[text.copy(buffer, text.npos)] = 0;
}

// Hosts must see a code, not an exception, when memory runs out.
template<class Work>
std::int32_t Checked(Work work)
{
    try
    {
        return work(), 0;
    }
    catch (const std::bad_alloc&)
    {
        return kTaskNoMemory;
    }
}

}

TTSTask* CreateTask() { return new (std::nothrow) TTSTask; }

std::int32_t SetTaskOption(TTSTask* task, const char* name, const char* value)
{
    for (const auto& option : kOptions)
        if (STRNICMP(name, option.name.data(), static_cast<std::int32_t>(option.name.size())) == 0)
            return option.set(*task, value);
    return kTaskUnknownOption;
}

std::int32_t GetTaskOptionOpen() { return 3; }

std::int32_t GetTaskOptionPair(const TTSTask* task, char* const* names, char* const* values)
{
    return Checked([=] {
        const char* const speaker = g_TTS_Inventory.variant;
        const char* const version = GetInventoryVersion();
        Copy(names[0], "Content-Type");
        Copy(values[0], std::string("audio/raw;coding=") + EngineOutputType[task->coding] +
                            ";bitrate=" + std::to_string(task->bitrate) + ";samplerate=" + std::to_string(task->sampleRate) +
                            ";speedrate=" + WriteFixed(task->speedRate, 2) + ";f0rate=" + WriteFixed(task->f0Rate, 2));
        Copy(names[1], "speaker");
        Copy(values[1], speaker ? speaker : "NONE");
        Copy(names[2], "x-tts-inventory-version");
        Copy(values[2], version ? version : "");
    });
}

std::int32_t GetTaskOptionClose() { return 0; }

std::int32_t SetTaskText(TTSTask* task, const char* text)
{
    return Checked([=] { task->text = text; });
}

std::int32_t IsTaskFinished(TTSTask* task) { return IsFinished(task->Output()); }
std::int32_t FetchAudio(TTSTask* task, void* buffer) { return FetchDataInternal(&task->Output(), buffer); }
std::int32_t FetchAudioPart(TTSTask* task, void* buffer, std::int32_t capacity)
{
    const std::int32_t bytes = FetchPart(task->Output(), buffer, capacity);
    return bytes == 0 && task->lacksMemory ? kTaskNoMemory : bytes;
}

const char* GetEngineVersion() { return qlv::config::kVersion; }
const char* GetInventoryVersion() { return PROPERTY_Get("version"); }

std::int32_t GetLanguage(char* buffer)
{
    if (g_TTS_Inventory.locale)
        Copy(buffer, g_TTS_Inventory.locale);
    return 0;
}

std::int32_t GetSpeakers(char* buffer)
{
    if (g_TTS_Inventory.variant)
        Copy(buffer, g_TTS_Inventory.variant);
    return 0;
}
