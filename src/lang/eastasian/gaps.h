// Blanks and emoji, which part phrases where people leave out commas.
#pragma once

#include "util/emoji.h"

#include <cstdint>

namespace qlv::eastasian {

using util::BelongsToEmoji;
using util::IsEmoji;

constexpr bool IsBlank(std::uint32_t code) { return code == ' ' || code == 0x3000; }

}
