// How the models of a voice tie neighbouring frames together: they describe not
// only each value but also its slope and its curvature.
#pragma once

#include <array>
#include <cstdint>

namespace qlv::config {

constexpr std::uint32_t kWindows = 3;  // value, slope, curvature

// One parameter stream's windows, as they lie in files.
struct StaticWindow
{
    static constexpr int kCentre = 2;

    std::uint32_t m_half_width = 1;  // the largest of the three
    std::array<std::int32_t, kWindows> m_left = {0, -1, -1};
    std::array<std::int32_t, kWindows> m_right = {0, 1, 1};
    // How much frame t + k counts for the window at t, at kCentre + k.
    std::array<std::array<float, 5>, kWindows> m_coefficients = {
        {{0, 0, 1, 0, 0}, {0, -0.5f, 0, 0.5f, 0}, {0, 1, -2, 1, 0}}};
};
static_assert(sizeof(StaticWindow) == 88);

}
