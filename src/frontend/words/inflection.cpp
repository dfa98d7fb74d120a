#include "frontend/words/inflection.h"

#include "frontend/data/resources.h"
#include "util/letters.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace qlv::frontend {

namespace {

constexpr std::size_t kOver = 0;     // the state of a word that is over
constexpr std::size_t kOthers = 1;  // behind stems that nobody listed
constexpr std::size_t kLongOthers = 2;  // behind those of two syllables or more

constexpr std::size_t kLongestForm = 60;       // words beyond are no inflected ones
constexpr std::size_t kShortestOther = 2;  // letters of a stem that nobody listed
constexpr int kMostEndings = 100;          // one behind the other; more only a damaged file has

constexpr std::string_view kBehind = "behind ", kNames = "names";
constexpr std::string_view kSortedStems = "sorted stems";  // lines "word=respelled:section"

bool HoldsStems(std::string_view section)
{
    return section != "classes" && section != "before vowels" && section != "vowels" && !section.starts_with(kBehind);
}

std::string_view TakeLine(std::string_view& text)
{
    const std::string_view line = text.substr(0, text.find('\n'));
    text.remove_prefix(std::min(line.size() + 1, text.size()));
    return line;
}

char32_t Find(const std::map<char32_t, char32_t>& letters, char32_t letter)
{
    const auto found = letters.find(letter);
    return found == letters.end() ? letter : found->second;
}

}

// ---- The lines ----

std::uint32_t CInflection::Load(std::string_view text)
{
    CInflection loaded;
    std::string_view section;
    bool areSorted = true;  // and without marks
    for (std::uint32_t number = 1; !text.empty(); ++number)
    {
        const std::string_view line = TakeLine(text);
        const std::size_t stems = loaded.m_stems.size(), equals = std::min(line.find(" ="), line.size());
        if (line.starts_with('['))
        {
            section = line.substr(1, line.size() - 2);
            if (section == kSortedStems)  // the last one
                loaded.m_sorted_stems = std::exchange(text, {});
        }
        else if (!loaded.AddLine(section, line.substr(0, equals), line.substr(std::min(equals + 3, line.size()))))
            return number;
        areSorted &= loaded.m_stems.size() == stems;
    }
    if (!areSorted)
        for (Stem& stem : loaded.m_stems)  // now that all vowels are known
        {
            if (stem.respelled.empty())
                stem.respelled = stem.word;
            stem.word = util::TextOf(loaded.Plain(util::LettersOf(stem.word)));
        }
    if (!std::ranges::is_sorted(loaded.m_stems, {}, &Stem::word))
        std::ranges::stable_sort(loaded.m_stems, {}, &Stem::word);
    *this = std::move(loaded);
    return 0;
}

std::string CInflection::WithSortedStems(std::string_view text) const
{
    std::string sorted;
    for (bool areStems = false; !text.empty();)
    {
        const std::string_view line = TakeLine(text);
        if (line.starts_with('['))
            areStems = HoldsStems(line.substr(1, line.size() - 2));
        if (!areStems)
            sorted.append(line) += '\n';
    }
    std::vector<std::string_view> sections(m_endings.size());
    for (const auto& [name, state] : m_states)
        sections[state] = name;
    sorted.append("[").append(kSortedStems) += "]\n";
    for (const Stem& stem : m_stems)
    {
        sorted.append(stem.word) += '=';
        sorted.append(stem.respelled == stem.word ? "" : stem.respelled) += ':';
        sorted.append(stem.isName ? kNames : sections[stem.state]) += '\n';
    }
    return sorted;
}

// Nothing for a damaged line, nor for a stem that takes no endings.
std::optional<CInflection::Stem> CInflection::ReadStem(std::string_view line) const
{
    const std::size_t equals = std::min(line.find('='), line.size()), colon = line.find(':', equals);
    if (colon == line.npos)
        return {};
    const std::string_view section = line.substr(colon + 1);
    const bool isName = section == kNames;
    const auto state = m_states.find(isName ? "nouns" : section);
    if (state == m_states.end())
        return {};
    return Stem{std::string(line.substr(0, equals)), std::string(line.substr(equals + 1, colon - equals - 1)), state->second, isName};
}

