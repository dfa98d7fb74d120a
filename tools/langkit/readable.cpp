#include "langkit/readable.h"

#include "util/ascii.h"

#include <algorithm>
#include <map>
#include <set>

namespace qlv::langkit {

using namespace datakit;

namespace {

// The first two are verdicts; the walks begin in the others.
enum State : std::uint16_t { Readable, Spelled, FromBegin, FromEnd, FirstFree };

// Every verdict against a word waits for the last byte: only then the whole of it is
// spelled.
class CReadableCompiler
{
public:
    explicit CReadableCompiler(const ReadableWords& words) : m_words(words), m_states(FirstFree)
    {
        const std::uint16_t free = AddWalk(FromBegin, words.beginnings, Spelled);
        std::vector<std::string> ends = words.ends;
        for (std::string& end : ends)
            std::ranges::reverse(end);
        AddWalk(FromEnd, ends, Readable);  // words without a vowel don't come here
        if (words.spelled_capitals > 1)
            AddShortCapitals(free);
        if (words.spells_letters)
        {
            const std::uint16_t letter = AddState();
            m_states[letter].by_byte = {{0, 0xFF, Spelled}};
            m_states[FromBegin].by_bytes_left.front().next = letter;
        }
        MergeEqualStates(m_states, FirstFree);
    }

    std::vector<AutomatonState> Take() { return std::move(m_states); }

private:
    // Letters beyond a to z count as vowels: most are, and nobody spells such words.
    bool IsVowel(int byte) const
    {
        return byte >= 0x80 || std::ranges::any_of(m_words.vowels, [&](const std::string& vowel) {
            return util::AsciiSmall(byte) == util::AsciiSmall<int>(static_cast<unsigned char>(vowel[0]));
        });
    }

    // Some words have only one letter, and no vowel: "V Praze" in Czech.
    bool IsReadLetter(int byte) const
    {
        return util::IsAsciiCapital(byte) && std::ranges::count(m_words.read_capitals, std::string(1, util::AsciiSmall(static_cast<char>(byte)))) > 0;
    }

    // Shows that the word isn't written in capitals.
    bool IsFree(int byte) const { return m_words.only_capitals && util::IsAsciiSmall(byte); }

    std::uint16_t AddState()
    {
        m_states.emplace_back();
        return static_cast<std::uint16_t>(m_states.size() - 1);
    }

    // `next` and `last` answer where a byte leads, and what it decides as the last.
    template<class Next, class Last>
    void SetArcs(std::uint16_t state, Next next, Last last)
    {
        const std::uint16_t atLast = AddState();
        m_states[state].by_bytes_left = {{1, 1, atLast}};
        for (int byte = 0; byte < 256; ++byte)
        {
            AppendArc(m_states[state], static_cast<std::uint8_t>(byte), {.next = next(byte)});
            AppendArc(m_states[atLast], static_cast<std::uint8_t>(byte), {.next = last(byte)});
        }
    }

