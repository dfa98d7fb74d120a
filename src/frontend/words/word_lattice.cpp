/*
 * Splits the run into units, lists the dictionary words that may begin at each unit, and links
 * them from left to right into the chain with the highest sum. Each candidate remembers the one
 * before it, so the chain is read back from its last word and turned round before words are made.
 * One search needs a candidate wherever another ends inside the run; the other carries stretches
 * of unknown units along at a price. Candidates point at one another inside one vector, so the
 * listing must be over before the linking begins.
 */
#include "frontend/words/word_lattice.h"

#include "util/ascii.h"
#include "util/characters.h"

#include <algorithm>
#include <bit>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::frontend {

namespace {

// Compared exactly, which works because a float holds this whole number without rounding.
constexpr float kNotReached = -65535;
// The first unit of an unknown stretch costs 15 and each further one 5, so three in a row cost 25.
constexpr float kUnknownWord = -15, kUnknownCharacter = -5;  // where they are kept

// Written beside Chinese characters to tell their tones.
constexpr std::string_view kToneMarks[] = {"ˊ", "ˇ", "ˋ", "˙"};

struct Unit
{
    // Byte offsets into m_run_text. They are kept apart from the text, which is in small letters
    // for syllables and needn't match the run's bytes.
    std::size_t begin = 0, end = 0;  // in the run
    std::string text = {};           // as the dictionary writes it
};

// What the dictionary tells of a word: its length, the number of its parts of speech, for each
// of them the number and the score, and a pronunciation.
//
//     "2 1 1A BFC00000 k a0 n"
class CEntry
{
public:
    explicit CEntry(std::string_view leaf) : m_leaf(leaf) {}

    // The size is tested first because Length() and Parts() read characters 0 and 2 unchecked.
    // With one part of speech the leaf needs 4 + 12 = 16 characters.
    bool IsSound() const { return m_leaf.size() >= kHead && Length() > 0 && m_leaf.size() >= kHead + kPart * Parts(); }
    std::size_t Length() const { return Count(0); }
    std::size_t Parts() const { return Count(2); }
    std::uint8_t Part(std::size_t i) const { return static_cast<std::uint8_t>(Hex(kHead + kPart * i, 2)); }
    // The eight digits are the bits of the float, not its value: BFC00000 is -1.5.
    float Score(std::size_t i) const { return std::bit_cast<float>(Hex(kHead + kPart * i + 3, 8)); }
    std::string_view Pronunciation() const
    {
        // A sound entry may end before this point: without parts 4 characters are enough, but
        // begin is 6. substr throws beyond the end, so begin is held to the size and the answer is
        // empty.
        const std::size_t begin = Parts() > 0 ? kHead + 1 + kPart * Parts() : kHead + 2;
        return m_leaf.substr(std::min(begin, m_leaf.size()));
    }

private:
    static constexpr std::size_t kHead = 4, kPart = 12;

    // One character, so counts above 9 don't come from digits. A character below '0' wraps round:
    // a blank gives 32 - 48 = -16, thus 240, and IsSound() then wants 2884 characters.
    std::size_t Count(std::size_t at) const { return static_cast<std::uint8_t>(m_leaf[at] - '0'); }

    std::uint32_t Hex(std::size_t at, std::size_t digits) const
    {
        std::uint32_t value = 0;
        for (const char c : m_leaf.substr(at, digits))
        {
            // A character that is no hex digit counts as 0, so a damaged entry gives a wrong
            // number but no failure.
            const int digit = util::IsAsciiDigit(c) ? c - '0' : c >= 'A' && c <= 'F' ? c - 'A' + 10 : c >= 'a' && c <= 'f' ? c - 'a' + 10 : 0;
            value = value << 4 | static_cast<std::uint32_t>(digit);
        }
        return value;
    }

    std::string_view m_leaf;
};

// A word that may stand at a place.
struct Candidate
{
    std::size_t begin = 0, end = 0;      // in units
    std::uint8_t word_class = 0;
    float score = 0;
    std::string_view pronunciation = {};
    // Points into m_candidates; null where no known word comes before in this run.
    const Candidate* before = nullptr;   // on the best way here
    float sum = kNotReached;             // of that way

