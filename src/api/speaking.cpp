// Drives a loaded voice: text to sentences, sentences to chunks, chunks to samples, no
// further than the next block needs.
#include "api/engine.h"
#include "frontend/steps.h"
#include "mandarin/analysis/analysis.h"
#include "util/ascii.h"
#include "util/strings.h"
#include "util/unicode.h"

#include <cstring>
#include <new>
#include <string_view>
#include <utility>

namespace qlv::api {
namespace {

// Of a sentence without anything to speak.
bool IsSilentSentence(std::uint32_t result)
{
    return result == mandarin::kNothingToSpeak || result == synth::kSstreamNoLabels || result == frontend::kSentenceEmpty;
}

// With a letter, or with a Korean pause as "#e^".
bool BeginsLikeLabel(std::string_view text)
{
    const bool isPause = text.size() > 2 && text[0] == '#' && text[2] == '^';
    return util::IsAsciiLetter(text[isPause ? 1 : 0]);
}

// A variant speaks with the files and the front end of its language and keeps its own id.
bool IsVariantOf(std::uint32_t variant, std::uint32_t language)
{
    constexpr std::uint32_t kVariant = 0x0F;
    return (variant & kVariant) == kVariant && variant - kVariant == language;
}

// Puts the speaking voice's language in force: another voice may be chosen already.
class CLanguageInForce
{
public:
    CLanguageInForce(_sTypeArbiter& arbiter, _eTypeLanguage language)
        : m_language(arbiter.m_language), m_chosen(std::exchange(arbiter.m_language, language))
    {
    }
    ~CLanguageInForce() { m_language = m_chosen; }
    CLanguageInForce(const CLanguageInForce&) = delete;
    CLanguageInForce& operator=(const CLanguageInForce&) = delete;

private:
    _eTypeLanguage& m_language;
    const _eTypeLanguage m_chosen;
};

}

std::uint32_t CEngine::Initialize()
{
    _sTypeArbiter& arbiter = *m_config.GetArbiter();
    const _eTypeLanguage wanted = arbiter.m_language;
    _Finalize();
    m_state = State::Ready;
    m_generated = 0;

    std::uint32_t result = m_model.Load();  // takes the language from the voice
    if (result == 0)
        result = StartFrontEnd();
    m_states.SetPhraseFall(m_properties.GetProperty_float("phrase-fall"));
    if (IsVariantOf(wanted, arbiter.m_language))
        arbiter.m_language = wanted;
    m_spoken = arbiter.m_language;
    if (result != 0)
    {
        m_model.Unload();
        StopFrontEnd();
    }
    return result;
}

std::uint32_t CEngine::StartFrontEnd()
{
    const _sTypeArbiter& arbiter = *m_config.GetArbiter();
    if (arbiter.m_language != LANGUAGE_zh_CN)
        return m_language.Initialize(arbiter.m_language, *m_config.GetModelFiles(), m_properties);

    LinguisticAnalysis_SetAPIs(&m_mandarin);
    const std::uint32_t result = m_mandarin.m_initialize();
    if (result != frontend::kLanguageUnknown)
        return result;
    CHINESE_SetAPIs(&m_mandarin);
    return m_mandarin.m_initialize();
}

// Goes by what was started: the language may be another voice's by now.
void CEngine::StopFrontEnd()
{
    if (m_mandarin.m_finalize)
        m_mandarin.m_finalize();
    else
        m_language.Finalize();
    Text().CleanText();
    m_mandarin = {};
}

// Mainland Mandarin is read from the text of the global front end.
analyzer::ILanguage& CEngine::Text()
{
    return m_mandarin.m_process ? analyzer::GlobalLanguage() : m_language;
}

void CEngine::_Finalize()
{
    StopSentence();
    m_model.Unload();
    m_properties.SetProperties(0, nullptr, nullptr);
    StopFrontEnd();
    m_state = State::Finalized;
    m_states.InitializeSilenceData();
}

std::uint32_t CEngine::Finalize()
{
    _Finalize();
    return QLV_OK;
}

void CEngine::BeginSentence()
{
    constexpr std::int32_t kFirstVocoder = 5, kLastVocoder = 11;

    const std::int32_t vocoder = m_config.GetCtrlParam()->m_vocoder;
    m_config.GetArbiter()->m_straight_vocoder = vocoder >= kFirstVocoder && vocoder <= kLastVocoder;
    m_labels.Finalize();
}

void CEngine::StopChunk()
{
    m_wave.Finalize();
    m_parameters.Free();
}

void CEngine::StopSentence()
{
    StopChunk();
    m_states.Finalize();
    m_labels.Finalize();
}

std::uint32_t CEngine::EndText(std::uint32_t result)
{
    StopSentence();
    m_states.InitializeSilenceData();
    Text().CleanText();
    m_state = State::Ready;
    return result;
}

void CEngine::ClearText()
{
    Text().CleanText();
}

std::uint32_t CEngine::InputText(const char* text)
{
    m_generated = 0;
    if (m_state == State::Finalized)
        return QLV_NOT_INITIALIZED;
    if (m_state != State::Ready)
    {
        EndText(QLV_OK);
        ResetFrontEnd();
    }
    if (!m_model.bLoaded())
        return QLV_NOT_LOADED;
    m_state = State::NextSentence;
    if (!text || !*text)
        return QLV_EMPTY_TEXT;
    return Text().InputText(text, std::strlen(text));
}

void CEngine::ResetFrontEnd()
{
    if (m_mandarin.m_reset)
        m_mandarin.m_reset();
    else
        m_language.Reset();
}

// Writes the labels of the next sentence.
std::uint32_t CEngine::_Step_LanguageProcessing()
{
    const std::uint8_t breakBefore = Text().GetUtterance().m_break;
    std::uint32_t result = Text().SentenceBreak();
    if (result == frontend::kUtteranceDone)
        return kNoSentenceLeft;
    // Voices may pause longer between paragraphs, by so many ms.
    m_states.SetBreakBefore(breakBefore, Text().GetUtterance().m_begins_paragraph ? m_properties.GetProperty_float("paragraph-pause") : 0);
    if (result == 0)
        result = m_mandarin.m_process ? m_mandarin.m_process() : m_language.Process();
    ResetFrontEnd();
    return result;
}

// Takes a text that consists of labels, and drops what the host wrote between them.
std::uint32_t CEngine::TakeLabels()
{
    constexpr std::string_view kBlanks = " \t\n\r";

    const std::string text = m_language.GetUtterance().GetCurrentText();
    if (text.empty())
        return kNoSentenceLeft;
    m_language.CleanText();
    for (std::string_view rest = text;;)
    {
        while (!rest.empty() && !BeginsLikeLabel(rest))
            rest.remove_prefix(1);
        if (rest.empty())
            return 0;
        const std::string label(rest.substr(0, rest.find_first_of(kBlanks)));
        if (const std::uint32_t result = m_labels.Add(label.c_str()))
            return result;
        rest.remove_prefix(label.size());
    }
}

std::uint32_t CEngine::Synthesize(std::int16_t* samples, const GiveWay& giveWay)
{
    std::uint32_t result = _Synthesize(samples, Input::Text);
    for (; result == kSentenceIsSilent; result = _Synthesize(samples, Input::Text))
        giveWay();
    return result;
}

std::uint32_t CEngine::SynthesizeLabel(std::int16_t* samples)
{
    return _Synthesize(samples, Input::Labels);
}

std::uint32_t CEngine::_Synthesize(std::int16_t* samples, Input input)
try
{
    if (!m_model.bLoaded())
        return QLV_NOT_LOADED;
    const CLanguageInForce language(*m_config.GetArbiter(), m_spoken);
    for (;;)
    {
        std::uint32_t result = 0;
        switch (m_state)
        {
        case State::NextSentence:
            BeginSentence();
            result = input == Input::Text ? _Step_LanguageProcessing() : TakeLabels();
            if (result == 0)
                result = m_states.Initialize();
            if (result == kNoSentenceLeft)
                return EndText(QLV_TEXT_DONE);
            if (result == 0)
                m_state = State::NextChunk;
            else if (input == Input::Text && IsSilentSentence(result))
                return kSentenceIsSilent;
            else
                return EndText(result);
            break;

        case State::NextChunk:
            result = m_states.Step();
            if (result == synth::kSstreamDone)
            {
                StopSentence();
                m_state = State::NextSentence;
                return QLV_SENTENCE_END;
            }
            if (result == 0)
                result = m_parameters.Create();
            if (result == 0)
                result = m_wave.Initialize();
            if (result != 0)
                return EndText(result);
            m_state = State::Frames;
            break;

        case State::Frames:
            result = m_wave.Step(samples);
            if (result == synth::kGstreamDone)
            {
                StopChunk();
                m_state = State::NextChunk;
                return QLV_CHUNK_END;
            }
            if (result == 0)
                m_generated += static_cast<std::uint32_t>(GetFramePeriod());
            return result;

        case State::Ready:
        case State::Finalized:
            return QLV_NO_TEXT;
        }
    }
}
catch (const std::bad_alloc&)
{
    return EndText(QLV_NO_MEMORY);
}

std::uint32_t CEngine::Phoneticize(char** text, const GiveWay& giveWay)
{
    if (!text)
        return QLV_BAD_ARGUMENT;
    std::uint32_t result = _Phoneticize(*text);
    for (; result == kSentenceIsSilent; result = _Phoneticize(*text))
        giveWay();
    return result;
}

std::uint32_t CEngine::_Phoneticize(char*& text)
{
    text = nullptr;
    if (m_state != State::NextSentence)
        return QLV_NO_TEXT;
    const CLanguageInForce language(*m_config.GetArbiter(), m_spoken);
    BeginSentence();
    const std::uint32_t result = _Step_LanguageProcessing();
    if (result == kNoSentenceLeft)
        return EndText(QLV_TEXT_DONE);
    if (result != 0 && !IsSilentSentence(result))
        return EndText(result);
    // Without a transcription, as when only speech is wanted, the text goes on.
    if (const char* const transcription = m_labels.GetPhoneticString(); result == 0 && transcription)
    {
        text = const_cast<char*>(transcription);
        return QLV_OK;
    }
    return kSentenceIsSilent;
}

}
