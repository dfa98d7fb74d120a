// Pictures within a text, which part phrases and sentences where people leave out signs.
#pragma once

#include "util/characters.h"

#include <cstdint>

namespace qlv::util {

constexpr bool IsEmoji(std::uint32_t code)
{
    constexpr std::uint32_t kTelephone = 0x260E, kFlat = 0x266D, kSharp = 0x266F;  // these are read
    return code >= 0x1F000 ? code < 0x20000 : (code >= 0x2600 && code < 0x27C0 && code != kTelephone && (code < kFlat || code > kSharp)) || code == 0x2B50;
}

// Stands only behind an emoji.
constexpr bool BelongsToEmoji(std::uint32_t code) { return code == kJoiner || code == 0xFE0F; }

}
