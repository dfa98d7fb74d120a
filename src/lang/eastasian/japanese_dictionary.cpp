#include "lang/eastasian/japanese_dictionary.h"

#include "lang/eastasian/japanese_accent.h"
#include "util/bisect.h"

#include <algorithm>
#include <cstring>
#include <limits>

namespace qlv::eastasian {

namespace {

constexpr std::size_t kCharacter = 3;  // bytes of each that a word may have
constexpr std::size_t kHead = 2;       // class and cost
constexpr std::size_t kPlace = 2 * sizeof(std::uint32_t);  // of a group
constexpr std::uint32_t kMostClasses = 254;
constexpr std::uint32_t kNone = ~0u;
constexpr std::uint16_t kNeverUnknown = 0xFFFF;
constexpr std::size_t kShortName = 2;

// Small kana and the long mark belong to the syllable before them.
constexpr bool BeginsNoWord(std::uint32_t code)
{
    constexpr std::u32string_view kSmall = U"ぁぃぅぇぉゃゅょゎァィゥェォャュョヮー";
    return kSmall.find(code) != kSmall.npos;
}

constexpr bool IsKatakana(std::uint32_t code) { return (code >= U'ァ' && code <= U'ヺ') || code == U'ー'; }

constexpr std::size_t SizeOfEntry(std::size_t characters) { return kHead + kCharacter * characters; }

bool ReadAll(util::CByteReader& in, std::span<std::uint32_t> numbers)
{
    return std::ranges::all_of(numbers, [&in](std::uint32_t& number) { return in.Read(number); });
}

}

bool CWordDictionary::Load(std::span<const std::byte> block)
{
    *this = {};
    util::CByteReader in(block);
    std::uint32_t size = 0, classes = 0;
    std::array<std::uint32_t, kLongestWord> counts{};
    std::uint16_t low = 0, high = 0;
    if (!in.Read(size) || size != in.Remaining() || !ReadAll(in, counts) || !in.Read(classes) || classes > kMostClasses || !in.Read(low) || !in.Read(high))
        return false;

    const std::uint64_t neighbours = classes + 2;
    std::span<const std::byte> connections, unknown, tags, places, grouped;
    Words words;
    if (!in.Take(neighbours * neighbours * sizeof(std::uint16_t), connections) || !in.Take(classes * sizeof(std::uint16_t), unknown) || !in.Take(classes, tags))
        return false;
    if (!TakeWords(in, counts, words))
        return false;
    if (std::uint32_t groups = 0; in.Remaining() > 0 && (!in.Read(groups) || !in.Take(std::uint64_t{groups} * kPlace, places) || !in.Take(in.Remaining(), grouped)))
        return false;

    const float step = static_cast<float>(high - low) / 255;
    for (std::size_t cost = 0; cost < m_costs.size(); ++cost)
        m_costs[cost] = static_cast<std::uint32_t>(static_cast<std::int32_t>(static_cast<float>(cost) * step) + low);
    m_classes = classes;
    m_connections = connections.data();
    m_unknown = unknown.data();
    m_tags = tags.data();
    m_words = words;
    m_places = places;
    m_groups = grouped;
    return true;
}

bool CWordDictionary::TakeWords(util::CByteReader& in, const std::array<std::uint32_t, kLongestWord>& counts, Words& words)
{
    for (std::size_t i = 0; i < kLongestWord; ++i)
        if (!in.Take(std::uint64_t{counts[i]} * SizeOfEntry(i + 1), words[i]))
            return false;
    return true;
}

// Groups are checked only here: reading all of them would be half the time until a new process speaks.
CWordDictionary::Words CWordDictionary::WordsFrom(std::uint32_t first) const
{
    if (m_places.empty())
        return m_words;
    const auto number = [this](std::size_t at) { return util::Load<std::uint32_t>(&m_places[at]); };
    const auto found = util::Bisect(static_cast<std::uint32_t>(m_places.size() / kPlace), [&](std::uint32_t i) {
        const std::uint32_t own = number(i * kPlace);
        return first < own ? -1 : first > own;
    });
    if (!found)
        return {};
    util::CByteReader in(m_groups.subspan(std::min<std::size_t>(number(*found * kPlace + sizeof(std::uint32_t)), m_groups.size())));
    std::array<std::uint32_t, kLongestWord> counts{};
    Words words;
    return ReadAll(in, counts) && TakeWords(in, counts, words) ? words : Words{};
}

std::uint32_t CWordDictionary::Connection(std::uint32_t before, std::uint32_t behind) const
{
    return util::Load<std::uint16_t>(m_connections + (std::size_t{before} * (m_classes + 2) + behind) * sizeof(std::uint16_t));
}

template<class Take>
void CWordDictionary::FindAll(std::span<const std::byte> words, std::string_view text, Take take) const
{
    const std::size_t size = kHead + text.size();
    const auto count = static_cast<std::uint32_t>(words.size() / size);
    const auto compare = [&](std::uint32_t i) { return std::memcmp(text.data(), &words[i * size] + kHead, text.size()); };
    const auto found = util::Bisect(count, compare);
    if (!found)
        return;
    const auto takeEntry = [&](std::uint32_t i) {
        if (const auto wordClass = static_cast<std::uint8_t>(words[i * size]); wordClass < m_classes)
            take(wordClass, m_costs[static_cast<std::uint8_t>(words[i * size + 1])]);
    };
    takeEntry(*found);
    for (std::uint32_t i = *found; i > 0 && compare(i - 1) == 0; --i)
        takeEntry(i - 1);
    for (std::uint32_t i = *found + 1; i < count && compare(i) == 0; ++i)
        takeEntry(i);
}

// All words that a text may consist of, by where they begin, and the cheapest way through them.
class CWordDictionary::CLattice
{
public:
    CLattice(const CWordDictionary& dictionary, std::span<const util::Character> text, const std::vector<bool>& figures)
        : m_dictionary(dictionary), m_text(text), m_places(text.size())
    {
        for (std::size_t begin = 0; begin < text.size(); ++begin)
        {
            Place& place = m_places[begin];
            place.first = Count();
            AddKnownWords(begin, begin < figures.size() && figures[begin]);
            AddForeignName(begin);
            place.last = Count();
            place.is_known = place.first != place.last;
        }
    }