    bool IsReached() const { return sum != kNotReached; }
};

class CWordLattice
{
public:
    CWordLattice(CUtterance& utterance, const _sTypeParameterForAddNewWords& run, const CDecisionTree& dictionary, const LatticeSettings& settings)
        : m_utterance(utterance), m_run(run), m_dictionary(dictionary), m_settings(settings) {}

    // Meant for one call on each object, since the steps append to the lists. Words are made last,
    // so a failure leaves the utterance as it was.
    std::uint32_t Process()
    {
        if (!ReadUnits())
            return kRunBadByte;
        if (const std::uint32_t result = FindCandidates())
            return result;
        AddWords(m_settings.keeps_unknown ? SearchWithUnknown() : Search());
        return 0;
    }

private:
    std::size_t Units() const { return m_units.size(); }
    // The place must be below Units(), as the entry behind it is read too. Two equal neighbours in
    // m_first give an empty span.
    std::span<Candidate> At(std::size_t place) { return std::span(m_candidates).subspan(m_first[place], m_first[place + 1] - m_first[place]); }

    bool ReadUnits()
    {
        const std::string_view text = m_run.m_run_text;
        for (std::size_t at = 0; at < text.size();)
        {
            if (m_settings.units == RunUnits::Syllables)
            {
                // Leading and repeated blanks make no units: "  AB  c" gives "ab" from 2 to 4 and
                // "c" from 6 to 7.
                if (text[at] == ' ')
                {
                    ++at;
                    continue;
                }
                const std::size_t end = std::min(text.find(' ', at), text.size());
                m_units.push_back({at, end, util::SmallLetters(text.substr(at, end - at))});
                at = end;
                continue;
            }
            const std::size_t size = util::FirstCharacter(text.substr(at)).m_text.size();
            // With size 0 the position would never move on, so the whole run is refused.
            if (size == 0)
                return false;
            m_units.push_back({at, at + size, std::string(text.substr(at, size))});
            at += size;
        }
        return true;
    }

    // Lists what may begin at each place, longest first.
    std::uint32_t FindCandidates()
    {
        // One more than the longest word, so that an empty unit can stand behind even that one.
        std::vector<TreeFeature> window(m_settings.longest_word + 1, "");
        for (std::size_t place = 0; place < Units(); ++place)
        {
            m_first.push_back(m_candidates.size());
            const std::size_t most = std::min(m_settings.longest_word, Units() - place);
            std::ranges::fill(window, TreeFeature(""));
            for (std::size_t i = 0; i < most; ++i)
                window[i] = m_units[place + i].text.c_str();

            // The tree can't pass an empty unit: it answers the longest word before that.
            bool isKnown = false;
            // Each answer shortens the window for the next question. If words of 3 and 2 units
            // begin here, the first answer is 3, the window is cut to 2, the second answer is 2,
            // and with 1 unit left the tree finds nothing.
            for (std::size_t length = most; length > 0;)
            {
                window[length] = "";
                std::string_view leaf;
                const std::uint32_t result = m_dictionary.Do(leaf, window);
                if (result != 0 && result != kTreeNoDecision)
                    return result;
                const CEntry entry(leaf);
                // An entry longer than the window would reach behind the last unit. As the length
                // is also above 0, each round gets shorter and the loop ends.
                if (result != 0 || !entry.IsSound() || entry.Length() > length)
                    break;
                if (MayBegin(place) && MayBegin(place + entry.Length()))
                    AddCandidates(place, entry);
                isKnown = true;
                length = entry.Length() - 1;
            }
            // A single unit keeps the chain from breaking here. With keeps_unknown,
            // SearchWithUnknown pays for such gaps itself.
            if (!isKnown && !m_settings.keeps_unknown)
                AddUntagged(place, 1, {});
        }
        // One more entry, so that At() finds the end of the last place.
        m_first.push_back(m_candidates.size());
        return 0;
    }

    bool MayBegin(std::size_t place) const
    {
        // Both ends of the run are allowed before the units are touched, which also keeps the two
        // indexes in range.
        return !m_settings.belong_together || place == 0 || place >= Units() || !m_settings.belong_together(m_units[place - 1].text, m_units[place].text);
    }

