// Obstruents that take over whether their neighbours sound with the voice, also from the
// next word.
#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>

namespace qlv::european {

// What a phoneme does to the one before it. Languages tell it in their own ways.
enum class Voicing { None, Voice, Devoice, Vowel };

template<std::size_t N>
struct VoicingPairs
{
    std::array<std::uint16_t, N> voiceless, voiced;  // partners stand at the same place

    // The phoneme's partner, if it has one that the neighbour asks for, else 0.
    std::uint16_t PartnerFor(std::uint16_t id, Voicing neighbour) const
    {
        if (neighbour != Voicing::Voice && neighbour != Voicing::Devoice)
            return 0;
        const auto& from = neighbour == Voicing::Voice ? voiceless : voiced;
        const auto& to = neighbour == Voicing::Voice ? voiced : voiceless;
        const auto found = std::ranges::find(from, id);
        return found == from.end() ? std::uint16_t{0} : to[static_cast<std::size_t>(found - from.begin())];
    }
    bool IsVoiceless(std::uint16_t id) const { return std::ranges::find(voiceless, id) != voiceless.end(); }
    bool IsVoiced(std::uint16_t id) const { return std::ranges::find(voiced, id) != voiced.end(); }
};

}
