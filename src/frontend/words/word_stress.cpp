#include "frontend/words/word_stress.h"

#include "frontend/words/greek_accents.h"
#include "util/byte_reader.h"
#include "util/characters.h"
#include "util/unicode.h"

#include <algorithm>
#include <string_view>

namespace qlv::frontend {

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
    if (in.Remaining() % sizeof(Weight) != 0 || !in.Take(in.Remaining() / sizeof(Weight), weights))
        return false;
    // One look at each, as every start of a voice waits for it.
    std::vector<std::uint32_t> begins((1 << kFirstBits) + 1, static_cast<std::uint32_t>(weights.size()));
    std::uint32_t last = 0, next = 0;  // the clue before, and the first bits that follow
    for (std::uint32_t i = 0; i < weights.size(); ++i)
    {
        const std::uint32_t clue = weights[i].clue;
        if (clue < last)
            return false;
        last = clue;
        while (next <= clue >> (32 - kFirstBits))
            begins[next++] = i;
    }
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
    letters.reserve(word.size());
    for (; !word.empty(); word.remove_prefix(util::FirstBytes(word).size()))
        if (const util::Character letter = util::FirstCharacter(word); !letter.m_text.empty())
            letters.push_back(static_cast<std::uint16_t>(UNICODE_GetLowerCase(letter.m_code)));
    return letters;
}

// ---- Clues ----

namespace {

constexpr std::size_t kAround = 6;  // letters beyond the word that clues look at
constexpr std::size_t kEnds = 6;    // of one letter, two and so on

constexpr std::uint32_t kSeed = 2166136261, kPrime = 16777619;
constexpr std::uint32_t WithNumber(std::uint32_t hash, std::size_t number) { return (hash ^ static_cast<std::uint32_t>(number)) * kPrime; }

// Each has a number of its own.
enum Kind : std::uint32_t { kGroups = 1, kRest = 4, kBeginning = 5, kEdges = 6, kNear = 16 };
constexpr std::uint32_t KindWith(std::size_t accent, std::size_t kind) { return static_cast<std::uint32_t>(accent << 8 | kind); }

}

CWordStress::CClues::CClues(const Letters& letters, const Letters& vowels, std::size_t accents) : m_letters(letters.size() + 2 * kAround, '_'), m_groups(letters.size())
{
    std::ranges::copy(letters, m_letters.begin() + kAround);

    std::size_t borders = 0;  // between vowels and other letters
    bool wasVowel = false;
    for (std::size_t i = 0; i < letters.size(); ++i)
    {
        const bool isVowel = std::ranges::binary_search(vowels, letters[i]);
        borders += i > 0 && wasVowel != isVowel;
        wasVowel = isVowel;
        m_groups[i].before = borders;
    }
    for (Groups& group : m_groups)
        group = {group.before / 2, (borders - group.before) / 2};

    for (std::size_t accent = 0; accent < accents; ++accent)
    {
        std::array<std::uint32_t, 10>& edges = m_edges[accent];
        for (std::size_t i = 0; i < edges.size(); ++i)
        {
            constexpr std::size_t kShortestBeginning = 2;
            const std::uint32_t kind = KindWith(accent, kEdges + i);
            edges[i] = i < kEnds ? HashOf(kind, letters.size() - (i + 1), letters.size()) : HashOf(kind, 0, i - kEnds + kShortestBeginning);
        }
    }
}

// Of the letters from one place to another; both may lie beyond the word.
std::uint32_t CWordStress::CClues::HashOf(std::uint32_t kind, std::size_t begin, std::size_t end) const
{
    std::uint32_t hash = (kSeed ^ kind) * kPrime;
    for (std::size_t i = begin + kAround; i != end + kAround; ++i)
        hash = (hash ^ m_letters[i]) * kPrime;
    return hash;
}