    std::vector<Word> CheapestWay(std::uint32_t before)
    {
        const std::uint32_t sentenceBegin = m_dictionary.m_classes, sentenceEnd = sentenceBegin + 1;
        std::uint32_t best = kNone;
        std::uint64_t bestCost = std::numeric_limits<std::uint64_t>::max();
        for (std::size_t begin = 0; begin < m_text.size(); ++begin)
        {
            if (begin > 0 && !m_places[begin].is_reached)
                continue;
            const Place place = Reach(begin);
            for (std::uint32_t i = place.first; i < place.last; ++i)
            {
                const Word word = m_candidates[i].word;
                if (begin == 0)
                    m_candidates[i].way = m_dictionary.Connection(before < sentenceBegin ? before : sentenceBegin, word.word_class);
                const std::uint64_t cost = m_candidates[i].way + m_candidates[i].cost;
                const std::size_t end = begin + word.size;
                if (end == m_text.size())
                {
                    // Of ways that cost the same, the later one wins; so it does below.
                    if (const std::uint64_t whole = cost + m_dictionary.Connection(word.word_class, sentenceEnd); whole <= bestCost)
                    {
                        bestCost = whole;
                        best = i;
                    }
                    continue;
                }
                const Place next = Reach(end);
                for (std::uint32_t j = next.first; j < next.last; ++j)
                    if (const std::uint64_t way = cost + m_dictionary.Connection(word.word_class, m_candidates[j].word.word_class); way <= m_candidates[j].way)
                    {
                        m_candidates[j].way = way;
                        m_candidates[j].previous = i;
                    }
            }
        }

        std::vector<Word> words;
        for (std::uint32_t i = best; i != kNone; i = m_candidates[i].previous)
            words.push_back(m_candidates[i].word);
        std::ranges::reverse(words);
        return words;
    }

private:
    struct Candidate
    {
        Word word = {};
        std::uint64_t cost = 0;
        std::uint64_t way = std::numeric_limits<std::uint64_t>::max();  // cost of the cheapest way here
        std::uint32_t previous = kNone;                                 // on that way
    };
    struct Place  // where candidates begin
    {
        std::uint32_t first = 0, last = 0;
        bool is_known = false, is_reached = false;
    };

