/*
 * Checks CTrajectory in two ways: against known numbers for a few frames of one value, and against
 * the condition that defines the best course, for two sets of windows. The second test needs no
 * expected values, since it works out from the answer how strongly each value is still pulled up
 * or down.
 */
#include "synth/trajectory.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>

using namespace qlv;
using namespace qlv::synth;
using testing::ElementsAre;
using testing::FloatNear;

TEST(Trajectory, FollowsValuesSmoothly)
{
    // One value a frame: its mean and those of slope and curvature, all precisions 1.
    const float still[] = {0, 0, 0}, peak[] = {1, 0, 0}, ones[] = {1, 1, 1};
    // A single peak in the second of four frames; means and weighted means are the same while all
    // precisions are 1.
    std::vector<FrameModel> frames = {{still, ones}, {peak, ones}, {still, ones}, {still, ones}};
    CTrajectory trajectory;
    const auto near = [](float value) { return FloatNear(value, 1e-5f); };
    // The slopes and curvatures want to be 0, so the peak is flattened to 0.34 and spread to its
    // neighbours.
    EXPECT_THAT(trajectory.Solve(frames, 1, {}), ElementsAre(near(0.19181f), near(0.33961f), near(0.21287f), near(0.09548f)));

    for (FrameModel& frame : frames)
        frame.m_dropped = 0b110;
    // Without slopes and curvatures nothing links the frames, and each value is exactly its own
    // mean.
    EXPECT_THAT(trajectory.Solve(frames, 1, {}), ElementsAre(0, 1, 0, 0));

    const float nothing[] = {0, 0, 0};
    // With all precisions 0 the diagonal is 0 too; its lower bound in SolvePart turns 0 / 0 into
    // 0.
    EXPECT_THAT(trajectory.Solve(std::vector<FrameModel>(2, {nothing, nothing}), 1, {}), ElementsAre(0, 0));
    EXPECT_THAT(trajectory.Solve({}, 1, {}), ElementsAre());
}

// At the most likely course no value can move without making things worse.
TEST(Trajectory, IsTheBestForAnyWindow)
{
    config::StaticWindow wide;
    wide.m_half_width = 2;
    wide.m_left = {0, -2, -1};
    wide.m_right = {0, 2, 2};
    // The middle column is the frame itself. The third window reaches one frame back but two
    // ahead, so a mix-up of left and right would show.
    wide.m_coefficients = {{{0, 0, 1, 0, 0}, {-0.2f, -0.1f, 0, 0.1f, 0.2f}, {0, 1, -1, -1, 1}}};
    constexpr std::uint32_t kWidth = 2, kLength = kWidth * config::kWindows, kFrames = 9;
    for (const config::StaticWindow& window : {config::StaticWindow{}, wide})
    {
        std::vector<float> weighted(kFrames * kLength), precisions(kFrames * kLength);
        std::vector<FrameModel> frames;
        for (std::uint32_t i = 0; i < weighted.size(); ++i)
        {
            // Between 0.5 and 2.5, so never negative, as Solve demands.
            precisions[i] = 1.5f + std::sin(1.7f * static_cast<float>(i));
            weighted[i] = precisions[i] * std::cos(2.3f * static_cast<float>(i));
        }
        for (std::uint32_t t = 0; t < kFrames; ++t)
            frames.push_back({&weighted[t * kLength], &precisions[t * kLength], t == 4 ? 0b010u : 0u});

        CTrajectory trajectory;
        const std::span<const float> values = trajectory.Solve(frames, kWidth, window);
        // Half the slope of the squared error along each value: W' (P W x - P m) in the terms of
        // SolvePart. It is 0 at the best course.
        std::vector<double> pull(kFrames * kWidth);
        for (int t = 0; t < static_cast<int>(kFrames); ++t)
            for (std::uint32_t w = 0; w < config::kWindows; ++w)
                for (std::uint32_t d = 0; d < kWidth; ++d)
                {
                    // Visits the values that window w of frame t covers, leaving out those before
                    // the first frame or after the last, as BuildSystem does.
                    const auto eachFrame = [&](const auto& visit) {
                        for (int k = window.m_left[w]; k <= window.m_right[w]; ++k)
                            if (t + k >= 0 && t + k < static_cast<int>(kFrames))
                                visit((t + k) * kWidth + d, window.m_coefficients[w][2 + k]);
                    };
                    double seen = 0;
                    eachFrame([&](std::size_t i, double c) { seen += c * values[i]; });
                    const std::uint32_t i = w * kWidth + d;
                    const double error = frames[t].m_precisions[i] * seen - frames[t].m_weighted[i];
                    if (!(frames[t].m_dropped >> w & 1))
                        eachFrame([&](std::size_t at, double c) { pull[at] += c * error; });
                }
        EXPECT_THAT(pull, testing::Each(testing::DoubleNear(0, 1e-5)));
    }
}