CWordStress::CClues::Row CWordStress::CClues::Of(std::size_t letter, std::size_t accent) const
{
    constexpr std::size_t kFar = 4, kLongestEnd = 9;
    struct Near { std::size_t back, ahead; };
    constexpr Near kNearLetters[] = {{1, 2}, {0, 2}, {0, 3}, {0, 4}, {0, 5}, {0, 3}, {2, 1}, {3, 1}, {2, 3}, {1, 4}};
    constexpr std::size_t kWithEnd = 5;  // the second of the same letters

    const std::size_t end = m_groups.size();
    const auto [before, behind] = m_groups[letter];
    const std::size_t toEnd = std::min(behind, kFar), toBegin = std::min(before, kFar);
    Row clues;
    std::size_t count = 0;
    for (const std::size_t number : {before, behind, toEnd * (kFar + 1) + toBegin})
    {
        clues[count] = WithNumber(HashOf(KindWith(accent, kGroups + count), 0, 0), number);
        ++count;
    }
    clues[count++] = WithNumber(HashOf(KindWith(accent, kRest), letter, end - letter <= kLongestEnd ? end : letter), 0);
    clues[count++] = WithNumber(HashOf(KindWith(accent, kBeginning), letter <= kLongestEnd ? 0 : letter, letter + 1), 0);
    for (std::size_t i = 0; i < m_edges[accent].size(); ++i)
        clues[count++] = WithNumber(m_edges[accent][i], i < kEnds ? toEnd : toBegin);
    for (std::size_t i = 0; i < std::size(kNearLetters); ++i)
        clues[count++] = WithNumber(HashOf(KindWith(accent, kNear + i), letter - kNearLetters[i].back, letter + kNearLetters[i].ahead), i == kWithEnd ? toEnd + 1 : 0);
    return clues;
}

// ---- The search ----

int CWordStress::SumOf(const CClues::Row& clues) const
{
    std::array<std::size_t, std::tuple_size_v<CClues::Row>> begins;
    for (std::size_t i = 0; i < clues.size(); ++i)
    {
        begins[i] = m_begins[clues[i] >> (32 - kFirstBits)];
        __builtin_prefetch(m_weights.data() + begins[i]);  // the weights lie all over a large table
    }
    int sum = 0;
    for (std::size_t i = 0; i < clues.size(); ++i)
    {
        // Most rows are no longer. Always looking at so many is faster than guessing where to stop.
        constexpr std::size_t kUsual = 6;
        const std::size_t end = std::min(std::max<std::size_t>(m_begins[(clues[i] >> (32 - kFirstBits)) + 1], begins[i] + kUsual), m_weights.size());
        for (std::size_t at = begins[i]; at < end; ++at)
            sum += m_weights[at].clue == clues[i] ? m_weights[at].weight : 0;
    }
    return sum;
}

std::optional<CWordStress::Stressed> CWordStress::Find(const Letters& letters) const
{
    const CClues clues(letters, m_vowels, m_accents);
    std::optional<Stressed> best;
    int most = 0;
    for (std::size_t at = 0; at < letters.size(); ++at)
        for (std::size_t accent = 0; accent < m_accents && std::ranges::binary_search(m_vowels, letters[at]); ++accent)
            if (const int sum = SumOf(clues.Of(at, accent)); !best || sum > most)
            {
                best = {at, accent};
                most = sum;
            }
    return best;
}

std::string CWordStress::Mark(std::string_view word) const
{
    std::string marked(word);
    if (m_vowels.empty())
        return marked;
    const Letters letters = LettersOf(word);
    const bool isGreek = IsGreekVowel(m_vowels.front());
    if (isGreek && !LacksAccent(letters))
        return marked;
    const std::optional<Stressed> stressed = Find(letters);
    if (!stressed)
        return marked;
    std::size_t place = 0;
    for (std::size_t i = 0; i < stressed->letter; ++i)
        place += util::FirstBytes(word.substr(place)).size();
    return isGreek ? WithAccent(word, place) : marked.insert(place, kMarks[stressed->accent]);
}

}
