/*
 * Chooses sentences one by one, each time the one that adds most new sounds for its length. Lines
 * are read and reduced to their Hangul syllables, and VisitSeams turns these into numbers for the
 * syllables and for the places where two meet. The set of numbers met so far is what links one
 * choice to the next.
 */
#include "koreanvoice/reading_text.h"

#include "util/characters.h"
#include "util/hangul.h"

#include <algorithm>
#include <charconv>
#include <queue>
#include <unordered_set>

namespace qlv::koreanvoice {

namespace {

struct Line
{
    std::string text;
    std::u32string syllables;  // with a blank for whatever else stands between them
    double weight = 0;
};

// Empty for a text that isn't a sentence of readable length, mostly in Hangul.
std::u32string SyllablesOf(std::string_view text)
{
    constexpr std::size_t kShortest = 8, kLongest = 60;
    std::u32string syllables;
    std::size_t others = 0;
    for (std::string_view rest = text; !rest.empty();)
    {
        const util::Character character = util::FirstCharacter(rest);
        if (character.m_text.empty())
            return {};
        // An empty character can't be skipped, so such a text is dropped as a whole above.
        rest.remove_prefix(character.m_text.size());
        if (util::IsSyllable(character.m_code))
            syllables += character.m_code;
        else
        {
            // Other signs may make up a tenth at most, blanks included in the total. A closing '?'
            // or '!' is such a sign too, so a question needs 10 places rather than 8.
            others += character.m_code != ' ' && character.m_code != '.' && character.m_code != ',';
            if (!syllables.empty() && syllables.back() != ' ')
                syllables += ' ';
        }
    }
    const bool isSentence = text.ends_with('.') || text.ends_with('?') || text.ends_with('!');
    return isSentence && others * 10 <= syllables.size() && syllables.size() >= kShortest && syllables.size() <= kLongest ? syllables : std::u32string();
}

std::vector<Line> ReadLines(std::string_view text)
{
    std::vector<Line> lines;
    while (!text.empty())
    {
        const std::string_view line = text.substr(0, text.find('\n'));
        // The last line may have no line break, and then there is one character less to remove.
        text.remove_prefix(std::min(line.size() + 1, text.size()));
        const std::size_t tab = line.find('\t');
        if (tab == line.npos)
            continue;
        Line read{std::string(line.substr(0, tab)), SyllablesOf(line.substr(0, tab))};
        // A weight that can't be read stays 0, and the line is kept.
        std::from_chars(line.data() + tab + 1, line.data() + line.size(), read.weight);
        if (!read.syllables.empty())
            lines.push_back(std::move(read));
    }
    return lines;
}

// The final of a syllable, and the initial and the vowel of the next one, are what a sound hears
// of its neighbours.
template<class Visit>
void VisitSeams(std::u32string_view syllables, Visit visit)
{
    constexpr std::uint32_t kFinals = 28;
    std::uint32_t before = 0;
    for (const char32_t syllable : syllables)
    {
        // Syllables count from 1 so that 0 is free for the blank.
        const std::uint32_t code = syllable == ' ' ? 0 : syllable - util::kFirstSyllable + 1;
        // The upper half holds what came before, the lower half the initial and vowel. Codes 1 to
        // 28 differ only in their final and all give 1, code 29 gives 2 and the blank gives 0.
        visit(before << 16 | (code + kFinals - 1) / kFinals);
        // The top bit keeps whole syllables apart from seams, which never reach it: 588 is the
        // largest value of `before`.
        visit(std::uint32_t{1} << 31 | code);
        // Drops the initial: 가 (code 1) and 나 (code 1177) both leave 1.
        before = code == 0 ? 0 : (code - 1) % (kFinals * 21) + 1;  // its vowel and final
    }
}

}

std::vector<std::string> ChooseSentences(std::string_view text, std::size_t count)
{
    constexpr double kEveryday = 10;
    const std::vector<Line> lines = ReadLines(text);
    std::unordered_set<std::uint32_t> met;
    const auto gainOf = [&met](const Line& line) {
        std::unordered_set<std::uint32_t> fresh;
        VisitSeams(line.syllables, [&](std::uint32_t seam) {
            if (!met.contains(seam))
                fresh.insert(seam);
        });
        // Each character brings two numbers at most, so the first part stays below 2 and the bonus
        // of 10 puts all everyday sentences before the others. The added 5 keeps very short
        // sentences from winning by their length alone.
        return static_cast<double>(fresh.size()) / static_cast<double>(line.syllables.size() + 5) + (line.weight > kEveryday ? kEveryday : 0);
    };

    // A gain only falls while others are chosen: who still leads after a new look is the best.
    std::priority_queue<std::pair<double, std::size_t>> queue;
    for (std::size_t i = 0; i < lines.size(); ++i)
        queue.emplace(gainOf(lines[i]), i);
    std::vector<std::string> chosen;
    while (chosen.size() < count && !queue.empty())
    {
        // The stored gain may be out of date. It is computed anew, and if the next one in the
        // queue now promises more, the line goes back with its true gain.
        const std::size_t best = queue.top().second;
        queue.pop();
        const double gain = gainOf(lines[best]);
        if (!queue.empty() && gain < queue.top().first)
        {
            queue.emplace(gain, best);
            continue;
        }
        // A line without new sounds can still be chosen, if the count asks for more than the
        // better ones fill.
        VisitSeams(lines[best].syllables, [&met](std::uint32_t seam) { met.insert(seam); });
        chosen.push_back(lines[best].text);
    }
    return chosen;
}

}
