/*
 * Starts the engine for an inventory, speaks texts with it and releases it. For each text Speak
 * makes a front end and, unless units are switched off, a CTaskPort; each sentence goes to the
 * port as XML, and its sound returns through the sink functions into the task's channel. Long runs
 * of full stops bypass the port and become silence. The task's cancelled flag is looked at between
 * sentences, before a sentence is passed on, within pauses and whenever the port asks whether to
 * go on.
 */
#include "unitsel/service/bridge.h"

#include "config/switches.h"
#include "frontend/no_memory.h"
#include "unitsel/service/data_root.h"
#include "unitsel/service/engine.h"
#include "unitsel/service/request_port.h"
#include "unitsel/service/task.h"
#include "unitsel/service/voice_registry.h"
#include "unitsel/service/xml/sentence_xml.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <new>
#include <optional>
#include <string>
#include <string_view>

using namespace qlv::unitsel;
using qlv::analyzer::ILanguage;

namespace {

// ---- What a port's audio comes to: the functions that it calls for a task

TTSTask& TaskOf(void* user) { return *static_cast<TTSTask*>(user); }

std::uint32_t TaskSinkWrite(void* user, const void* data, std::uint32_t bytes, const AudioFormat*)
{
    TTSTask& task = TaskOf(user);
    task.sink.Write({static_cast<const std::int16_t*>(data), bytes / sizeof(std::int16_t)}, task.pcm);
    return bytes;
}

// Other events pass without effect; the end of a sentence makes the sink hand over what it still
// holds.
void TaskSinkFinish(void* user, std::uint32_t event, void*, long)
{
    if (event == EVENT_sentence)
        TaskOf(user).sink.Finish(TaskOf(user).pcm);
}

int TaskSinkReady(void* user) { return !TaskOf(user).cancelled; }

constexpr CustomAudioPlugin kTaskSink = {TaskSinkWrite, TaskSinkFinish, TaskSinkReady};

// ---- The port of a task

// A whole number, at least three characters long, of a hundredth of the unit.
struct PercentText
{
    explicit PercentText(float ratio)
    {
        constexpr float kLimit = 100'000;
        // The limit comes before the cast, since a float that doesn't fit an int has no defined
        // result. The cast cuts off: 1.30f - 1 is slightly below 0.3 and gives " 29".
        std::snprintf(text, sizeof text, "%3d", static_cast<int>(std::clamp(ratio * 100.0f, -kLimit, kLimit)));
    }
    char text[16];
};

std::int32_t LeadIn(std::int32_t sampleRate, std::int32_t milliseconds)
{
    constexpr float kLimit = 1e9f;
    const float seconds = static_cast<float>(milliseconds) / 1000.0f;
    // 500 ms at 24,000 Hz are 12,000 samples. A negative time gives 0, and the upper limit keeps
    // the cast within 32 bits.
    return static_cast<std::int32_t>(std::clamp(static_cast<float>(sampleRate) * seconds, 0.0f, kLimit));
}

// Throws what the port throws: without memory a text isn't spoken.
class CTaskPort
{
public:
    CTaskPort(TTSTask& task, const QLVInventory& inventory)
        : m_task(task), m_port(AUDIO_custom, static_cast<std::uint32_t>(task.OutputRate()))
    {
        // The sink is set up before the port gets its target, so that no sound can reach it with
        // the values of an earlier text.
        task.sink.Begin(inventory.gain, LeadIn(task.OutputRate(), inventory.lead_in),
                        static_cast<std::int16_t>(inventory.silence_threshold));
        CustomAudioTarget target = {&task, kTaskSink};
        m_port.reOpenAudio(&target);
        m_port.setStringParameter("Voice-Name", inventory.voice_name ? inventory.voice_name : "");
        m_port.setStringParameter("Content-Encoding", "UTF-8");
        // A ratio that isn't positive is none.
        m_port.setStringParameter("pitch", PercentText((task.f0Rate > 0 ? task.f0Rate : 1.0f) - 1.0f).text);
        m_port.setStringParameter("rate", PercentText(task.speedRate).text);
        // Comes last, so that other threads see the port only when it is complete. If a step above
        // throws, nothing was published that would have to be taken back.
        Publish(&m_port);
    }
    ~CTaskPort() { Publish(nullptr); }  // first, or StopTask could reach a port that is gone
    CTaskPort(const CTaskPort&) = delete;
    CTaskPort& operator=(const CTaskPort&) = delete;

    void Speak(const char* xml) { m_port.addJob(const_cast<char*>(xml), kJobXml | kJobWaits | kJobSteps); }

private:
    void Publish(IPort* port)
    {
        // Whoever holds this mutex while using the task's port can rely on it: the destructor has
        // to wait here before the port goes.
        const std::lock_guard lock(m_task.portMutex);
        m_task.port = port;
    }

