#include "synth/streams.h"

#include "config/language_facts.h"
#include "util/bisect.h"
#include "util/byte_reader.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <new>

namespace qlv::synth {

using frontend::LabelClass;

namespace {

// Two labels of a Korean voice whose durations have a rule of their own.
bool IsLongLabel(std::string_view label)
{
    return label.starts_with("n-jx+kq:") || label.starts_with("jx-kq:+#");
}

constexpr std::size_t kPatchKey = 64;

// In frames. A damaged voice must not ask for hours of speech.
constexpr float kLongestState = 1000;

}

CSstream::CSstream(config::CConfig* config, CModel* model, frontend::CLabel* labels)
    : m_config(config), m_arbiter(config->GetArbiter()), m_model(model), m_labels(labels), m_lookup(*model)
{
}

std::uint32_t CSstream::Initialize()
{
    if (m_prepared)
        return kSstreamInUse;
    if (!m_labels->HasMore())
        return kSstreamNoLabels;
    try
    {
        const std::size_t states = std::size_t{m_labels->Count()} * kStates;
        m_durations.reserve(states);
        for (std::vector<StateRecord>& stream : m_states)
            stream.reserve(states);
    }
    catch (const std::bad_alloc&)
    {
        return kSstreamNoMemory;
    }
    m_prepared = true;
    return 0;
}

void CSstream::Finalize()
{
    m_prepared = false;
    m_frames = 0;
    SetBreakBefore(frontend::BREAK_major, 0);
    m_durations = {};
    m_states = {};
}

std::uint32_t CSstream::Step()
{
    if (const std::uint32_t result = m_labels->Step())
        return result == frontend::kLabelsDone ? kSstreamDone : result;
    m_frames = 0;
    m_durations.clear();
    for (std::vector<StateRecord>& stream : m_states)
        stream.clear();

    const bool beginsSentence = m_labels->Class() == LabelClass::First;
    float carry = 0;
    AddLabel(m_labels->Text(), carry);
    while (!m_labels->PauseFollows())
    {
        const std::uint32_t result = m_labels->Step();
        if (result == frontend::kLabelsDone)
            break;
        if (result != 0)
            return result;
        AddLabel(m_labels->Text(), carry);
    }

    if (m_phrase_fall > 0)
        Sink(beginsSentence);
    if (m_arbiter->m_follow_pitch && config::FactsOf(m_arbiter->m_language).has_smooth_pitch)
        _ModifyLf0();

    // The chunk fades in and out of silence.
    std::vector<StateRecord>& spectrum = m_states[0];
    for (std::uint32_t i = 0; i < kStates; ++i)
        spectrum[i].m_mean0 = spectrum[spectrum.size() - 1 - i].m_mean0 = 0;
    return 0;
}

// Appends the five states of a label. `carry` holds what rounding to whole frames
// left over, so that long stretches keep their length.
void CSstream::AddLabel(std::string_view label, float& carry)
{
    const std::byte* const patch = FindPatch(label);
    const auto patched = [&](const CPdfs& pdfs, std::uint32_t field, std::uint32_t tree, std::uint32_t otherwise) {
        if (!patch)
            return otherwise;
        const auto number = util::Load<std::uint32_t>(patch + field * 4);
        return number >= 1 && number <= pdfs.CountOfTree(tree) ? pdfs.Record(tree, number) : otherwise;
    };
    m_lookup.SetLabel(label);

    const bool isLong = IsLongLabel(label);  // wherever it stands
    const LabelClass labelClass = isLong ? LabelClass::Middle : m_labels->Class();
    const CPdfs& durationPdfs = m_model->Durations();
    const std::uint32_t durationPdf = patched(durationPdfs, 0, 0, m_lookup.DurationPdf());
    std::array<std::int32_t, kStates> frames;
    float length = 0;
    for (std::uint32_t i = 0; i < kStates; ++i)
    {
        const float wanted = _Duration(labelClass, isLong, durationPdfs.Mean(durationPdf, i), kFirstState + i);
        const float duration = wanted > 0 ? std::min(wanted, kLongestState) : 0;  // 0 for what is no number, too
        frames[i] = std::max(static_cast<std::int32_t>(carry + duration + 0.5f), 1);
        carry += duration - static_cast<float>(frames[i]);
        length += duration;
    }
    // An edge of the sentence without a length of its own still takes a frame for
    // each state; the phone beside it must not pay for them.
    if (length == 0)
        carry = 0;

    const bool dictionary = m_arbiter->m_language == LANGUAGE_en_US_dict;
    for (std::int32_t& count : frames)
    {
        if (m_labels->PauseFollows() || m_labels->PauseContinues())
            count /= 2;  // the other half belongs to the neighbouring chunk
        else if (m_labels->DigitG() != 0)
            count = count * 3 / 2;
        else if (m_labels->DigitB() == 1 && dictionary)
            count = count * 4 / 3;
        m_frames += static_cast<std::uint32_t>(count);
        m_durations.push_back(count);
    }

    const _etypeVOICE voicing = _GetVocalSound(label, m_arbiter->m_language);
    for (std::uint32_t s = 0; s < kStreams; ++s)
        for (std::uint32_t i = 0; i < kStates; ++i)
        {
            const CPdfs& pdfs = m_model->Parameters(s);
            const std::uint32_t pdf =
                patched(pdfs, 1 + s * kStates + i, i, m_lookup.ParameterPdf(s, kFirstState + i));
            float mean0 = pdfs.Mean(pdf, 0);
            if (dictionary && s < 2 && m_labels->DigitB() == 0)
                mean0 *= s == 0 ? 0.85f : 0.97f;
            else if (dictionary && s < 2 && m_labels->DigitB() == 2)
                mean0 *= s == 0 ? 0.925f : 0.985f;
            m_states[s].push_back({pdf, mean0, voicing});
        }
}

// The voice's own choice of pdfs for a label, if its configuration has one: 16
// numbers, then the label.
const std::byte* CSstream::FindPatch(std::string_view label) const
{
    const _TypeCtrlParam& control = *m_arbiter->m_ctrl_param;
    const std::byte* const patches = m_arbiter->m_patches;
    if (!patches || control.m_patch_bytes <= kPatchKey)
        return nullptr;
    const auto keyOf = [&](std::uint32_t i) {
        const auto* const key = reinterpret_cast<const char*>(patches + std::size_t{i} * control.m_patch_bytes + kPatchKey);
        return std::string_view(key, strnlen(key, control.m_patch_bytes - kPatchKey));
    };
    const auto found = util::Bisect(control.m_patch_count, [&](std::uint32_t i) { return label.compare(keyOf(i)); });
    return found ? patches + std::size_t{*found} * control.m_patch_bytes : nullptr;
}

// In frames.
float CSstream::SilenceBetweenSentences() const
{
    constexpr float kCommaMs = 150;

    const _TypeCtrlParam& control = *m_arbiter->m_ctrl_param;
    const auto framesOf = [&](float ms) { return ms / 1000 * static_cast<float>(control.m_sampling_rate) / static_cast<float>(control.m_frame_period); };
    const float longest = control.m_leading_silence + control.m_trailing_silence + framesOf(m_more_ms);
    return m_break == frontend::BREAK_major ? longest : m_break == frontend::BREAK_minor ? std::min(longest, framesOf(kCommaMs)) : 0;
}

// The frames that a state should last at the speed in force.
float CSstream::_Duration(LabelClass labelClass, bool isLong, float mean, std::uint32_t state)
{
    constexpr std::uint32_t kMiddleState = 4;

    const _TypeCtrlParam& control = *m_arbiter->m_ctrl_param;
    // A host may ask for any speed; beyond these nothing is understood.
    constexpr float kFastest = 0.1f, kSlowest = 10;
    const float factor = std::max(kFastest, std::min(kSlowest, m_arbiter->m_speed));
    float leading = control.m_leading_silence;
    if (m_arbiter->m_leading_silence)
    {
        if (labelClass == LabelClass::Last)
        {
            m_silence_due = true;
            return 0;
        }
        if (labelClass == LabelClass::First)
        {
            if (!m_silence_due)
                return 0;
            leading = SilenceBetweenSentences();
        }
    }
    const auto pause = [&](float longestShort, float longestLong) {
        return std::min(mean, labelClass == LabelClass::ShortPause ? longestShort : longestLong);
    };
    float value = mean;
    if (labelClass == LabelClass::Last)
        value = state == kMiddleState ? control.m_trailing_silence : 3;
    else if (labelClass == LabelClass::First)
        value = state == kMiddleState ? leading : 2;
    else if (labelClass == LabelClass::ShortPause || labelClass == LabelClass::LongPause)
        value = factor == 1 ? pause(3, 7) : factor < 1 ? pause(7, 7) : pause(15, 20);
    else if (factor == 1)
        value = isLong ? 1.1f * mean : 0.9f * mean;
    else if (factor < 1 && isLong)
        value = 1.1f * mean;

    if (factor == 1)
        return value;
    return (factor < 1 ? factor : 1 + 0.5f * (factor - 1)) * value;
}

// Readers sink over some nine syllables and then stay; behind a pause they begin again, but lower. Short phrases
// sink as much less, and all end where the voice lets them.
void CSstream::Sink(bool beginsSentence)
{
    constexpr float kSemitone = 0.05776f, kBehindPause = 0.6f, kMostFall = 12;  // more only a damaged voice asks for
    constexpr std::size_t kLongest = 20 * kStates;  // phones

    std::vector<StateRecord>& pitch = m_states[1];
    const std::size_t count = std::min(pitch.size(), kLongest);
    const float step = std::min(m_phrase_fall, kMostFall) * kSemitone * (beginsSentence ? 1 : kBehindPause) / kLongest;
    for (std::size_t i = 0; i < count; ++i)
        pitch[i].m_mean0 += step * static_cast<float>(count - i);
}

// Takes single jumps out of the pitch: a state far above or below both its
// neighbours moves between them.
void CSstream::_ModifyLf0()
{
    constexpr float kJump = 0.17f, kNear = 0.2f;

    const CPdfs& pdfs = m_model->Parameters(1);
    std::vector<float*> voiced;
    for (StateRecord& state : m_states[1])
    {
        const float weight = pdfs.HasVoicedWeight() ? pdfs.VoicedWeight(state.m_pdf) : -1;
        if (weight >= 0 && weight <= 1 &&
            (state.m_voicing == VOICE_voiced || (state.m_voicing == VOICE_by_model && weight > 0.5f)))
            voiced.push_back(&state.m_mean0);
    }
    const auto levelOut = [&](std::size_t middle) {
        const float a = *voiced[middle - 1], c = *voiced[middle + 1];
        float& b = *voiced[middle];
        if (std::abs(c - a) < kNear && (b < std::min(a, c) || b > std::max(a, c)))
            b = (a + c) / 2;
    };
    for (std::size_t i = 1; i + 1 < voiced.size(); ++i)
    {
        const float a = *voiced[i - 1], c = *voiced[i + 1];
        float& b = *voiced[i];
        if (std::abs(b - a) > kJump && std::abs(c - b) > kJump)
            b = (a + c) / 2;
        if (i > 1)
            levelOut(i - 1);
    }
    if (voiced.size() >= 3)
        levelOut(voiced.size() - 2);
}

}
