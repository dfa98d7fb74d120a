#include "frontend/words/named_sounds.h"

#include <algorithm>

namespace qlv::frontend {

void CNamedSounds::Find(const CPhonemeSet& phonemes)
{
    m_ids.clear();
    m_places.clear();
    ForEachName(m_names, [&](std::string_view name) {
        m_places.emplace_back(phonemes.Find(name), m_ids.size());
        m_ids.push_back(m_places.back().first);
    });
    std::ranges::sort(m_places);
}

std::size_t CNamedSounds::PlaceOf(std::uint16_t id) const
{
    const auto found = std::ranges::lower_bound(m_places, id, {}, &std::pair<std::uint16_t, std::size_t>::first);
    return id == 0 || found == m_places.end() || found->first != id ? kNone : found->second;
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