    TTSTask& m_task;
    TPort m_port;
};

// Half a second for each full stop.
void Pause(TTSTask& task, std::int64_t fullStops, AudioTunnel& pcm)
{
    constexpr std::int64_t kBlocks = 25;
    constexpr std::array<std::int16_t, 480> kBlock = {};

    // 25 blocks of 480 samples are 12,000, half a second at 24,000 Hz. Small blocks let a
    // cancelled task leave the pause early.
    for (std::int64_t left = fullStops * kBlocks; left > 0 && !task.cancelled; --left)
        AppendAudio(&pcm, kBlock.data(), kBlock.size());
}

std::uint32_t Speak(const QLVInventory& inventory, TTSTask& task, std::string_view text, AudioTunnel& pcm)
{
    qlv::frontend::CLabel labels;
    // Each text gets a front end of its own, made from the inventory's, so its position in the
    // text isn't shared.
    ILanguage frontEnd(*static_cast<const ILanguage*>(inventory.front_end), &labels);
    // Stays empty without units. The text is then still read and its sentences counted, but
    // nothing sounds.
    std::optional<CTaskPort> port;
    if (!gCtrl_bDoNotLoadUnitDB)
        port.emplace(task, inventory);
    if (port && inventory.exclusions)
        port->Speak(inventory.exclusions);

    task.sentences = 0;
    std::uint32_t result = frontEnd.InputText(text.data(), text.size());
    while (result == 0 && !task.cancelled)
    {
        const char* const rest = frontEnd.GetUtterance().GetCurrentText();
        if (!*rest)
            break;
        constexpr std::int32_t kUsual = 2;
        std::int32_t bytes = 0;
        const auto fullStops = static_cast<std::int32_t>(GetNumberOfContinuousFullStops(rest, &bytes));  // -1: not UTF-8
        if (fullStops > kUsual)
        {
            // Steps over the whole run, not just the part above two. Four full stops thus give a
            // pause for two, one second, and the next round starts behind them.
            frontEnd.GetUtterance().SetCurrentTextBegin(static_cast<std::size_t>(bytes));
            if (port)
                Pause(task, fullStops - kUsual, pcm);
            continue;
        }

        result = TakeSentence(frontEnd, labels, [&](const char* xml) {
            // The task may have been cancelled while the front end was reading this sentence.
            if (port && !task.cancelled)
                port->Speak(xml);
        });
        // The end of the text is no failure and no sentence, so it is left before the count.
        if (result == qlv::frontend::kUtteranceDone)
            return 0;
        ++task.sentences;
    }
    return result;
}

}

std::int32_t InitializeDiphoneTTS(QLVInventory* inventory, const char* directory, void*)
try
{
    std::string root = directory;
    if (!root.ends_with('/') && !root.ends_with('\\'))
        root += '/';
    setRootPath(root.c_str(), !root.starts_with('/'));
    initialize("ZAZIVUDADAREDARIR");
    if (!initialized)
        throw std::bad_alloc();
    // The voice must have a language as well as a database; if either is missing, what was started
    // is released again.
    if (getVoiceLanguage(inventory->voice_name) && getDiphoneDBByAttr(nullptr, inventory->voice_name, nullptr, nullptr, nullptr))
        return 0;
    ReleaseDiphoneTTS(inventory);
    return kBridgeNoVoice;
}
catch (const std::bad_alloc&)
{
    ReleaseDiphoneTTS(inventory);
    return QLV_NO_MEMORY;
}
catch (const std::string&)  // the file has another format
{
    ReleaseDiphoneTTS(inventory);
    return kBridgeNoVoice;
}

void ReleaseDiphoneTTS(QLVInventory* inventory)
{
    if (!inventory)
        return;
    // Without a front end SynthesizeDiphoneTTS answers kNothingToSpeak instead of using an engine
    // that has ended.
    inventory->front_end = nullptr;
    if (!gCtrl_bDoNotLoadUnitDB)
        terminateService();
}

std::int32_t StopDiphoneTTS(IPort* port)
{
    portStop(port);
    return 0;
}

std::uint32_t SynthesizeDiphoneTTS(const QLVInventory* inventory, TTSTask* task, const char* text, void*, std::int32_t,
                                   AudioTunnel* pcm)
try
{
    const std::uint32_t result = text && *text && inventory->front_end ? Speak(*inventory, *task, text, *pcm) : kNothingToSpeak;
    // The front end has several codes for a lack of memory; callers get a single one.
    return qlv::frontend::IsLackOfMemory(result) ? std::uint32_t{QLV_NO_MEMORY} : result;
}
catch (const std::bad_alloc&)
{
    return QLV_NO_MEMORY;
}