    void AddCandidates(std::size_t place, const CEntry& entry)
    {
        std::string_view pronunciation = entry.Pronunciation();
        // remove_suffix on an empty view is undefined, and a word may have no pronunciation.
        if (m_settings.is_padded && !pronunciation.empty())
            pronunciation.remove_suffix(1);
        // One candidate for each part of speech, all over the same units: the pair scores then
        // choose the class.
        for (std::size_t i = 0; i < entry.Parts(); ++i)
        {
            // The cast turns numbers below 16 into large ones, so one comparison catches both
            // sides: 3 becomes 243, and 99 becomes 83.
            const auto wordClass = static_cast<std::uint8_t>(entry.Part(i) - kFirstWordClass);
            if (wordClass < m_settings.first.size())
                m_candidates.push_back({place, place + entry.Length(), wordClass, entry.Score(i), pronunciation});
            else
                AddUntagged(place, entry.Length(), pronunciation);
        }
        if (entry.Parts() == 0)
            AddUntagged(place, entry.Length(), pronunciation);
    }

    void AddUntagged(std::size_t place, std::size_t length, std::string_view pronunciation)
    {
        // The function must be set, and its class must be below first.size(), since it is used as
        // an index into both score tables.
        const UntaggedWord word = m_settings.untagged(length);
        m_candidates.push_back({place, place + length, word.word_class, word.score, pronunciation});
    }

    float ScoreOfFirst(const Candidate& candidate) const
    {
        // Read before AddWords runs, so this is still the word in front of the run.
        const CWord* const last = m_utterance.m_words.m_last;
        return m_settings.continues_sentence && last ? ScoreOfPair(last->m_pos_class, candidate.word_class) : m_settings.first[candidate.word_class];
    }

    // Words that others made may have any class.
    float ScoreOfPair(std::uint8_t before, std::uint8_t wordClass) const
    {
        const std::size_t classes = m_settings.first.size();
        // The table needs classes * classes scores. With three classes, class 1 behind class 0 is
        // at 0 * 3 + 1 = 1.
        return before < classes ? m_settings.pairs[before * classes + wordClass] : m_settings.first[wordClass];
    }

    // Whether the way to `candidate` over `before` is the best so far.
    bool Link(const Candidate& before, Candidate& candidate) const
    {
        const float sum = before.sum + candidate.score + ScoreOfPair(before.word_class, candidate.word_class);
        // The first link is taken whatever its sum; later ones must be better, so of equal ways
        // the first stays.
        if (candidate.before && sum <= candidate.sum)
            return false;
        candidate.before = &before;
        candidate.sum = sum;
        return true;
    }

    // Something begins at every place. Answers the last word of the best way.
    const Candidate* Search()
    {
        const Candidate* last = nullptr;
        // A word has at least one unit, so links lead to later places and a candidate's sum is
        // final when its turn comes.
        for (std::size_t place = 0; place < Units(); ++place)
            for (Candidate& candidate : At(place))
            {
                if (place == 0)
                    candidate.sum = candidate.score + ScoreOfFirst(candidate);
                // No chain of words ends where this one begins, so it can't be part of a way.
                if (!candidate.IsReached())
                    continue;
                if (candidate.end < Units())
                    for (Candidate& follower : At(candidate.end))
                        Link(candidate, follower);
                else if (!last || candidate.sum > last->sum)
                    last = &candidate;
            }
        return last;
    }

