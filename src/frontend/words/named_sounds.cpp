#include "frontend/words/named_sounds.h"

#include <algorithm>

namespace qlv::frontend {

void CNamedSounds::Find(const CPhonemeSet& phonemes)
{
    m_ids.clear();
    std::vector<util::CNumberMap::Entry> places;
    ForEachName(m_names, [&](std::string_view name) {
        const std::uint16_t id = phonemes.Find(name);
        places.emplace_back(id, static_cast<std::uint16_t>(m_ids.size()));
        m_ids.push_back(id);
    });
    m_places = util::CNumberMap(places);
}

std::size_t CNamedSounds::PlaceOf(std::uint16_t id) const
{
    const std::uint16_t* const place = id != 0 ? m_places.Find(id) : nullptr;
    return place ? *place : kNone;
}

bool CNamedSounds::IsOneOf(std::uint16_t id, std::initializer_list<std::size_t> sounds) const
{
    return id != 0 && std::ranges::any_of(sounds, [&](std::size_t sound) { return (*this)[sound] == id; });
}

bool CNamedSounds::IsAmong(std::uint16_t id, std::size_t first, std::size_t last) const
{
    const std::size_t place = PlaceOf(id);
    return place != kNone && place >= first && place <= last;
}

}