bool CInflection::AddLine(std::string_view section, std::string_view left, std::string_view right)
{
    const std::u32string first = util::LettersOf(left), second = util::LettersOf(right);
    if (section == "classes" || section == "before vowels")
    {
        std::u32string letters = second;
        std::erase(letters, U' ');
        if (first.size() != 1 || letters.empty())
            return false;
        if (section == "classes")
            return m_classes.emplace(first[0], letters).second;
        return letters.size() == 1 && m_last.emplace(letters[0], first[0]).second;
    }
    if (section == "vowels")  // a = á â ā: stressed, long, and both
    {
        std::u32string marked = second;
        std::erase(marked, U' ');
        if (first.size() != 1 || (marked.size() != 1 && marked.size() != 3))
            return false;
        m_stressed[first[0]] = marked[0];
        if (marked.size() == 3)
            m_stressed[marked[1]] = marked[2];
        for (const char32_t letter : marked)
            m_plain[letter] = first[0];
        return true;
    }

    if (section.starts_with(kBehind))
    {
        const std::size_t state = StateNamed(section.substr(kBehind.size())), next = StateNamed(right);
        bool isGood = true;
        ForEachName(left, [&](std::string_view ending) { isGood &= AddEnding(m_endings[state], util::LettersOf(ending), next); });
        return isGood;
    }
    const bool isName = section == kNames;
    const std::size_t state = StateNamed(isName ? "nouns" : section);
    ForEachName(left, [&](std::string_view word) { m_stems.push_back({std::string(word), std::string(right), state, isName}); });
    return true;
}

// "(C)'lA", "y?A'rAk", or "_" for none.
bool CInflection::AddEnding(std::vector<Ending>& endings, std::u32string_view letters, std::size_t next) const
{
    const auto classOf = [&](char32_t letter) {
        const auto found = m_classes.find(letter);
        return found == m_classes.end() ? std::u32string(1, letter) : found->second;
    };

    Ending ending;
    ending.next = next;
    if (letters.starts_with(U'('))
    {
        if (letters.size() < 3 || letters[2] != U')')
            return false;
        ending.before = classOf(letters[1]);
        letters.remove_prefix(3);
    }
    std::optional<Ending> without;  // its optional letter
    for (std::size_t i = 0; i < letters.size(); ++i)
        if (letters[i] == U'\'')
        {
            ending.stress = ending.letters.size() + 1;
            if (without)
                without->stress = without->letters.size() + 1;
        }
        else if (letters[i] != U'_')
        {
            const bool isOptional = letters.substr(i + 1).starts_with(U'?');
            if (isOptional && without)
                return false;
            if (isOptional)
                without = ending;
            else if (without)
                without->letters.push_back(classOf(letters[i]));
            ending.letters.push_back(classOf(letters[i]));
            i += isOptional;
        }
    endings.push_back(std::move(ending));
    if (without)
        endings.push_back(std::move(*without));
    return true;
}

std::size_t CInflection::StateNamed(std::string_view name)
{
    if (const auto known = m_states.find(name); known != m_states.end())
        return known->second;
    m_endings.emplace_back();
    return m_states.emplace(name, m_endings.size() - 1).first->second;
}

// ---- The words ----

std::u32string CInflection::Plain(std::u32string_view word) const
{
    std::u32string plain(word);
    for (char32_t& letter : plain)
        letter = Find(m_plain, letter);
    return plain;
}

std::vector<CInflection::Stem> CInflection::StemsNamed(std::u32string_view word) const
{
    const std::string wanted = util::TextOf(word);
    if (m_sorted_stems.empty())
    {
        const auto found = std::ranges::equal_range(m_stems, wanted, {}, &Stem::word);
        return {found.begin(), found.end()};
    }
    const auto lineAt = [this](std::size_t begin) { return m_sorted_stems.substr(begin, m_sorted_stems.find('\n', begin) - begin); };
    const auto wordOf = [](std::string_view line) { return line.substr(0, line.find('=')); };
    std::size_t low = 0, high = m_sorted_stems.size();  // where lines begin
    while (low < high)
    {
        const std::size_t middle = low + (high - low) / 2;
        const std::size_t begin = middle == 0 ? 0 : std::max(m_sorted_stems.rfind('\n', middle - 1) + 1, low);
        if (const std::string_view line = lineAt(begin); wordOf(line) < wanted)
            low = std::min(begin + line.size() + 1, high);
        else
            high = begin;
    }
    std::vector<Stem> stems;
    while (low < m_sorted_stems.size())
    {
        const std::string_view line = lineAt(low);
        if (wordOf(line) != wanted)
            break;
        if (std::optional<Stem> stem = ReadStem(line))
            stems.push_back(std::move(*stem));
        low += line.size() + 1;
    }
    return stems;
}

