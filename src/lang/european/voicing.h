// Obstruents that take over whether their neighbours sound with the voice, also from the
// next word.
#pragma once

#include "frontend/words/named_sounds.h"

#include <cstddef>
#include <cstdint>

namespace qlv::european {

// What a phoneme does to the one before it. Languages tell it in their own ways.
enum class Voicing { None, Voice, Devoice, Vowel };

// A language's list of sounds begins with them: "p b t d", each voiceless one before its partner.
class CVoicingPairs
{
public:
    CVoicingPairs(const frontend::CNamedSounds& sounds, std::size_t count) : m_sounds(sounds), m_end(2 * count) {}

    // The phoneme's partner, if it has one that the neighbour asks for, else 0.
    std::uint16_t PartnerFor(std::uint16_t id, Voicing neighbour) const
    {
        return neighbour == Voicing::Voice && IsVoiceless(id) ? m_sounds[m_sounds.PlaceOf(id) + 1]
               : neighbour == Voicing::Devoice && IsVoiced(id) ? m_sounds[m_sounds.PlaceOf(id) - 1]
                                                               : std::uint16_t{0};
    }
    bool IsVoiceless(std::uint16_t id) const { return IsPaired(id) && m_sounds.PlaceOf(id) % 2 == 0; }
    bool IsVoiced(std::uint16_t id) const { return IsPaired(id) && m_sounds.PlaceOf(id) % 2 == 1; }

private:
    bool IsPaired(std::uint16_t id) const { return m_sounds.PlaceOf(id) < m_end; }

    const frontend::CNamedSounds& m_sounds;
    std::size_t m_end;
};

}
