#include "frontend/data/crf.h"

#include <gtest/gtest.h>

#include <array>

using namespace qlv::frontend;

using Labels = std::vector<std::uint32_t>;

TEST(CRF, FindsTheBestLabelOfOnePlace)
{
    CCRFData crf;
    crf.Resize(1, 4, 3);
    crf.Observation(0, 0, 0) = 2;
    EXPECT_FLOAT_EQ(crf.Evaluate(0), 0.4f);
    EXPECT_EQ(crf.m_labels, Labels{0});
}

TEST(CRF, WeighsPlacesNeighboursAndEnds)
{
    const auto labels = [](std::array<float, 4> before, float zeroToOne, std::uint32_t table) {
        CCRFData crf;
        crf.Resize(3, 4, 3);
        crf.m_prev_factor.assign(before.begin(), before.end());
        crf.Transition(0, 1) = zeroToOne;
        constexpr std::array<float, 3> kMiddle = {0.1f, 5, 0.1f};
        for (std::uint32_t label = 0; label < 3; ++label)
            crf.Observation(0, 1, label) = kMiddle[label];
        crf.Evaluate(table);
        return crf.m_labels;
    };
    EXPECT_EQ(labels({1, 1, 1, 1}, 1, 0), (Labels{0, 1, 0}));
    EXPECT_EQ(labels({1, 1, 1, 0}, 1, 0), (Labels{0, 1, 0}));
    EXPECT_EQ(labels({1, 0, 0, 0.5f}, 1, 0), (Labels{0, 3, 0})) << "only 0 and the ends may stand before another label";
    EXPECT_EQ(labels({1, 1, 1, 0}, 0.1f, 0), (Labels{1, 1, 0})) << "0 doesn't like to stand before 1";
    EXPECT_EQ(labels({1, 1, 1, 1}, 1, 7), (Labels{0, 0, 0})) << "a table that isn't there";
}

TEST(CRF, LivesWithNothing)
{
    CCRFData crf;
    crf.Resize(0, 4, 3);
    EXPECT_FLOAT_EQ(crf.Evaluate(0), 1);
    crf.Resize(2, 3, 2);
    for (std::uint32_t place : {0u, 1u})
        for (std::uint32_t label : {0u, 1u})
            crf.Observation(0, place, label) = 0;
    crf.m_prev_factor = {1, 1, 0};
    crf.Evaluate(0);
    EXPECT_EQ(crf.m_labels, (Labels{0, 0})) << "no path is left, so the lowest label wins";
}