// Marks the last vowel before `end`.
void CInflection::Stress(std::u32string& word, std::size_t end) const
{
    for (std::size_t at = std::min(end, word.size()); at-- > 0;)
        if (const auto vowel = m_stressed.find(word[at]); vowel != m_stressed.end())
        {
            word[at] = vowel->second;
            return;
        }
}

// Tries endings one behind the other; the first way to the end of the word counts.
class CInflection::CWalk
{
public:
    CWalk(const CInflection& inflection, std::u32string_view word)
        : m_inflection(inflection), m_word(word), m_failed(inflection.m_endings.size() * (word.size() + 1))
    {
    }

    // `endings` stand before.
    bool Reaches(std::size_t state, std::size_t at, int endings = 0)
    {
        if (state == kOver)
            return at == m_word.size();
        if (m_failed[Place(state, at)] || endings == kMostEndings)
            return false;
        m_failed[Place(state, at)] = true;  // nor does a way that comes back
        for (const Ending& ending : m_inflection.m_endings[state])
            if (Fits(ending, at) && Reaches(ending.next, at + ending.letters.size(), endings + 1))
            {
                if (ending.stress != 0)
                    stress = at + ending.stress - 1;  // the first of several is set last
                return true;
            }
        return false;
    }

    std::optional<std::size_t> stress;  // the vowel before this place has it

private:
    std::size_t Place(std::size_t state, std::size_t at) const { return state * (m_word.size() + 1) + at; }

    bool Fits(const Ending& ending, std::size_t at) const
    {
        if (ending.letters.size() > m_word.size() - at || (!ending.before.empty() && (at == 0 || ending.before.find(m_word[at - 1]) == ending.before.npos)))
            return false;
        return std::ranges::equal(ending.letters, m_word.substr(at, ending.letters.size()),
                                  [](const std::u32string& choices, char32_t letter) { return choices.find(letter) != choices.npos; });
    }

    const CInflection& m_inflection;
    std::u32string_view m_word;
    std::vector<bool> m_failed;
};

// By the longest listed stem; empty for none. `longest` letters stand before an apostrophe.
std::u32string CInflection::RespellKnown(std::u32string_view word, std::size_t longest, bool isName) const
{
    const std::u32string plain = Plain(word);
    const auto isVowel = [&](char32_t letter) { return m_stressed.contains(letter); };
    CWalk walk(*this, plain);
    for (std::size_t size = longest; size > 0; --size)
    {
        std::u32string stem = plain.substr(0, size);
        const char32_t last = stem.back();
        for (const bool isSoftened : {false, true})
        {
            if (isSoftened && (size == word.size() || !isVowel(plain[size]) || (stem.back() = Find(m_last, last)) == last))
                continue;
            for (const Stem& known : StemsNamed(stem))
                if ((!known.isName || (isName && size == longest)) && walk.Reaches(known.state, size))
                {
                    std::u32string respelled = util::LettersOf(known.respelled.empty() ? known.word : known.respelled);
                    if (isSoftened && !respelled.empty())
                        respelled.back() = last;
                    const bool hasStress = std::ranges::any_of(respelled, [&](char32_t letter) { return m_plain.contains(letter) && !m_stressed.contains(letter); });
                    const std::size_t stress = walk.stress ? respelled.size() + *walk.stress - size : 0;
                    respelled += word.substr(size);
                    if (walk.stress && !hasStress)
                        Stress(respelled, stress);
                    return respelled;
                }
        }
    }
    return {};
}

bool CInflection::Knows(std::string_view text) const
{
    const std::u32string word = util::LettersOf(text);
    return word.size() <= kLongestForm && !RespellKnown(word, word.size(), true).empty();
}

std::string CInflection::Respell(std::string_view text, bool isName) const
{
    std::u32string word = util::LettersOf(text);
    const std::size_t longest = std::min(word.find(U'\''), word.size());
    std::erase(word, U'\'');
    if (word.size() > kLongestForm)
        return util::TextOf(word);
    if (const std::u32string known = RespellKnown(word, longest, isName); !known.empty())
        return util::TextOf(known);

    const std::u32string plain = Plain(word);
    CWalk walk(*this, plain);
    std::size_t syllables = 0;
    for (std::size_t size = 1; size <= longest; ++size)
    {
        syllables += m_stressed.contains(plain[size - 1]);
        const bool isStem = size == longest || (syllables > 0 && size >= kShortestOther);
        if (isStem && (walk.Reaches(kOthers, size) || (syllables > 1 && walk.Reaches(kLongOthers, size))))
        {
            if (walk.stress)
                Stress(word, *walk.stress);
            break;
        }
    }
    return util::TextOf(word);
}

}
