// Finds small numbers by larger ones with one look, nearly always, where a search would compare several. For tables
// that are built once and asked millions of times.
#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <span>
#include <utility>
#include <vector>

namespace qlv::util {

class CNumberMap
{
public:
    using Entry = std::pair<std::uint64_t, std::uint16_t>;  // what is asked for, and the answer

    CNumberMap() = default;

    // Of entries that ask for the same, the first counts.
    explicit CNumberMap(std::span<const Entry> entries) : m_places(std::bit_ceil(2 * entries.size() + 1))
    {
        for (const Entry& entry : entries)
            if (Place& place = m_places[PlaceOf(entry.first)]; !place.is_taken)
                place = {entry.first, entry.second, true};
    }

    // Null without an answer.
    const std::uint16_t* Find(std::uint64_t key) const
    {
        if (m_places.empty())
            return nullptr;
        const Place& place = m_places[PlaceOf(key)];
        return place.is_taken ? &place.answer : nullptr;
    }

private:
    struct Place
    {
        std::uint64_t key = 0;
        std::uint16_t answer = 0;
        bool is_taken = false;
    };

    // Where the key stands, or would: more than half of the places are free.
    std::size_t PlaceOf(std::uint64_t key) const
    {
        const std::size_t last = m_places.size() - 1;
        std::size_t at = static_cast<std::size_t>(key * 0x9E3779B97F4A7C15 >> 40) & last;
        while (m_places[at].is_taken && m_places[at].key != key)
            at = (at + 1) & last;
        return at;
    }

    std::vector<Place> m_places;
};

}
