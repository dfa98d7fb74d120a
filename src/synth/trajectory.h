// Turns what a voice knows about each frame into one smooth course: the values
// that make themselves, their slopes and their curvatures most likely together.
#pragma once

#include "config/static_window.h"

#include <cstdint>
#include <span>
#include <vector>

namespace qlv::synth {

// The distributions of one frame: of all values, then of all their slopes, then of
// all their curvatures.
struct FrameModel
{
    const float* m_weighted;      // means times precisions
    const float* m_precisions;
    std::uint32_t m_dropped = 0;  // bit w: window w says nothing here
};

class CTrajectory
{
public:
    // Answers `width` values for each frame, good until the next call. Precisions
    // must not be negative.
    std::span<const float> Solve(std::span<const FrameModel> frames, std::uint32_t width,
                                 const config::StaticWindow& window);

private:
    struct Part  // of the values of each frame
    {
        std::uint32_t width, first, count;
    };
    void SolvePart(std::span<const FrameModel> frames, const Part& part, const config::StaticWindow& window);
    void BuildSystem(std::span<const FrameModel> frames, const Part& part, const config::StaticWindow& window);

    // Kept from call to call, for their memory.
    std::vector<float> m_band, m_values;
};

}
