#include "synth/streams.h"

#include <algorithm>
#include <cmath>
#include <new>
#include <numeric>

namespace qlv::synth {
namespace {

// Beyond these a damaged voice's numbers would overflow on their way to samples.
constexpr float kMostMean = 1e4f, kMostPrecision = 1e15f;

}

CPstream::CPstream(config::CConfig* config, CModel* model, CSstream* states)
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
        m_stateOfFrame.clear();
        for (std::uint32_t i = 0; i < m_states->Durations().size(); ++i)
            m_stateOfFrame.insert(m_stateOfFrame.end(), static_cast<std::size_t>(m_states->Durations()[i]), i);
        std::vector<std::uint32_t> all(m_frames.m_count), voiced;
        std::iota(all.begin(), all.end(), 0u);

        m_frames.m_voiced.assign(m_frames.m_count, 0);
        MarkVoicedFrames();
        if (m_config->GetArbiter()->m_follow_pitch)
            std::ranges::copy_if(all, std::back_inserter(voiced), [&](std::uint32_t t) { return m_frames.m_voiced[t]; });

        Generate(0, all, m_frames.m_spectrum);
        Generate(1, voiced, m_frames.m_logF0);
        Generate(2, all, m_frames.m_bands);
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

// Fills the rows of the frames that take part, given in order; the others stay 0.
void CPstream::Generate(std::uint32_t stream, std::span<const std::uint32_t> frames, FrameMatrix& matrix)
{
    const std::uint32_t length = m_model->MODEL_VectorLength(stream);
    matrix.m_width = length / config::kWindows;
    matrix.m_values.assign(std::size_t{m_frames.m_count} * matrix.m_width, 0.0f);
    if (frames.empty())
        return;

    ReadStates(stream);
    m_frameModels.clear();
    for (const std::uint32_t frame : frames)
    {
        const float* const weighted = &m_statistics[std::size_t{m_stateOfFrame[frame]} * 2 * length];
        m_frameModels.push_back({weighted, weighted + length});
    }
    if (stream == 1)
        DropWindowsAtGaps(frames);
    const std::span<const float> values = m_trajectory.Solve(m_frameModels, matrix.m_width, m_model->MODEL_Window(stream));
    for (std::size_t t = 0; t < frames.size(); ++t)
        std::copy_n(&values[t * matrix.m_width], matrix.m_width, matrix.Row(frames[t]));
    _gv_parmgen(stream, frames, matrix);
}

// Each state's means, weighted by their precisions, and the precisions.
void CPstream::ReadStates(std::uint32_t stream)
{
    const std::uint32_t length = m_model->MODEL_VectorLength(stream);
    const std::span<const StateRecord> states = m_states->States(stream);
    const std::vector<std::byte> tables = m_model->Parameters(stream).ReadTables();
    m_statistics.resize(states.size() * 2 * length);
    for (std::size_t i = 0; i < states.size(); ++i)
    {
        if (m_states->Durations()[i] == 0)
            continue;
        const std::span<float> means(&m_statistics[i * 2 * length], length), precisions(means.data() + length, length);
        m_model->Parameters(stream).Read(states[i].m_pdf, means, precisions, tables);
        means[0] = states[i].m_mean0;
        for (std::uint32_t k = 0; k < length; ++k)
        {
            // Written so that what is no number becomes 0.
            precisions[k] = precisions[k] > 0 ? std::min(precisions[k], kMostPrecision) : 0;
            means[k] = std::abs(means[k]) < kMostMean ? means[k] * precisions[k] : 0;
        }
    }
}

// Nothing is known of how the pitch moves in a state from which a window reaches
// into an unvoiced frame or out of the chunk.
void CPstream::DropWindowsAtGaps(std::span<const std::uint32_t> frames)
{
    const config::StaticWindow& window = m_model->MODEL_Window(1);
    const auto voiced = [&](std::int64_t frame) { return frame >= 0 && frame < m_frames.m_count && m_frames.m_voiced[frame]; };
    std::vector<std::uint32_t> dropped(m_states->Durations().size());
    for (const std::uint32_t frame : frames)
        for (std::uint32_t w = 1; w < config::kWindows; ++w)
            for (std::int32_t k = window.m_left[w]; k <= window.m_right[w]; ++k)
                if (!voiced(std::int64_t{frame} + k))
                    dropped[m_stateOfFrame[frame]] |= 1u << w;
    for (std::size_t t = 0; t < frames.size(); ++t)
        m_frameModels[t].m_dropped = dropped[m_stateOfFrame[frames[t]]];
}

// Smoothing flattens speech. Moves each trajectory towards the variance that the
// speaker's sentences have.
void CPstream::_gv_parmgen(std::uint32_t stream, std::span<const std::uint32_t> frames, FrameMatrix& matrix)
{
    constexpr float kHighestLogF0 = 5.55f;
    constexpr double kStill = 1e-10;  // of the mean's square: below it, all movement is rounding

    const float weight = m_config->GetCtrlParam()->m_gv_weights[stream];
    const std::uint32_t width = matrix.m_width;
    if (weight == 0 || m_model->Variances(stream).VectorLength() != width)
        return;
    const auto count = static_cast<double>(frames.size());
    for (std::uint32_t d = 0; d < width; ++d)
    {
        double sum = 0, squares = 0;
        for (const std::uint32_t t : frames)
            sum += matrix.Row(t)[d];
        const double mean = sum / count;
        for (const std::uint32_t t : frames)
            squares += (matrix.Row(t)[d] - mean) * (matrix.Row(t)[d] - mean);
        const double variance = squares / count;
        const float wanted = m_model->MODEL_GetGvMean(stream, d);
        if (variance <= kStill * mean * mean || !(wanted > 0 && wanted < kMostMean))
            continue;
        const auto centre = static_cast<float>(mean), ratio = static_cast<float>(std::sqrt(wanted / variance));
        for (const std::uint32_t t : frames)
        {
            float& value = matrix.Row(t)[d];
            float moved = centre + ratio * (value - centre);
            if (width == 1)
                moved = std::min(moved, kHighestLogF0);
            value += weight * (moved - value);
        }
    }
}

}
