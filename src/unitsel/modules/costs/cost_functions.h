// How well a recorded unit fits its place in a sentence, and two units each other.
#pragma once

#include "unitsel/modules/units.h"

#include <cstdint>
#include <span>

namespace qlv::unitsel {

struct TCostFunctions
{
    // Of joins. F0 in Hz, durations of half phones in milliseconds, 12 spectral values each.
    static float F0(std::uint16_t a, std::uint16_t b);
    static float Duration(std::uint16_t a, std::uint16_t b);
    static float Spectral(const float* a, const float* b);

    // The whole cost of a unit for a target, and its parts. `phones` are the voice's, by id.
    static float Target(const TTargetData& target, const TInstanceData& unit, std::span<const TPhoneInfo> phones,
                        TCostComponents* components);
    static float Context(const TTargetData& target, const TInstanceData& unit, std::span<const TPhoneInfo> phones);
    static float Prosodic(const TProsodicInfo& unit, const TProsodicInfo& target);
    static float PauseType(const TProsodicInfo& unit, const TProsodicInfo& target);

    // 0 where nothing was predicted or stored.
    static float ProsodyDuration(const TTargetData& target, const TInstanceData& unit);
    static float ProsodyF0(const TTargetData& target, const TInstanceData& unit);
};

// The level that a phone's name gives: 1 for "'" in it, else the digit at its end, else 0.
unsigned StressOf(const std::string& phone);

}