    // Unknown words cost much, but belong to the way. Short words that they hold by chance cost more.
    const Candidate* SearchWithUnknown()
    {
        struct Way
        {
            const Candidate* last = nullptr;  // word that is known
            float sum = kNotReached;
        };
        const auto better = [](const Way& one, const Way& other) { return other.sum > one.sum ? other : one; };
        // The best ways to each place, by whether the unit before it is known.
        std::vector<Way> known(Units() + 1), unknown(Units() + 1);
        // The empty way; every other sum grows from it.
        known[0].sum = 0;
        for (std::size_t place = 0; place < Units(); ++place)
        {
            const Way way = better(known[place], unknown[place]);
            for (Candidate& candidate : At(place))
            {
                // A gap has no class here: the pair is scored with the last known word, even if
                // unknown units lie between.
                const float sum = way.sum + candidate.score + (way.last ? ScoreOfPair(way.last->word_class, candidate.word_class) : ScoreOfFirst(candidate));
                // Link() may already have given it a way from the word directly before, which
                // stays unless this one is better.
                if (!candidate.IsReached() || sum > candidate.sum)
                {
                    candidate.before = way.last;
                    candidate.sum = sum;
                }
                known[candidate.end] = better(known[candidate.end], {&candidate, candidate.sum});
                // known[] keeps one way for each place, but a word with a lower sum may pair
                // better with the follower, so each is tried. At(Units()) would read behind
                // m_first.
                if (candidate.end < Units())
                    for (Candidate& follower : At(candidate.end))
                        Link(candidate, follower);
            }
            // Either the gap goes on, or it opens behind a known word. Five units with a known
            // word of score -1 in the middle, and -5 for its class, cost 20 + 6 + 15 = 41, but 35
            // as one gap, so the word is swallowed.
            unknown[place + 1] = better({unknown[place].last, unknown[place].sum + kUnknownCharacter},
                                        {known[place].last, known[place].sum + kUnknownWord});
        }
        // Unknown units behind this word are added by AddWords; null means that nothing known is
        // on the way.
        return better(known.back(), unknown.back()).last;
    }

    void AddWords(const Candidate* last)
    {
        std::vector<const Candidate*> way;
        for (; last; last = last->before)
            way.push_back(last);

        std::size_t place = 0;
        for (auto candidate = way.rbegin(); candidate != way.rend(); ++candidate)
        {
            // Fills the gap between two known words. The ways of Search() have none.
            AddUnknown(place, (*candidate)->begin);
            AddWord(**candidate);
            place = (*candidate)->end;
        }
        AddUnknown(place, Units());
    }

    void AddUnknown(std::size_t begin, std::size_t end)
    {
        if (m_settings.keeps_unknown && begin < end)
            AddWord({begin, end, m_settings.untagged(end - begin).word_class});
    }

    void AddWord(const Candidate& candidate)
    {
        const std::size_t begin = m_units[candidate.begin].begin, end = m_units[candidate.end - 1].end;
        const std::string_view text = m_run.m_run_text.substr(begin, end - begin);
        // Left out only now: in Search() a blank is a candidate like others, and its class counts
        // for the word behind it.
        if (text == " " || std::ranges::find(kToneMarks, text) != std::end(kToneMarks))
            return;
        CWord& word = AddNewWord(m_utterance, m_run, begin, end);
        word.m_pos_class = candidate.word_class;
        word.m_pos = static_cast<std::uint8_t>(candidate.word_class + kFirstWordClass);
        word.m_pronunciation = candidate.pronunciation;
        if (m_settings.units == RunUnits::Syllables)
        {
            // Built anew from the units, so several blanks between two syllables still give one
            // "_".
            word.m_text.clear();
            for (std::size_t i = candidate.begin; i < candidate.end; ++i)
                word.m_text.append(i > candidate.begin ? "_" : "").append(m_units[i].text);
        }
    }

    CUtterance& m_utterance;
    const _sTypeParameterForAddNewWords& m_run;
    const CDecisionTree& m_dictionary;
    const LatticeSettings& m_settings;

    std::vector<Unit> m_units;
    std::vector<Candidate> m_candidates;  // by place; they stay where they are once all are found
    // With 2, 0 and 1 candidates at three places it holds 0, 2, 2, 3.
    std::vector<std::size_t> m_first;     // of each place, and where the last one ends
};

}

std::uint32_t AddDictionaryWords(CUtterance& utterance, const _sTypeParameterForAddNewWords& run, const CDecisionTree& dictionary,
                                 const LatticeSettings& settings)
{
    // Tested before the run is read; a run of no tokens is refused as well.
    if (run.m_run_words != 1)
        return kRunOfSeveralTokens;
    return CWordLattice(utterance, run, dictionary, settings).Process();
}

}
