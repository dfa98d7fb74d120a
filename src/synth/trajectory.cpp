#include "synth/trajectory.h"

#include <algorithm>

namespace qlv::synth {
namespace {

void AddScaled(float* to, float factor, const float* from, std::uint32_t width)
{
    for (std::uint32_t d = 0; d < width; ++d)
        to[d] += factor * from[d];
}

}

std::span<const float> CTrajectory::Solve(std::span<const FrameModel> frames, std::uint32_t width,
                                          const config::StaticWindow& window)
{
    // So many values at once that processors are busy, yet what is noted of them stays near.
    constexpr std::uint32_t kTogether = 16;

    m_values.assign(frames.size() * width, 0.0f);
    for (std::uint32_t first = 0; first < width; first += kTogether)
        SolvePart(frames, {width, first, std::min(kTogether, width - first)}, window);
    return m_values;
}

// With the windows as a matrix W, the precisions P and the means m, the best course x
// solves (W' P W) x = W' P m. Windows are short, so the matrix is a narrow band,
// factorised as L D L'. The values of a frame don't depend on each other and lie
// side by side: every step is a loop over them.
void CTrajectory::SolvePart(std::span<const FrameModel> frames, const Part& part, const config::StaticWindow& window)
{
    constexpr float kLeastDiagonal = 1e-20f;  // where nothing is known, the value is 0

    BuildSystem(frames, part, window);
    const std::uint32_t width = part.count;
    const std::size_t count = frames.size(), bandWidth = 2 * window.m_half_width + 1, rowSize = bandWidth * width;
    for (std::size_t t = 0; t < count; ++t)
    {
        float* const row = &m_band[t * rowSize];
        float* const value = &m_values[t * part.width + part.first];
        for (std::size_t i = 1; i < bandWidth && i <= t; ++i)
        {
            const float* const before = row - i * rowSize;
            const float* const factor = before + i * width;
            for (std::size_t j = 0; i + j < bandWidth; ++j)
                for (std::uint32_t d = 0; d < width; ++d)
                    row[j * width + d] -= factor[d] * before[(i + j) * width + d] * before[d];
            const float* const valueBefore = value - i * part.width;
            for (std::uint32_t d = 0; d < width; ++d)
                value[d] -= factor[d] * valueBefore[d];
        }
        for (std::uint32_t d = 0; d < width; ++d)
            row[d] = std::max(row[d], kLeastDiagonal);
        for (std::size_t j = 1; j < bandWidth; ++j)
            for (std::uint32_t d = 0; d < width; ++d)
                row[j * width + d] /= row[d];
    }
    for (std::size_t t = count; t-- > 0;)
    {
        const float* const row = &m_band[t * rowSize];
        float* const value = &m_values[t * part.width + part.first];
        for (std::uint32_t d = 0; d < width; ++d)
            value[d] /= row[d];
        for (std::size_t i = 1; i < bandWidth && t + i < count; ++i)
            for (std::uint32_t d = 0; d < width; ++d)
                value[d] -= row[i * width + d] * value[i * part.width + d];
    }
}

// Fills the upper half of the band, row by row, and the right-hand side.
void CTrajectory::BuildSystem(std::span<const FrameModel> frames, const Part& part, const config::StaticWindow& window)
{
    const auto count = static_cast<std::ptrdiff_t>(frames.size());
    const std::uint32_t width = part.count;
    const std::size_t rowSize = (2 * window.m_half_width + 1) * width;
    m_band.assign(frames.size() * rowSize, 0.0f);
    for (std::ptrdiff_t t = 0; t < count; ++t)
        for (std::uint32_t w = 0; w < config::kWindows; ++w)
        {
            const FrameModel& frame = frames[t];
            if (frame.m_dropped >> w & 1)
                continue;
            const float* const coefficients = &window.m_coefficients[w][config::StaticWindow::kCentre];
            const std::ptrdiff_t first = std::max<std::ptrdiff_t>(window.m_left[w], -t);
            const std::ptrdiff_t last = std::min<std::ptrdiff_t>(window.m_right[w], count - 1 - t);
            for (std::ptrdiff_t a = first; a <= last; ++a)
            {
                if (coefficients[a] == 0)
                    continue;
                const std::size_t own = w * part.width + part.first;
                AddScaled(&m_values[(t + a) * part.width + part.first], coefficients[a], frame.m_weighted + own, width);
                float* const row = &m_band[(t + a) * rowSize];
                for (std::ptrdiff_t b = a; b <= last; ++b)
                    if (coefficients[b] != 0)
                        AddScaled(row + (b - a) * width, coefficients[a] * coefficients[b],
                                  frame.m_precisions + own, width);
            }
        }
}

}
