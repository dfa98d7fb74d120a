// Changes the pitch of a stretch of speech, period by period, and keeps its length.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace qlv::korean {

// How often to take each period: 0 once, k > 0 k times more, -k < 0 once while the k behind it
// are dropped. `ratio` is the wanted number of periods, compared with now.
std::vector<std::int16_t> Dur_Flag(int count, float ratio);

// `scale` times the length of each period: above 1 lowers the pitch. `period` is the first one's
// length. The input must be readable for 640 samples behind its start and 160 behind its end.
// `output` is overwritten.
void Ch_PitDur(std::span<const std::int16_t> input, int period, float scale, std::vector<std::int16_t>& output);

}
