#include "lang/eastasian/japanese_dictionary.h"

#include "lang/eastasian/japanese_accent.h"
#include "util/bisect.h"
#include "util/byte_reader.h"

#include <algorithm>
#include <cstring>
#include <limits>

namespace qlv::eastasian {

namespace {

constexpr std::size_t kCharacter = 3;  // bytes of each that a word may have
constexpr std::size_t kHead = 2;       // class and cost
constexpr std::uint32_t kMostClasses = 254;
constexpr std::uint32_t kNone = ~0u;
constexpr std::size_t kShortName = 2;

// Small kana and the long mark belong to the syllable before them.
constexpr bool BeginsNoWord(std::uint32_t code)
{
    constexpr std::u32string_view kSmall = U"ぁぃぅぇぉゃゅょゎァィゥェォャュョヮー";
    return kSmall.find(code) != kSmall.npos;
}

constexpr bool IsKatakana(std::uint32_t code) { return (code >= U'ァ' && code <= U'ヺ') || code == U'ー'; }

constexpr std::size_t SizeOfEntry(std::size_t characters) { return kHead + kCharacter * characters; }

}

bool CWordDictionary::Load(std::span<const std::byte> block)
{
    *this = {};
    util::CByteReader in(block);
    std::uint32_t size = 0, classes = 0;
    std::array<std::uint32_t, kLongestWord> counts{};
    std::uint16_t low = 0, high = 0;
    bool isWhole = in.Read(size) && size == in.Remaining();
    for (std::uint32_t& count : counts)
        isWhole = isWhole && in.Read(count);
    if (!isWhole || !in.Read(classes) || classes > kMostClasses || !in.Read(low) || !in.Read(high))
        return false;

    const std::uint64_t neighbours = classes + 2;
    std::span<const std::byte> connections, unknown, tags;
    std::array<std::span<const std::byte>, kLongestWord> words;
    if (!in.Take(neighbours * neighbours * sizeof(std::uint16_t), connections) || !in.Take(classes * sizeof(std::uint16_t), unknown) || !in.Take(classes, tags))
        return false;
    for (std::size_t i = 0; i < kLongestWord; ++i)
    {
        if (!in.Take(std::uint64_t{counts[i]} * SizeOfEntry(i + 1), words[i]))
            return false;
    }
    if (in.Remaining() > 0)
        return false;

    const float step = static_cast<float>(high - low) / 255;
    for (std::size_t cost = 0; cost < m_costs.size(); ++cost)
        m_costs[cost] = static_cast<std::uint32_t>(static_cast<std::int32_t>(static_cast<float>(cost) * step) + low);
    m_classes = classes;
    m_connections = connections.data();
    m_unknown = unknown.data();
    m_tags = tags.data();
    m_words = words;
    return true;
}

std::uint32_t CWordDictionary::Connection(std::uint32_t before, std::uint32_t behind) const
{
    return util::Load<std::uint16_t>(m_connections + (std::size_t{before} * (m_classes + 2) + behind) * sizeof(std::uint16_t));
}

template<class Take>
void CWordDictionary::FindAll(std::string_view text, std::size_t characters, Take take) const
{
    if (text.size() != characters * kCharacter)
        return;
    const std::span<const std::byte> words = m_words[characters - 1];
    const std::size_t size = SizeOfEntry(characters);
    const auto count = static_cast<std::uint32_t>(words.size() / size);
    // The first character tells for most words, and needs no call.
    const auto firstOf = [](const void* word) {
        const auto bytes = static_cast<const std::uint8_t*>(word);
        return bytes[0] << 16 | bytes[1] << 8 | bytes[2];
    };
    const int first = firstOf(text.data());
    const auto compare = [&](std::uint32_t i) {
        const std::byte* const word = &words[i * size] + kHead;
        const int difference = first - firstOf(word);
        return difference != 0 ? difference : std::memcmp(text.data() + kCharacter, word + kCharacter, text.size() - kCharacter);
    };
    const auto found = util::Bisect(count, compare);
    if (!found)
        return;
    // Only here are words checked: reading all of them would be half the time until a new process speaks.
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
    std::uint64_t UnknownCost(std::uint32_t wordClass) const
    {
        return std::uint64_t{util::Load<std::uint16_t>(m_dictionary.m_unknown + wordClass * sizeof(std::uint16_t))} * 10;
    }

    void AddKnownWords(std::size_t begin, bool isFigure)
    {
        for (std::size_t size = 1; size <= std::min(kLongestWord, m_text.size() - begin); ++size)
        {
            if (begin + size < m_text.size() && BeginsNoWord(m_text[begin + size].m_code))
                continue;
            const std::size_t known = m_candidates.size();
            const char* const first = m_text[begin].m_text.data();
            const std::string_view last = m_text[begin + size - 1].m_text;
            m_dictionary.FindAll({first, static_cast<std::size_t>(last.data() + last.size() - first)}, size,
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

    // The candidates there. An unknown word lasts until a known one begins, and may be of any class.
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
