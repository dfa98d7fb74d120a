#include "frontend/words/foreign_letters.h"

#include "util/characters.h"

#include <algorithm>
#include <string>
#include <vector>

namespace qlv::frontend {

namespace {

constexpr auto kByLetters = [](const CForeignLetters::Weight& weight) { return weight.letters; };

}

bool CForeignLetters::Load(const CBlock& weights)
{
    if (weights.empty() || weights.size() % sizeof(Weight) != 0)
        return false;
    const std::span read(reinterpret_cast<const Weight*>(weights.Text().data()), weights.size() / sizeof(Weight));
    if (!std::ranges::is_sorted(read, {}, kByLetters))
        return false;
    m_block = weights;
    m_weights = read;
    return true;
}

int CForeignLetters::WeightOf(const std::array<std::uint16_t, 3>& letters) const
{
    const auto found = std::ranges::lower_bound(m_weights, letters, {}, kByLetters);
    return found != m_weights.end() && kByLetters(*found) == letters ? found->weight : 0;
}

bool CForeignLetters::IsForeignName(std::string_view word) const
{
    const std::string_view first = util::FirstBytes(word), rest = word.substr(first.size());
    if (m_weights.empty() || util::SmallLetters(first) == first || rest.empty() || util::SmallLetters(rest) != rest)
        return false;

    std::vector<std::uint16_t> letters = {'_'};
    for (const util::Character& letter : util::CharactersOf(util::SmallLetters(word)))
        letters.push_back(static_cast<std::uint16_t>(letter.m_code));
    letters.push_back('_');
    std::int64_t sum = WeightOf({});
    for (std::size_t i = 0; i + 1 < letters.size(); ++i)
    {
        sum += WeightOf({letters[i], letters[i + 1]});
        if (i + 2 < letters.size())
            sum += WeightOf({letters[i], letters[i + 1], letters[i + 2]});
    }
    return sum > 0;
}

}
