#include "synth/streams.h"

#include <algorithm>
#include <cmath>
#include <new>
#include <numeric>

namespace qlv::synth {
namespace {

constexpr std::uint32_t kWindows = 3;    // value, slope, curvature
constexpr std::uint32_t kBandWidth = 3;  // how far the windows couple frames, this one included

// How much frame t + k counts for the slope and the curvature at t.
constexpr float kSlope[] = {-0.5f, 0, 0.5f};
constexpr float kCurvature[] = {1, -2, 1};

}

CPstream::CPstream(api::CConfig* config, CModel* model, CSstream* states)
    : m_config(config), m_model(model), m_states(states)
{
}

const FrameMatrix& CPstream::Matrix(std::uint32_t stream) const
{
    return stream == 0 ? m_frames.m_spectrum : stream == 1 ? m_frames.m_logF0 : m_frames.m_bands;
}

void CPstream::Free()
{
    m_frames = {};
}

std::uint32_t CPstream::Create()
{
    try
    {
        m_frames.m_count = m_states->FrameCount();
        std::vector<std::uint32_t> stateOfFrame;
        stateOfFrame.reserve(m_frames.m_count);
        for (std::uint32_t i = 0; i < m_states->Durations().size(); ++i)
            stateOfFrame.insert(stateOfFrame.end(), static_cast<std::size_t>(m_states->Durations()[i]), i);
        std::vector<std::uint32_t> all(m_frames.m_count), voiced;
        std::iota(all.begin(), all.end(), 0u);

        m_frames.m_voiced.assign(m_frames.m_count, 0);
        MarkVoicedFrames();
        if (m_config->GetArbiter()->m_follow_pitch)
            std::ranges::copy_if(all, std::back_inserter(voiced), [&](std::uint32_t t) { return m_frames.m_voiced[t]; });

        Generate(0, stateOfFrame, all, m_frames.m_spectrum);
        Generate(1, stateOfFrame, voiced, m_frames.m_logF0);
        Generate(2, stateOfFrame, all, m_frames.m_bands);
    }
    catch (const std::bad_alloc&)
    {
        Free();
        return kPstreamNoMemory;
    }
    return 0;
}

void CPstream::MarkVoicedFrames()
{
    const CPdfs& pdfs = m_model->Parameters(1);
    const float threshold = m_config->GetCtrlParam()->m_voicing_threshold;
    std::size_t frame = 0;
    for (std::size_t i = 0; i < m_states->Durations().size(); ++i)
    {
        const StateRecord& state = m_states->States(1)[i];
        float weight = pdfs.VoicedWeight(state.m_pdf);
        if (!(weight >= 0 && weight <= 1))
            weight = -1;
        if (state.m_voicing == VOICE_voiced && weight <= 0.5f)
            weight = 0.9f;
        const bool voiced = state.m_voicing == VOICE_unvoiced && weight > 0.5f ? threshold < 0.3f : weight > threshold;
        const auto count = static_cast<std::size_t>(m_states->Durations()[i]);
        std::fill_n(m_frames.m_voiced.begin() + static_cast<std::ptrdiff_t>(frame), count, voiced);
        frame += count;
    }
}

// Solves for the trajectory x that maximises the likelihood of its values, slopes
// and curvatures: (W' P W) x = W' P m, with the precisions P and means m of the
// states, by an LDL' factorisation of the band matrix. All values of a frame are
// independent and lie side by side, so every step is a loop over them.
//
// `frames` are those that take part, in order.
void CPstream::Generate(std::uint32_t stream, std::span<const std::uint32_t> stateOfFrame,
                        std::span<const std::uint32_t> frames, FrameMatrix& matrix)
{
    const CPdfs& pdfs = m_model->Parameters(stream);
    const std::uint32_t length = pdfs.VectorLength(), width = length / kWindows;
    const std::size_t count = frames.size();
    matrix.m_width = width;
    matrix.m_values.assign(std::size_t{m_frames.m_count} * width, 0.0f);
    if (count == 0)
        return;

    // Precision and precision x mean of each state, read once.
    const std::span<const StateRecord> states = m_states->States(stream);
    m_statistics.resize(states.size() * 2 * length);
    for (std::size_t i = 0; i < states.size(); ++i)
    {
        if (m_states->Durations()[i] == 0)
            continue;
        const std::span<float> means(&m_statistics[i * 2 * length], length), precisions(means.data() + length, length);
        pdfs.Read(states[i].m_pdf, means, precisions);
        means[0] = states[i].m_mean0;
        for (std::uint32_t k = 0; k < length; ++k)
            means[k] *= precisions[k];
    }

    // Nothing is known of how the pitch moves in a state that touches silence or an
    // unvoiced frame.
    std::vector<std::uint8_t> isolated(states.size(), 0);
    if (stream == 1)
        for (std::size_t t = 0; t < count; ++t)
            if (t == 0 || t + 1 == count || frames[t - 1] + 1 != frames[t] || frames[t] + 1 != frames[t + 1])
                isolated[stateOfFrame[frames[t]]] = 1;

    m_band.assign(count * kBandWidth * width, 0.0f);
    m_target.assign(count * width, 0.0f);
    for (std::size_t t = 0; t < count; ++t)
    {
        const std::uint32_t state = stateOfFrame[frames[t]];
        const float* const weighted = &m_statistics[std::size_t{state} * 2 * length];
        const float* const precision = weighted + length;
        float* const diagonal = &m_band[t * kBandWidth * width];
        float* const target = &m_target[t * width];
        for (std::uint32_t d = 0; d < width; ++d)
        {
            diagonal[d] += precision[d];
            target[d] += weighted[d];
        }
        if (isolated[state])
            continue;
        const std::size_t first = t > 0 ? 0 : 1, last = t + 1 < count ? 2 : 1;
        for (std::uint32_t w = 1; w < kWindows; ++w)
        {
            const float* const window = w == 1 ? kSlope : kCurvature;
            for (std::size_t a = first; a <= last; ++a)
            {
                if (window[a] == 0)
                    continue;
                const std::size_t row = t + a - 1;
                float* const rowTarget = &m_target[row * width];
                for (std::uint32_t d = 0; d < width; ++d)
                    rowTarget[d] += window[a] * weighted[w * width + d];
                for (std::size_t b = a; b <= last; ++b)
                {
                    const float product = window[a] * window[b];
                    float* const band = &m_band[(row * kBandWidth + (b - a)) * width];
                    for (std::uint32_t d = 0; d < width; ++d)
                        band[d] += product * precision[w * width + d];
                }
            }
        }
    }

    // Factorise and substitute forwards in one pass.
    constexpr float kLeastDiagonal = 1e-20f;
    for (std::size_t t = 0; t < count; ++t)
    {
        float* const row0 = &m_band[t * kBandWidth * width];
        float* const row1 = row0 + width;
        float* const row2 = row1 + width;
        float* const target = &m_target[t * width];
        if (t >= 2)
        {
            const float* const before = row0 - 2 * kBandWidth * width;
            for (std::uint32_t d = 0; d < width; ++d)
            {
                const float factor = before[2 * width + d];
                row0[d] -= factor * factor * before[d];
                target[d] -= factor * m_target[(t - 2) * width + d];
            }
        }
        if (t >= 1)
        {
            const float* const before = row0 - kBandWidth * width;
            for (std::uint32_t d = 0; d < width; ++d)
            {
                const float factor = before[width + d];
                row0[d] -= factor * factor * before[d];
                row1[d] -= factor * before[2 * width + d] * before[d];
                target[d] -= factor * m_target[(t - 1) * width + d];
            }
        }
        for (std::uint32_t d = 0; d < width; ++d)
        {
            row0[d] = std::max(row0[d], kLeastDiagonal);
            row1[d] /= row0[d];
            row2[d] /= row0[d];
        }
    }
    for (std::size_t t = count; t-- > 0;)
    {
        const float* const row = &m_band[t * kBandWidth * width];
        float* const x = &m_target[t * width];
        for (std::uint32_t d = 0; d < width; ++d)
            x[d] /= row[d];
        for (std::uint32_t i = 1; i < kBandWidth && t + i < count; ++i)
            for (std::uint32_t d = 0; d < width; ++d)
                x[d] -= row[i * width + d] * x[i * width + d];
        std::copy_n(x, width, matrix.Row(frames[t]));
    }
    _gv_parmgen(stream, frames, matrix);
}

// Smoothing flattens speech. Moves each trajectory towards the variance that the
// speaker's sentences have.
void CPstream::_gv_parmgen(std::uint32_t stream, std::span<const std::uint32_t> frames, FrameMatrix& matrix)
{
    constexpr float kHighestLogF0 = 5.55f;

    const float weight = m_config->GetCtrlParam()->m_gv_weights[stream];
    const std::uint32_t width = matrix.m_width;
    if (weight == 0 || m_model->Variances(stream).VectorLength() != width)
        return;
    const float count = static_cast<float>(frames.size());
    for (std::uint32_t d = 0; d < width; ++d)
    {
        float mean = 0, variance = 0;
        for (const std::uint32_t t : frames)
            mean += matrix.Row(t)[d];
        mean /= count;
        for (const std::uint32_t t : frames)
            variance += (matrix.Row(t)[d] - mean) * (matrix.Row(t)[d] - mean);
        variance /= count;
        const float ratio = std::sqrt(m_model->MODEL_GetGvMean(stream, d) / variance);
        if (!std::isfinite(ratio))
            continue;  // a value that doesn't move has no variance to scale
        for (const std::uint32_t t : frames)
        {
            float& value = matrix.Row(t)[d];
            float moved = mean + ratio * (value - mean);
            if (width == 1)
                moved = std::min(moved, kHighestLogF0);
            value += weight * (moved - value);
        }
    }
}

}
