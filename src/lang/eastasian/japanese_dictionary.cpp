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
        const std::size_t entry = SizeOfEntry(i + 1);
        if (!in.Take(std::uint64_t{counts[i]} * entry, words[i]))
            return false;
        for (std::size_t at = 0; at < words[i].size(); at += entry)
            if (static_cast<std::uint32_t>(words[i][at]) >= classes)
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
    const auto compare = [&](std::uint32_t i) { return std::memcmp(text.data(), &words[i * size] + kHead, text.size()); };
    const auto found = util::Bisect(count, compare);
    if (!found)
        return;
    const auto takeEntry = [&](std::uint32_t i) { take(static_cast<std::uint8_t>(words[i * size]), m_costs[static_cast<std::uint8_t>(words[i * size + 1])]); };
    takeEntry(*found);
    for (std::uint32_t i = *found; i > 0 && compare(i - 1) == 0; --i)
        takeEntry(i - 1);
    for (std::uint32_t i = *found + 1; i < count && compare(i) == 0; ++i)
        takeEntry(i);
}

std::vector<CWordDictionary::Word> CWordDictionary::Cut(std::span<const util::Character> text, std::uint32_t before, const std::vector<bool>& figures) const
{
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
    std::vector<Candidate> candidates;
    std::vector<Place> places(text.size());
    const auto unknownCost = [&](std::uint32_t wordClass) { return std::uint64_t{util::Load<std::uint16_t>(m_unknown + wordClass * sizeof(std::uint16_t))} * 10; };
    const auto count = [&] { return static_cast<std::uint32_t>(candidates.size()); };

    for (std::size_t begin = 0; begin < text.size(); ++begin)
    {
        Place& place = places[begin];
        place.first = count();
        for (std::size_t size = 1; size <= std::min(kLongestWord, text.size() - begin); ++size)
        {
            if (begin + size < text.size() && BeginsNoWord(text[begin + size].m_code))
                continue;
            const std::size_t known = candidates.size();
            const char* const first = text[begin].m_text.data();
            const std::string_view last = text[begin + size - 1].m_text;
            FindAll({first, static_cast<std::size_t>(last.data() + last.size() - first)}, size,
                    [&](std::uint8_t wordClass, std::uint32_t cost) { candidates.push_back({{begin, size, wordClass}, cost}); });
            // 100足 is no 百足, but 1月 is a month.
            const auto isCounted = [&](const Candidate& candidate) { return PartOfSpeech(candidate.word.word_class) == kNumber; };
            const auto isOther = [&](const Candidate& candidate) { return !isCounted(candidate) && PartOfSpeech(candidate.word.word_class) != kTime; };
            if (const auto same = candidates.begin() + static_cast<std::ptrdiff_t>(known); begin < figures.size() && figures[begin] && std::any_of(same, candidates.end(), isCounted))
                candidates.erase(std::remove_if(same, candidates.end(), isOther), candidates.end());
        }
        // A foreign name is rather one unknown noun than a row of short words: テルサンドロス. Only its first characters cost as much as others.
        if (IsKatakana(text[begin].m_code) && (begin == 0 || !IsKatakana(text[begin - 1].m_code)))
        {
            const std::size_t size = std::ranges::find_if_not(text.subspan(begin), IsKatakana, &util::Character::m_code) - text.begin() - static_cast<std::ptrdiff_t>(begin);
            if (size > kShortName)
                candidates.push_back({{begin, size, 0}, unknownCost(0) * (size + kShortName) / 2});
        }
        place.last = count();
        place.is_known = place.first != place.last;
    }

    // An unknown word lasts until a known one begins, and may be of any class.
    const auto candidatesAt = [&](std::size_t begin) {
        Place& place = places[begin];
        if (place.first == place.last)
        {
            std::size_t end = begin + 1;
            while (end < text.size() && !places[end].is_known)
                ++end;
            place.first = count();
            for (std::uint32_t c = 0; c < m_classes; ++c)
                candidates.push_back({{begin, end - begin, static_cast<std::uint8_t>(c)},
                                      unknownCost(c) * (end - begin)});
            place.last = count();
        }
        place.is_reached = true;
        return place;
    };

    const std::uint32_t sentenceBegin = m_classes, sentenceEnd = m_classes + 1;
    std::uint32_t best = kNone;
    std::uint64_t bestCost = std::numeric_limits<std::uint64_t>::max();
    for (std::size_t begin = 0; begin < text.size(); ++begin)
    {
        if (begin > 0 && !places[begin].is_reached)
            continue;
        const Place place = candidatesAt(begin);
        for (std::uint32_t i = place.first; i < place.last; ++i)
        {
            const Word word = candidates[i].word;
            if (begin == 0)
                candidates[i].way = Connection(before < m_classes ? before : sentenceBegin, word.word_class);
            const std::uint64_t cost = candidates[i].way + candidates[i].cost;
            const std::size_t end = begin + word.size;
            if (end == text.size())
            {
                // Of ways that cost the same, the later one wins; so it does below.
                if (const std::uint64_t whole = cost + Connection(word.word_class, sentenceEnd); whole <= bestCost)
                {
                    bestCost = whole;
                    best = i;
                }
                continue;
            }
            const Place next = candidatesAt(end);
            for (std::uint32_t j = next.first; j < next.last; ++j)
                if (const std::uint64_t way = cost + Connection(word.word_class, candidates[j].word.word_class); way <= candidates[j].way)
                {
                    candidates[j].way = way;
                    candidates[j].previous = i;
                }
        }
    }

    std::vector<Word> words;
    for (std::uint32_t i = best; i != kNone; i = candidates[i].previous)
        words.push_back(candidates[i].word);
    std::ranges::reverse(words);
    return words;
}

}
