/*
 * Searches the generated tables by halves, where WordTable needs the place of a word's length
 * group first and FindReading goes by key alone.
 */
#include "mandarin/tables/tables.h"

#include "util/bisect.h"

#include <algorithm>

namespace qlv::mandarin {

std::optional<WordTable::Place> WordTable::Find(std::string_view word) const
{
    const std::size_t length = word.size() / 2;
    if (word.size() % 2 != 0 || length < 1 || length > kLongestWord)
        return {};
    Place first{0, 0};
    // Skips the groups of shorter words. With counts of 3 and 2, words of two characters begin at
    // word 3 and character 3, so the second of them is word 4 at character 5.
    for (std::size_t shorter = 1; shorter < length; ++shorter)
    {
        first.word += counts[shorter - 1];
        first.character += counts[shorter - 1] * shorter;
    }
    const std::string_view group = words.substr(first.character * 2);
    const auto found = util::Bisect(counts[length - 1], [&](std::uint32_t i) { return word.compare(group.substr(i * word.size(), word.size())); });
    if (!found)
        return {};
    return Place{first.word + *found, first.character + *found * length};
}

std::uint16_t FindReading(std::span<const CharacterReading> readings, std::uint32_t key)
{
    const auto found = std::ranges::lower_bound(readings, key, {}, &CharacterReading::key);
    return found != readings.end() && found->key == key ? found->syllable : std::uint16_t{0};
}

}
