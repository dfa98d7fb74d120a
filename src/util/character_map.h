// Constant maps from code points to 16-bit values, made by tables/generate.py.
#pragma once

#include <compare>
#include <cstdint>
#include <span>

namespace qlv::util {

struct CharacterMap
{
    const std::uint16_t* values;  // in blocks of 64; equal blocks are stored once
    const std::uint16_t* index;   // the block of each 64 code points
    std::uint32_t end;            // the first code point behind the map

    // 0 where the map has no entry.
    std::uint16_t operator[](std::uint32_t codePoint) const
    {
        return codePoint < end ? values[index[codePoint >> 6] << 6 | (codePoint & 63)] : 0;
    }
};

extern const CharacterMap kTypeMap;                 // see UNICODE_GetType
extern const CharacterMap kFoldMap;                 // see UNICODE_GetLowerCase
extern const CharacterMap kNormalMap;               // full-width and mathematical forms to ordinary ones
extern const CharacterMap kLetterMap;               // see UTF8_GetLowerCase_ISO8859
extern const CharacterMap kKoi8Map;                 // Cyrillic letters in KOI8-U
extern const CharacterMap kGb18030Map;              // two-byte codes, lead byte high
extern const CharacterMap kEucKrMap;
extern const CharacterMap kSimplifiedMap;           // traditional to simplified
extern const CharacterMap kTraditionalMap;          // simplified to traditional, where there is but one
extern const CharacterMap kUsualTraditionalMap;     // simplified to the form that is most used
extern const CharacterMap kGb2312OfTraditionalMap;  // traditional to the code of the simplified form

// A letter with an accent, which texts may also write as two characters.
struct AccentedLetter
{
    std::uint16_t letter = 0, accent = 0, joined = 0;

    friend constexpr auto operator<=>(const AccentedLetter&, const AccentedLetter&) = default;
};

extern const std::span<const AccentedLetter> kAccentedLetters;  // in order

}