    // Short words go another way from the beginning: as long as there are only capitals, they
    // will be spelled, but for those that are known. Others need a vowel, as "PhD" has none.
    void AddShortCapitals(std::uint16_t free)
    {
        struct Place { std::uint16_t more, last; };
        const std::string unknown = "-", unknownWithVowel = "-A";
        std::map<std::string, Place> places;  // by the letters read
        const auto add = [&](const std::string& read) {
            if (!places.contains(read))
                places[read] = {AddState(), AddState()};
        };
        add(unknown);
        add(unknownWithVowel);
        std::set<std::string> known;
        for (const std::string& word : m_words.read_capitals)
        {
            std::string capitals = word;
            std::ranges::transform(capitals, capitals.begin(), util::AsciiCapital<char>);
            for (std::size_t size = 0; size < capitals.size(); ++size)
                add(capitals.substr(0, size));
            known.insert(std::move(capitals));
        }
        add("");

        AutomatonState usual = m_states[FromBegin];
        usual.by_bytes_left.clear();  // for the last byte
        m_states[FromBegin].by_bytes_left.push_back({2, m_words.spelled_capitals, places[""].more});
        for (const auto& [read, place] : places)
        {
            const bool hadVowel = std::ranges::any_of(read, [&](char letter) { return IsVowel(static_cast<unsigned char>(letter)); });
            if (!read.empty())
                m_states[place.more].by_bytes_left = {{1, 1, place.last}};
            for (int byte = 0; byte < 256; ++byte)
            {
                const auto arc = static_cast<std::uint8_t>(byte);
                const bool isCapital = util::IsAsciiCapital(byte), hasVowel = hadVowel || IsVowel(byte);
                const std::string longer = read + static_cast<char>(byte);
                std::uint16_t next = hasVowel ? std::uint16_t{Readable} : free;
                if (isCapital)
                    next = places[places.contains(longer) ? longer : hasVowel ? unknownWithVowel : unknown].more;
                else if (read.empty())
                    next = std::ranges::find_if(usual.by_byte, [&](const AutomatonArc& usualArc) { return byte >= usualArc.low && byte <= usualArc.high; })->next;
                AppendArc(m_states[place.more], arc, {.next = next});
                const bool isRead = isCapital ? known.contains(longer) : hasVowel || (m_words.only_capitals_need_vowels && IsFree(byte));
                AppendArc(m_states[place.last], arc, {.next = isRead ? std::uint16_t{Readable} : std::uint16_t{Spelled}});
            }
        }
    }

    // Answers the state in which a vowel is all that a word needs.
    std::uint16_t AddWalk(std::uint16_t start, const std::vector<std::string>& clusters, std::uint16_t withoutVowel)
    {
        const std::uint16_t free = AddState();
        const auto isEnough = [&](int byte) { return IsVowel(byte) || (m_words.only_capitals_need_vowels && util::IsAsciiSmall(byte)); };
        const auto afterFree = [&](int byte) { return isEnough(byte) ? std::uint16_t{Readable} : free; };
        const auto lastFree = [&](int byte) { return isEnough(byte) ? std::uint16_t{Readable} : withoutVowel; };
        SetArcs(free, afterFree, lastFree);
        const std::uint16_t bad = AddState();
        SetArcs(bad, [&](int byte) { return IsFree(byte) ? afterFree(byte) : bad; },
                [&](int byte) { return IsFree(byte) ? lastFree(byte) : std::uint16_t{Spelled}; });

        std::map<std::string, std::uint16_t> places = {{"", start}};  // by the consonants read
        for (const std::string& cluster : clusters)
            for (std::size_t size = 1; size <= cluster.size(); ++size)
                if (const std::string read = cluster.substr(0, size); !places.contains(read))
                    places[read] = AddState();
        for (const auto& [begun, place] : places)
        {
            const std::string& read = begun;
            const std::uint16_t state = place;
            const bool isWhole = read.empty() || std::ranges::count(clusters, read) > 0;
            const auto next = [&](int byte) {
                if (IsFree(byte))
                    return afterFree(byte);
                if (IsVowel(byte))
                    return isWhole ? std::uint16_t{Readable} : bad;
                const int letter = util::AsciiSmall(byte);
                if (clusters.empty() || letter < 'a' || letter > 'z')
                    return state;
                const auto longer = places.find(read + static_cast<char>(letter));
                return longer == places.end() ? bad : longer->second;
            };
            const auto last = [&](int byte) {
                if (read.empty() && IsReadLetter(byte))
                    return std::uint16_t{Readable};
                return isWhole || IsFree(byte) || !IsVowel(byte) ? lastFree(byte) : std::uint16_t{Spelled};
            };
            SetArcs(state, next, last);
        }
        return free;
    }

    const ReadableWords& m_words;
    std::vector<AutomatonState> m_states;
};

}

std::vector<AutomatonState> CompileReadableWords(const ReadableWords& words)
{
    return CReadableCompiler(words).Take();
}

}
