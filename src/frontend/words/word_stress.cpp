#include "frontend/words/word_stress.h"

#include "util/byte_reader.h"
#include "util/characters.h"

#include <algorithm>
#include <numeric>
#include <string_view>

namespace qlv::frontend {

namespace {

// Greek writes its accents, though many leave them out: the word gets one, and no mark.
constexpr std::u32string_view kGreek = U"αεηιουω", kAccentedGreek = U"άέήίόύώΐΰ";

}

bool CWordStress::Load(const CBlock& model)
{
    util::CByteReader in(model.Bytes());
    Letters vowels;
    for (std::uint16_t letter = 0; in.Read(letter) && letter != 0;)
        vowels.push_back(letter);
    std::uint16_t accents = 0;
    if (vowels.empty() || !std::ranges::is_sorted(vowels) || !in.Read(accents) || accents < 1 || accents > kMarks.size())
        return false;
    std::span<const Weight> weights;
    if (in.Remaining() % sizeof(Weight) != 0 || !in.Take(in.Remaining() / sizeof(Weight), weights) ||
        !std::ranges::is_sorted(weights, {}, [](const Weight& weight) { return weight.clue; }))
        return false;
    std::vector<std::uint32_t> begins((1 << kFirstBits) + 1);
    for (const Weight& weight : weights)
        ++begins[(weight.clue >> (32 - kFirstBits)) + 1];
    std::partial_sum(begins.begin(), begins.end(), begins.begin());
    m_block = model;
    m_vowels = std::move(vowels);
    m_accents = accents;
    m_weights = weights;
    m_begins = std::move(begins);
    return true;
}

CWordStress::Letters CWordStress::LettersOf(std::string_view word)
{
    Letters letters;
    for (const util::Character& letter : util::CharactersOf(util::SmallLetters(word)))
        letters.push_back(static_cast<std::uint16_t>(letter.m_code));
    return letters;
}

std::vector<CWordStress::Groups> CWordStress::GroupsAround(const Letters& letters, const Letters& vowels)
{
    std::vector<Groups> groups(letters.size());
    std::size_t borders = 0;  // between vowels and other letters
    for (std::size_t i = 0; i < letters.size(); ++i)
    {
        const auto isVowel = [&](std::size_t place) { return std::ranges::binary_search(vowels, letters[place]); };
        borders += i > 0 && isVowel(i - 1) != isVowel(i);
        groups[i].before = borders;
    }
    for (Groups& group : groups)
        group = {group.before / 2, (borders - group.before) / 2};
    return groups;
}

void CWordStress::AppendClues(const Letters& letters, const Groups& groups, std::size_t at, std::size_t accent, std::vector<std::uint32_t>& clues)
{
    const auto [before, behind] = groups;
    auto kind = static_cast<std::uint32_t>(accent << 8);
    // A hash of the letters from one place to another, '_' beyond the edges, and of a number.
    const auto add = [&](std::size_t begin, std::size_t end, std::size_t number) {
        constexpr std::uint32_t kSeed = 2166136261, kPrime = 16777619;
        std::uint32_t clue = (kSeed ^ ++kind) * kPrime;
        for (std::size_t i = begin; i != end; ++i)
            clue = (clue ^ (i < letters.size() ? letters[i] : '_')) * kPrime;  // huge before the word
        clues.push_back((clue ^ static_cast<std::uint32_t>(number)) * kPrime);
    };
    constexpr std::size_t kFar = 4, kLongestEnd = 9;
    const std::size_t end = letters.size(), toEnd = std::min(behind, kFar), toBegin = std::min(before, kFar);
    add(0, 0, before);
    add(0, 0, behind);
    add(0, 0, toEnd * (kFar + 1) + toBegin);
    add(at, end - at <= kLongestEnd ? end : at, 0);
    add(at <= kLongestEnd ? 0 : at, at + 1, 0);
    for (const std::size_t size : {1, 2, 3, 4, 5, 6})
        add(end - size, end, toEnd);
    for (const std::size_t size : {2, 3, 4, 5})
        add(0, size, toBegin);
    add(at - 1, at + 2, 0);
    add(at, at + 2, 0);
    add(at, at + 3, 0);
    add(at, at + 4, 0);
    add(at, at + 5, 0);
    add(at, at + 3, toEnd + 1);
    add(at - 2, at + 1, 0);
    add(at - 3, at + 1, 0);
    add(at - 2, at + 3, 0);
    add(at - 1, at + 4, 0);
}

// Clues are hashes, which lie evenly.
std::size_t CWordStress::PlaceNear(std::uint32_t clue) const
{
    const std::uint32_t* const borders = &m_begins[clue >> (32 - kFirstBits)];
    const std::uint64_t behindFirstBits = clue & (~std::uint32_t{0} >> kFirstBits);
    return borders[0] + static_cast<std::size_t>(behindFirstBits * (borders[1] - borders[0]) >> (32 - kFirstBits));
}

int CWordStress::WeightOf(std::uint32_t clue) const
{
    const std::uint32_t* const borders = &m_begins[clue >> (32 - kFirstBits)];
    const std::uint32_t begin = borders[0], end = borders[1];
    if (begin == end)
        return 0;
    std::size_t at = PlaceNear(clue);
    while (at > begin && m_weights[at].clue > clue)
        --at;
    while (at + 1 < end && m_weights[at].clue < clue)
        ++at;
    return m_weights[at].clue == clue ? m_weights[at].weight : 0;
}

std::string CWordStress::Mark(std::string_view word) const
{
    std::string marked(word);
    if (m_vowels.empty())
        return marked;
    const Letters letters = LettersOf(word);
    constexpr std::size_t kShortestGreek = 5;  // shorter ones may be initials
    const auto isVowel = [&](std::uint16_t letter) { return std::ranges::binary_search(m_vowels, letter); };
    const bool isGreek = kGreek.find(m_vowels.front()) != kGreek.npos;
    // One vowel, or several together as in "ποιους", has the stress anyway.
    const auto beginsSyllable = [&](std::uint16_t letter, std::uint16_t next) { return !isVowel(letter) && isVowel(next); };
    const bool hasOneVowel = std::ranges::adjacent_find(std::ranges::find_if(letters, isVowel), letters.end(), beginsSyllable) == letters.end();
    if (isGreek && (hasOneVowel || letters.size() < kShortestGreek || std::ranges::any_of(letters, [](char32_t letter) { return kAccentedGreek.find(letter) != kAccentedGreek.npos; })))
        return marked;
    const std::vector<Groups> groups = GroupsAround(letters, m_vowels);
    std::optional<std::size_t> best;
    std::size_t bestAccent = 0;
    int most = 0;
    std::vector<std::uint32_t> clues;
    for (std::size_t at = 0; at < letters.size(); ++at)
        for (std::size_t accent = 0; accent < m_accents && std::ranges::binary_search(m_vowels, letters[at]); ++accent)
        {
            clues.clear();
            AppendClues(letters, groups[at], at, accent, clues);
            for (const std::uint32_t clue : clues)
                __builtin_prefetch(m_weights.data() + PlaceNear(clue));  // the weights lie all over a large table
            int sum = 0;
            for (const std::uint32_t clue : clues)
                sum += WeightOf(clue);
            if (!best || sum > most)
            {
                best = at;
                bestAccent = accent;
                most = sum;
            }
        }
    if (!best)
        return marked;
    std::size_t place = 0;
    for (std::size_t i = 0; i < *best; ++i)
        place += util::FirstBytes(word.substr(place)).size();
    if (isGreek)
    {
        const std::size_t vowel = kGreek.find(letters[*best]);
        if (vowel == kGreek.npos)  // of a damaged model
            return marked;
        std::string accented;
        util::AppendCharacter(accented, kAccentedGreek[vowel]);
        return marked.replace(place, util::FirstBytes(word.substr(place)).size(), accented);
    }
    return marked.insert(place, kMarks[bestAccent]);
}

}
