// The types that UNICODE_GetType tells of characters. Tokens are typed by them, too.
#pragma once

#include <cstdint>

namespace qlv::util {

enum CharacterType : std::uint16_t
{
#define X(name) name,
#include "util/character_types.inc"
#undef X

    // Those that no token has.
    CHARACTER_basic_latin = 514,
    CHARACTER_latin_supplement = 515,
    CHARACTER_latin_extended_b = 517,
    CHARACTER_latin_additional = 520,
    CHARACTER_last_latin = 521,
    CHARACTER_first_ideograph = 522,
    CHARACTER_last_ideograph = 526,
    CHARACTER_control = 532,
    CHARACTER_upper_control = 533,
    CHARACTER_hangul_jamo = 599,
    CHARACTER_ellipsis = 632,
    CHARACTER_bopomofo = 1377,
    CHARACTER_hangul_compatibility_jamo = 1378,
    CHARACTER_hangul_jamo_extended_a = 1399,
    CHARACTER_hangul_jamo_extended_b = 1407,
    CHARACTER_hangul_half_width_jamo = 1427,
};

// Of the blocks that living languages write with, and of any block.
constexpr bool IsLatin(std::uint32_t type)
{
    return (type >= CHARACTER_basic_latin && type <= CHARACTER_latin_extended_b) || type == CHARACTER_latin_additional;
}
constexpr bool IsAnyLatin(std::uint32_t type) { return type >= CHARACTER_basic_latin && type <= CHARACTER_last_latin; }
constexpr bool IsAnyGreek(std::uint32_t type) { return type >= T_GREEK_ALPHA && type <= T_GREEK_rho_STROKE; }

constexpr bool IsIdeograph(std::uint32_t type) { return type >= CHARACTER_first_ideograph && type <= CHARACTER_last_ideograph; }

}
