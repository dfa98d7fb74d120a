#include "api/test_back_ends.h"

#include "frontend/labels/label.h"
#include "korean/uc.h"
#include "mandarin/analysis/analysis.h"
#include "unitsel/service.h"

#include <algorithm>
#include <sstream>

using qlv::api::g_backEnds;

// ---- The Mandarin front end

namespace {

std::uint32_t ReadSentence()
{
    const std::string sentence = LinguisticAnalysis_GetSentence();
    if (sentence == "-" || sentence == "¿" || sentence == "#")
        return sentence == "#" ? 15001 : qlv::mandarin::kNothingToSpeak;
    if (const std::uint32_t result = LABEL_Initialize())
        return result;
    if (ARBITER_IsEnabled_TTP())
        return LABEL_SetPhoneticString(sentence.c_str());
    std::istringstream phonemes(sentence);
    for (std::string phoneme; phonemes >> phoneme;)
        if (const std::uint32_t result = LABEL_Add(("x-" + phoneme + "+x").c_str()))
            return result;
    return 0;
}

}

void CHINESE_SetAPIs(FrontEndTable* table)
{
    *table = {[] { return 0u; }, ReadSentence, LinguisticAnalysis_Reset, LinguisticAnalysis_Reset};
}

// ---- The Korean engine

std::uint32_t _UC_Initialize() { return g_backEnds.Note("_UC_Initialize"), 0; }
void _UC_Finalize() { g_backEnds.Note("_UC_Finalize"); }
void _UC_Stop() { g_backEnds.Note("_UC_Stop"); }
void DUDUD_KOREAN_InitializeSilenceData() { g_backEnds.Note("Silence"); }
std::uint32_t qlv::korean::Synthesize(std::int16_t* samples, const char* text, const std::function<bool()>& goesOn)
{
    g_backEnds.text = text;
    bool isCleared = !goesOn();
    while (!isCleared && g_backEnds.endlessSilence)
        isCleared = !goesOn();
    if (isCleared || g_backEnds.chunks.empty())
        return kUcDone;
    std::ranges::copy(g_backEnds.chunks.front(), samples);
    g_backEnds.chunks.pop_front();
    return 0;
}

// ---- The unit-selection service

struct TTSTask
{
};

std::int32_t CreateEngine(const char*, const char*, const char*, std::int32_t)
{
    g_backEnds.Note("CreateEngine");
    ARBITER_Get()->m_engine = g_backEnds.inventory;
    return 0;
}
std::int32_t ReleaseEngine() { return g_backEnds.Note("ReleaseEngine"), 0; }
TTSTask* CreateTask() { return g_backEnds.noMemory ? nullptr : new TTSTask; }
std::int32_t SetTaskOption(TTSTask*, const char* name, const char* value)
{
    if (name == std::string("Accept"))
        g_backEnds.accept = value;
    return 0;
}
std::int32_t SetTaskText(TTSTask*, const char* text) { return g_backEnds.text = text, 0; }
std::int32_t StartTask(TTSTask*) { return g_backEnds.Note("StartTask"), g_backEnds.startTask; }
void StopTask(TTSTask*) { g_backEnds.Note("StopTask"); }
void DeleteTask(TTSTask* task)
{
    g_backEnds.Note("DeleteTask");
    delete task;
}
std::int32_t IsTaskFinished(TTSTask*) { return g_backEnds.chunks.empty(); }
std::int32_t FetchAudio(TTSTask*, void*) { return 0; }
std::int32_t FetchAudioPart(TTSTask*, void* buffer, std::int32_t capacity)
{
    g_backEnds.whileFetching();
    if (g_backEnds.chunks.empty())
        return 0;
    std::vector<std::int16_t>& chunk = g_backEnds.chunks.front();
    const auto count = std::min<std::size_t>(chunk.size(), static_cast<std::size_t>(capacity) / sizeof chunk[0]);
    std::copy_n(chunk.begin(), count, static_cast<std::int16_t*>(buffer));
    chunk.erase(chunk.begin(), chunk.begin() + static_cast<std::ptrdiff_t>(count));
    if (chunk.empty())
        g_backEnds.chunks.pop_front();
    return static_cast<std::int32_t>(count * sizeof chunk[0]);
}
