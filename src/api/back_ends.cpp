#include "api/back_ends.h"

#include "analyzer/language.h"
#include "korean/uc.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <string>
#include <string_view>
#include <utility>

namespace qlv::api {
namespace {

bool IsKoreanVoice(const _sTypeArbiter& arbiter)
{
    const std::string& path = arbiter.m_model_files->m_am;
    const std::string_view name = std::string_view(path).substr(path.find_last_of("/\\") + 1);
    return arbiter.m_language == LANGUAGE_ko_KR && (name == "qlv_ko_KR_x01.am" || name == "qlv_ko_KR_y01.am");
}

// Marked-up text as the Korean engine reads it, with its own tags for pauses. It cuts sentences
// itself, and none reaches over a line.
std::string TextForKorean()
{
    using frontend::CSSMLToken;

    frontend::CSSML& markup = analyzer::GlobalLanguage().GetUtterance().Ssml();
    if (!markup.IsSet())
        return LinguisticAnalysis_GetCurrentText();
    std::string text;
    for (std::size_t i = 0; const CSSMLToken* const token = markup.Token(i); markup.ForgetBefore(++i))
        switch (token->m_kind)
        {
        case CSSMLToken::Kind::Text: case CSSMLToken::Kind::Alias: text += frontend::DecodeEntities(token->m_text); break;
        case CSSMLToken::Kind::Break: text += "<pause=\"" + std::to_string(token->m_break_ms) + "\">"; break;
        case CSSMLToken::Kind::Boundary: text += '\n'; break;
        }
    return text;
}

// With a point whatever the host's locale. A ratio that isn't positive is none.
std::string Ratio(float value)
{
    constexpr float kLargest = 1000;

    char text[16];
    const float ratio = value > 0 ? std::min(value, kLargest) : 1.0f;
    return {text, std::to_chars(std::begin(text), std::end(text), ratio, std::chars_format::fixed, 2).ptr};
}

}

std::uint32_t CBackEnds::Initialize()
{
    Stop();
    const std::uint32_t result = Start();
    if (result != QLV_OK)
        m_running = m_engine.GetConfig().GetArbiter()->m_engine = ENGINE_none;
    return result;
}

std::uint32_t CBackEnds::Start()
{
    _sTypeArbiter& arbiter = *m_engine.GetConfig().GetArbiter();
    if (IsKoreanVoice(arbiter))
    {
        m_running = arbiter.m_engine = ENGINE_korean;
        return _UC_Initialize();
    }
    if (arbiter.m_engine == ENGINE_unit_selection)
    {
        m_engine.ApplyPercentages();  // which it counts in other units than the other engines
        const std::string inventory = arbiter.m_model_files->m_am + "/belib";
        const std::int32_t result = CreateEngine("", inventory.c_str(), "", 1);
        if (result != 0)
            ReleaseEngine();  // its workers may run although it has no voice
        // The inventory says whether it has units to speak with.
        m_running = arbiter.m_engine == ENGINE_unit_selection ? ENGINE_unit_selection : ENGINE_inventory;
        return static_cast<std::uint32_t>(result);
    }
    m_running = arbiter.m_engine = ENGINE_statistical;
    return m_engine.Initialize();
}

void CBackEnds::Stop()
{
    m_text = Text::None;
    switch (m_running)
    {
    case ENGINE_korean:
        _UC_Finalize();
        break;
    case ENGINE_unit_selection:
    case ENGINE_inventory:
        StopTask();
        ReleaseEngine();
        break;
    case ENGINE_statistical:
    case ENGINE_none:
        m_engine.Finalize();
        break;
    }
    m_running = ENGINE_none;
}

std::uint32_t CBackEnds::Finalize()
{
    LinguisticAnalysis_CleanText();
    Stop();
    PROPERTY_Set(0, nullptr, nullptr);
    m_engine.GetConfig().GetArbiter()->m_engine = ENGINE_none;
    return QLV_OK;
}

std::uint32_t CBackEnds::InputText(const char* text)
{
    if (m_running != ENGINE_korean && m_running != ENGINE_unit_selection)
        return m_engine.InputText(text);

    m_generated = 0;
    m_is_cleared = false;
    const bool interrupts = std::exchange(m_text, Text::None) == Text::Begun;
    if (m_running == ENGINE_korean)
    {
        // Only a text that follows another one at once keeps a distance to it.
        if (m_pause.WasLong(*m_engine.GetConfig().GetArbiter()) || interrupts)
            DUDUD_KOREAN_InitializeSilenceData();
        _UC_Stop();
    }
    else
        StopTask();
    if (!text || !*text)
        return QLV_EMPTY_TEXT;
    const std::uint32_t result = LinguisticAnalysis_InputText(text, static_cast<std::int32_t>(std::strlen(text)));
    m_text = result == QLV_OK ? Text::Waits : Text::None;
    return result;
}

void CBackEnds::ClearText()
{
    LinguisticAnalysis_CleanText();
    m_engine.ClearText();
    m_is_cleared = true;
    if (m_text == Text::Waits)
        m_text = Text::None;
}

std::uint32_t CBackEnds::Synthesize(std::int16_t* samples, std::unique_lock<CTurns>& turn)
{
    if (m_running != ENGINE_korean && m_running != ENGINE_unit_selection)
        return m_engine.Synthesize(samples, [&] { GiveWay(turn); });
    if (m_text == Text::None)
        return QLV_NO_TEXT;
    if (!samples)
        return QLV_NO_BLOCK;
    const auto goesOn = [&] {
        GiveWay(turn);
        return !m_is_cleared;
    };
    const Text text = std::exchange(m_text, Text::None);  // which it stays after an error
    const std::uint32_t result = m_running != ENGINE_korean ? SynthesizeUnits(samples, turn)
                                 : text == Text::Waits ? korean::Synthesize(samples, TextForKorean().c_str(), goesOn)
                                                       : korean::Synthesize(samples, "", goesOn);
    m_text = result == QLV_OK ? Text::Begun : Text::None;
    if (result == QLV_OK)
        m_generated += QLV_BLOCK_SAMPLES;
    if (result == QLV_TEXT_DONE)
        m_pause.TextEnded();
    return result;
}

void CBackEnds::StopTask()
{
    m_read = m_count = 0;
    if (m_task)
        ::StopTask(m_task.get());
    m_task.reset();
}

std::uint32_t CBackEnds::StartTask()
{
    constexpr float kLowest = 0.01f;  // a pitch of 0 is a wish, too, and no ratio

    const _sTypeArbiter& arbiter = *m_engine.GetConfig().GetArbiter();
    const std::string accept = "audio/raw;coding=pcm;bitrate=24000;samplerate=" + std::to_string(m_engine.GetSamplingRate()) +
                               ";speedrate=" + Ratio(arbiter.m_speed) + ";f0rate=" + Ratio(std::max(arbiter.m_pitch, kLowest));
    m_task.reset(CreateTask());
    if (!m_task)
        return QLV_NO_MEMORY;
    std::int32_t result = SetTaskOption(m_task.get(), "Content-Type", "text/plain;charset=utf-8");
    if (result == 0)
        result = SetTaskOption(m_task.get(), "Accept", accept.c_str());
    if (result == 0)
        result = SetTaskText(m_task.get(), LinguisticAnalysis_GetCurrentText());
    if (result == 0)
        result = ::StartTask(m_task.get());
    if (result != 0)
        m_task.reset();
    return static_cast<std::uint32_t>(result);
}

std::uint32_t CBackEnds::SynthesizeUnits(std::int16_t* samples, std::unique_lock<CTurns>& turn)
{
    if (!m_task)
        if (const std::uint32_t result = StartTask())
            return result;
    if (m_read == m_count)
    {
        turn.unlock();
        const std::int32_t bytes = FetchAudioPart(m_task.get(), m_audio.data(), sizeof m_audio);
        turn.lock();
        m_read = 0;
        m_count = static_cast<std::size_t>(std::max(bytes, 0)) / sizeof m_audio[0];
        if (bytes < 0)
        {
            m_task.reset();
            return static_cast<std::uint32_t>(bytes);
        }
        if (m_count == 0 && IsTaskFinished(m_task.get()))
        {
            m_task.reset();
            return QLV_TEXT_DONE;
        }
    }
    const std::size_t count = std::min<std::size_t>(m_count - m_read, QLV_BLOCK_SAMPLES);
    std::fill(std::copy_n(m_audio.data() + m_read, count, samples), samples + QLV_BLOCK_SAMPLES, std::int16_t{0});
    m_read += count;
    return QLV_OK;
}

}
