// Speech of 8 kHz for devices that play 11.025 kHz.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace qlv::korean {

// Keeps the speech band and makes it half as loud again. One filter for each sound.
class CBandFilter
{
public:
    std::int16_t sBPF(std::int16_t sample);

private:
    std::array<std::int64_t, 9> m_inputs{}, m_outputs{};  // newest in slot 1
};

std::vector<std::int16_t> NewUpSampling8KTo11K(std::span<const std::int16_t> samples, CBandFilter& filter);

// Smooths instead of filtering.
std::vector<std::int16_t> UpSampling8KTo11K(std::span<const std::int16_t> samples);

}
