#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace qlv::korean {

// Decodes whole frames of G.722.1 speech, 60 bytes each. The stream holds a frame more than the
// sound is long.
std::vector<std::int16_t> g722_1_decoding(std::span<const std::byte> stream);

}