    std::uint32_t Count() const { return static_cast<std::uint32_t>(m_candidates.size()); }
    std::uint16_t StoredCost(std::uint32_t wordClass) const { return util::Load<std::uint16_t>(m_dictionary.m_unknown + wordClass * sizeof(std::uint16_t)); }
    std::uint64_t UnknownCost(std::uint32_t wordClass) const { return std::uint64_t{StoredCost(wordClass)} * 10; }

    void AddKnownWords(std::size_t begin, bool isFigure)
    {
        const Words words = m_dictionary.WordsFrom(m_text[begin].m_code);
        for (std::size_t size = 1; size <= std::min(kLongestWord, m_text.size() - begin); ++size)
        {
            if (begin + size < m_text.size() && BeginsNoWord(m_text[begin + size].m_code))
                continue;
            const std::size_t known = m_candidates.size();
            const char* const first = m_text[begin].m_text.data();
            const std::string_view last = m_text[begin + size - 1].m_text;
            const std::string_view text(first, static_cast<std::size_t>(last.data() + last.size() - first));
            if (text.size() != size * kCharacter)
                continue;
            m_dictionary.FindAll(words[size - 1], text,
                                 [&](std::uint8_t wordClass, std::uint32_t cost) { m_candidates.push_back({{begin, size, wordClass}, cost}); });
            // 100足 is no 百足, but 1月 is a month.
            const auto isCounted = [&](const Candidate& candidate) { return m_dictionary.PartOfSpeech(candidate.word.word_class) == kNumber; };
            const auto isOther = [&](const Candidate& candidate) { return !isCounted(candidate) && m_dictionary.PartOfSpeech(candidate.word.word_class) != kTime; };
            if (const auto same = m_candidates.begin() + static_cast<std::ptrdiff_t>(known); isFigure && std::any_of(same, m_candidates.end(), isCounted))
                m_candidates.erase(std::remove_if(same, m_candidates.end(), isOther), m_candidates.end());
        }
    }

    // A foreign name is rather one unknown noun than a row of short words: テルサンドロス. Only its first characters cost as much as others.
    void AddForeignName(std::size_t begin)
    {
        if (!IsKatakana(m_text[begin].m_code) || (begin > 0 && IsKatakana(m_text[begin - 1].m_code)))
            return;
        const std::span<const util::Character> rest = m_text.subspan(begin);
        const auto size = static_cast<std::size_t>(std::ranges::find_if_not(rest, IsKatakana, &util::Character::m_code) - rest.begin());
        if (size > kShortName)
            m_candidates.push_back({{begin, size, 0}, UnknownCost(0) * (size + kShortName) / 2});
    }

    // The candidates there. An unknown word lasts until a known one begins.
    Place Reach(std::size_t begin)
    {
        Place& place = m_places[begin];
        if (place.first == place.last)
        {
            std::size_t end = begin + 1;
            while (end < m_text.size() && !m_places[end].is_known)
                ++end;
            place.first = Count();
            for (std::uint32_t c = 0; c < m_dictionary.m_classes; ++c)
                if (c == 0 || StoredCost(c) != kNeverUnknown)
                    m_candidates.push_back({{begin, end - begin, static_cast<std::uint8_t>(c)}, UnknownCost(c) * (end - begin)});
            place.last = Count();
        }
        place.is_reached = true;
        return place;
    }

    const CWordDictionary& m_dictionary;
    std::span<const util::Character> m_text;
    std::vector<Candidate> m_candidates;
    std::vector<Place> m_places;
};

std::vector<CWordDictionary::Word> CWordDictionary::Cut(std::span<const util::Character> text, std::uint32_t before, const std::vector<bool>& figures) const
{
    return CLattice(*this, text, figures).CheapestWay(before);
}

}
