// The phonemes that a language's own rules ask for. They have the names of phonemes.txt, and
// langc refuses data that lack one; their ids are found when the language loads. Rules call them
// by their places in the list of names:
//
//     enum Sound { P, B, T };
//     constexpr std::string_view kSounds = "p b t";
#pragma once

#include "frontend/data/resources.h"

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <string_view>
#include <vector>

namespace qlv::frontend {

class CNamedSounds
{
public:
    static constexpr std::size_t kNone = static_cast<std::size_t>(-1);

    CNamedSounds() = default;
    explicit CNamedSounds(std::string_view names) : m_names(names) {}

    std::string_view Names() const { return m_names; }
    void Find(const CPhonemeSet& phonemes);

    // 0 for a sound that the data lack.
    std::uint16_t operator[](std::size_t sound) const { return sound < m_ids.size() ? m_ids[sound] : std::uint16_t{0}; }

    // The place of a phoneme in the list, or kNone.
    std::size_t PlaceOf(std::uint16_t id) const;
    bool IsOneOf(std::uint16_t id, std::initializer_list<std::size_t> sounds) const;
    bool IsAmong(std::uint16_t id, std::size_t first, std::size_t last) const;

private:
    std::string_view m_names;
    std::vector<std::uint16_t> m_ids;
    util::CNumberMap m_places;  // in there, by id
};

}
