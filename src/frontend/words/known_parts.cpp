#include "frontend/words/known_parts.h"

#include "frontend/data/resources.h"
#include "util/ascii.h"
#include "util/characters.h"

#include <algorithm>
#include <array>
#include <limits>
#include <optional>
#include <utility>

namespace qlv::frontend {

namespace {

using Names = CKnownParts::Names;

Names PhonemesIn(std::string_view text)
{
    Names names;
    ForEachName(text, [&](std::string_view name) { names.emplace_back(name); });
    return names;
}

bool HasStress(std::string_view name) { return name.size() > 1 && util::IsAsciiDigit(name.back()); }
std::string_view WithoutStress(std::string_view name) { return name.substr(0, name.size() - HasStress(name)); }

// Of a word, and not only what others leave of it.
bool HasMainStress(const Names& names)
{
    return std::ranges::any_of(names, [](const std::string& name) { return HasStress(name) && (name.back() == '1' || name.back() == '3'); });
}

void Append(Names& names, const Names& more) { names.insert(names.end(), more.begin(), more.end()); }

Names WithStresses(Names names, const std::map<std::string, std::string, std::less<>>& stresses)
{
    for (std::string& name : names)
        if (const auto found = HasStress(name) ? stresses.find(name.substr(name.size() - 1)) : stresses.end(); found != stresses.end())
            name.replace(name.size() - 1, 1, found->second);
    return names;
}

std::string_view KeyOf(const std::string& text) { return text; }
template<class Value>
std::string_view KeyOf(const std::pair<const std::string, Value>& entry) { return entry.first; }

template<class Table>
bool AnyBeginsWith(const Table& table, std::string_view letters)
{
    const auto near = table.lower_bound(letters);
    return near != table.end() && KeyOf(*near).starts_with(letters);
}

bool IsVowelLetter(char letter) { return std::string_view("aeiouy").find(letter) != std::string_view::npos; }

}

// ---- The rules ----

std::uint32_t CKnownParts::Load(const CBlock& text)
{
    constexpr std::string_view kWords = "[words]\n";

    CKnownParts parts;
    std::string_view rest = text.Text(), section;
    std::uint32_t number = 1;
    for (; !rest.starts_with(kWords); ++number)
    {
        const std::size_t end = rest.find('\n');
        if (end == rest.npos)
            return number;
        const std::string_view line = rest.substr(0, end);
        rest.remove_prefix(end + 1);
        if (line.starts_with('['))
            section = line;
        else if (!parts.AddLine(section, line))
            return number;
    }
    for (auto& [letters, endings] : parts.m_endings)
        for (Ending& ending : endings)
            ending.has_vowel = !ending.names.empty() && parts.IsVowel(ending.names.front());
    rest.remove_prefix(kWords.size());
    if (!rest.empty() && !parts.m_words.Load(text.Part(text.size() - rest.size(), rest.size())))
        return number;
    *this = std::move(parts);
    return 0;
}

bool CKnownParts::AddLine(std::string_view section, std::string_view line)
{
    const std::size_t equals = std::min(line.find(" ="), line.size());
    const Names left = PhonemesIn(line.substr(0, equals));
    Names right = PhonemesIn(line.substr(std::min(equals + 2, line.size())));

    const std::pair<std::string_view, std::set<std::string, std::less<>>*> lists[] = {
        {"[vowels]", &m_vowels}, {"[no parts]", &m_never}, {"[linked]", &m_need_link}, {"[before verbs]", &m_before_verbs}, {"[voiced]", &m_voiced}};
    for (const auto& [title, list] : lists)
        if (section == title)
        {
            list->insert(left.begin(), left.end());
            return right.empty();
        }
    if (left.empty() || left.size() > 2)
        return false;
    if (section == "[endings]" || section == "[suffixes]" || section == "[between]")
    {
        AddEnding(left, std::move(right), section == "[between]" ? Begins : section == "[suffixes]" ? HasSuffix : Ends);
        return true;
    }
    if (section == "[inside words]" && right.size() == 1 && left.size() == 1)
        return m_inside.emplace(left[0], right[0]).second;
    if (section == "[inside words]")
    {
        m_last_inside.push_back({left.front(), left.back(), std::move(right)});
        return left.size() == 2 && m_last_inside.back().instead.size() == 1;
    }
    if (section == "[before vowels]" || section == "[before consonants]")
    {
        (section == "[before vowels]" ? m_before_vowels : m_before_consonants).push_back({left.front(), left.back(), std::move(right)});
        return left.size() == 2;
    }
    if (section == "[melting]")
        return left.size() == 2 && !right.empty() && m_melting.emplace(std::pair(left[0], left[1]), std::move(right)).second;
    if (left.size() != 1)
        return false;
    if (section == "[beginnings]")
        return m_beginnings.emplace(left[0], std::move(right)).second;
    if (section == "[spelled before vowels]")
        return !right.empty() && m_spelled.emplace(left[0], std::move(right)).second;
    Stresses* const stresses = section == "[first part]" ? &m_first : section == "[short first part]" ? &m_short_first : section == "[last part]" ? &m_last : section == "[behind beginnings]" ? &m_behind : nullptr;
    return stresses && right.size() < 2 && stresses->emplace(left[0], right.empty() ? "" : right[0]).second;
}

void CKnownParts::AddEnding(const Names& left, Names right, State next)
{
    Ending ending = {left.size() == 2 ? left[0] : "", std::move(right), "", next};
    if (!ending.names.empty() && util::IsAsciiDigit(ending.names.back()[0]))
    {
        ending.stress = ending.names.back();
        ending.names.pop_back();
    }
    m_endings[left.back()].push_back(std::move(ending));
}

bool CKnownParts::IsVowel(std::string_view name) const { return m_vowels.contains(WithoutStress(name)); }

bool CKnownParts::HasOneSyllable(const Names& names) const
{
    return std::ranges::count_if(names, [&](const std::string& name) { return IsVowel(name); }) == 1;
}

CKnownParts::Names CKnownParts::InFirstPart(Names names) const
{
    // "under" leans on other words, but not in "underlag".
    if (std::ranges::none_of(names, HasStress))
        if (const auto vowel = std::ranges::find_if(names, [&](const std::string& name) { return m_vowels.contains(name); }); vowel != names.end())
            *vowel += '1';
    const bool isShort = !m_short_first.empty() && HasOneSyllable(names);
    return WithStresses(std::move(names), isShort ? m_short_first : m_first);
}

// Consonants and vowels are written otherwise before some endings.
bool CKnownParts::MayRespell(std::string_view letters, const Ending& ending) const
{
    return ending.instead.empty() && letters.size() >= 3 && !IsVowelLetter(letters.back()) && ending.has_vowel && (!m_spelled.empty() || letters[letters.size() - 2] == letters.back());
}

// How the word before the ending may be written by itself: "hotel" in "hoteller", "boom" in "bomen".
std::vector<std::string> CKnownParts::StemsOf(std::string_view letters, const Ending& ending) const
{
    std::string word(letters);
    if (!MayRespell(letters, ending))
        return {word + ending.instead};
    const std::size_t size = word.size();
    if (word[size - 2] == word.back())
        return {word, word.substr(0, size - 1)};
    const auto spelled = [&](std::size_t at) { return m_spelled.find(word.substr(at, 1)); };
    if (const auto last = spelled(size - 1); last != m_spelled.end())
        word.replace(size - 1, 1, last->second.front());
    const auto vowel = IsVowelLetter(word[size - 3]) ? m_spelled.end() : spelled(size - 2);
    if (vowel == m_spelled.end())
        return {word};
    std::vector<std::string> stems;
    for (const std::string& instead : vowel->second)
        stems.push_back(std::string(word).replace(size - 2, 1, instead));
    return stems;
}

// How a known word sounds with this ending; no names if only other words have it. `letters` are those before it.
CKnownParts::Names CKnownParts::WithEnding(Names names, std::string_view letters, const Ending& ending) const
{
    const auto dropped = static_cast<std::size_t>(std::ranges::count_if(ending.instead, [](char byte) { return !util::IsInsideCharacter(byte); }));
    if (names.size() <= dropped || std::any_of(names.end() - static_cast<std::ptrdiff_t>(dropped), names.end(), HasStress))
        return {};
    names.resize(names.size() - dropped);
    if (!ending.stress.empty() && HasOneSyllable(names))
        for (std::string& name : names)
            if (HasStress(name))
                name.back() = ending.stress[0];
    if (std::ranges::none_of(names, [&](const std::string& name) { return IsVowel(name); }))
        return {};
    if (ending.names.empty())
        return names;
    if (HasMainStress(ending.names))  // "Bäckerei"
        for (std::string& name : names)
            name.resize(WithoutStress(name).size());

    const std::vector<LastSound>& sounds = ending.has_vowel ? m_before_vowels : m_before_consonants;
    const auto last = std::ranges::find_if(sounds, [&](const LastSound& end) { return letters.ends_with(end.letters) && names.back() == end.sound; });
    if (last != sounds.end() || names.back() == ending.names.front())  // "lädt"
        names.pop_back();
    if (last != sounds.end())
        Append(names, last->instead);
    Append(names, ending.names);
    return names;
}

// What becomes of the sounds where two parts meet; `letters` are those before the second.
void CKnownParts::Meet(Names& before, std::string_view letters, Names& behind) const
{
    const auto isVoiced = [&](const std::string& name) { return IsVowel(name) || m_voiced.contains(name); };
    if (isVoiced(behind.front()))
    {
        const auto last = std::ranges::find_if(m_last_inside, [&](const LastSound& end) { return letters.ends_with(end.letters) && before.back() == end.sound; });
        if (last != m_last_inside.end())
            before.back() = last->instead.front();
    }
    else if (const auto first = m_inside.find(behind.front()); first != m_inside.end() && isVoiced(before.back()))
        behind.front() = first->second;
}

CKnownParts::Names CKnownParts::Melted(const Names& names) const
{
    Names melted;
    for (const std::string& name : names)
    {
        const auto both = melted.empty() ? m_melting.end() : m_melting.find(std::pair(melted.back(), name));
        if (both == m_melting.end())
        {
            melted.push_back(name);
            continue;
        }
        melted.pop_back();
        Append(melted, both->second);
    }
    return melted;
}

// ---- The search ----

// Of all ways to cut a word, the cheapest counts: that with few, long and usual parts. Only its parts are read.
class CKnownParts::CWays
{
public:
    CWays(const CKnownParts& rules, std::string_view word, const IWords& words)
        : m_rules(rules), m_words(words), m_has_capital(util::SmallLetters(util::FirstBytes(word)) != util::FirstBytes(word)), m_word(util::SmallLetters(word))
    {
        for (std::size_t at = 0; at < m_word.size(); at += util::FirstBytes(std::string_view(m_word).substr(at)).size())
            m_places.push_back(at);
        m_places.push_back(m_word.size());
        m_endings.resize(m_places.size());
        for (std::size_t at = 1; at + 1 < m_places.size(); ++at)
            FindEndings(at);
    }

    // No names if even the cheapest way is a guess.
    Names Find()
    {
        std::optional<Names> names = Join(Search());
        if (!names)
        {
            m_reads_all = true;
            names = Join(Search());
        }
        return names.value_or(Names());
    }

private:
    static constexpr int kNoWay = std::numeric_limits<int>::max();
    static constexpr int kFurtherWord = 100, kMissingLink = 100;

    struct Way
    {
        int cost = kNoWay;
        std::size_t from = 0;  // the place before the last part
        State before = Begins;
        // That part is a beginning, or a known word and its ending, or a further ending of the part before.
        const Names* beginning = nullptr;
        std::string word = {};
        std::size_t word_end = 0;  // where the ending begins
        const Ending* ending = nullptr;

        bool IsFurtherEnding() const { return ending && word.empty(); }
    };

    static int CostOfWord(std::size_t letters, bool isUsual)
    {
        constexpr auto kCosts = std::to_array({400, 400, 400, 145, 100, 100, 90});
        constexpr int kUsual = 20;
        return kCosts[std::min(letters, kCosts.size() - 1)] - static_cast<int>(letters) - (isUsual ? kUsual : 0);
    }
    static int CostOfBeginning(std::size_t letters) { return letters < 5 ? 80 - 10 * static_cast<int>(letters) : 30; }
    static int CostOfEnding(const Ending& ending)
    {
        constexpr int kLink = kFurtherWord + 20, kEnding = 30, kStressed = 120;
        return ending.next == Begins ? kLink : HasMainStress(ending.names) ? kStressed : kEnding;
    }

    std::string_view Letters(std::size_t from, std::size_t to) const { return std::string_view(m_word).substr(m_places[from], m_places[to] - m_places[from]); }

    // Finds the cheapest way to each place. Answers how the word ends on it.
    State Search()
    {
        constexpr int kMost = 100, kMostForLetter = 20;

        const std::size_t letters = m_places.size() - 1;
        m_most = kMost + kMostForLetter * static_cast<int>(letters);
        m_best.assign(m_places.size(), {});
        m_best.front()[Begins].cost = 0;
        for (std::size_t at = 0; at < letters; ++at)
        {
            GoOnBehindSuffix(at);
            for (const State state : {Ends, HasSuffix})
                if (const int cost = m_best[at][state].cost; cost != kNoWay)
                    Offer(at, Begins, {.cost = cost + kFurtherWord + (NeedsLink(at) ? kMissingLink : 0), .from = at, .before = state});
            if (m_best[at][Begins].cost != kNoWay)
                BeginPart(at);
        }
        return m_best.back()[Ends].cost <= m_best.back()[HasSuffix].cost ? Ends : HasSuffix;
    }

    // Each part adds to the cost, so that nothing gets better behind this place.
    bool MayWin(std::size_t to, State state, int cost) const { return cost < m_best[to][state].cost && cost <= m_most; }

    void Offer(std::size_t to, State state, Way way)
    {
        if (MayWin(to, state, way.cost))
            m_best[to][state] = std::move(way);
    }

    // "Leitung" is followed by an s, if another word follows.
    bool NeedsLink(std::size_t end) const
    {
        return std::ranges::any_of(m_rules.m_need_link, [&](const std::string& letters) { return Letters(0, end).ends_with(letters); });
    }

    void FindEndings(std::size_t from)
    {
        for (std::size_t to = from + 1; to < m_places.size(); ++to)
        {
            const std::string_view letters = Letters(from, to);
            const auto found = m_rules.m_endings.lower_bound(letters);
            if (found == m_rules.m_endings.end() || !found->first.starts_with(letters))
                return;  // nor do longer ones
            if (found->first == letters)
                for (const Ending& ending : found->second)
                    if (ending.next != Begins || to + 1 < m_places.size())
                        m_endings[from].emplace_back(to, &ending);
        }
    }

    void GoOnBehindSuffix(std::size_t from)
    {
        constexpr int kFurther = 30;

        const int cost = m_best[from][HasSuffix].cost;
        if (cost == kNoWay)
            return;
        for (const auto& [to, ending] : m_endings[from])
        {
            if (ending->instead.empty() && !(ending->has_vowel && Letters(from - 1, from) == "e"))
                Offer(to, ending->next, {.cost = cost + CostOfEnding(*ending) + (ending->next == Begins ? 0 : kFurther), .from = from, .before = HasSuffix, .ending = ending});
        }
    }

    // "über'" is the stressed one of "Überfluss" and "übergesiedelt", "über" that of "überreden".
    const Names* FindBeginning(std::size_t from, std::size_t to) const
    {
        const std::string letters(Letters(from, to));
        const std::string_view rest = Letters(to, m_places.size() - 1);
        const bool isStressed = (from == 0 && m_has_capital) || std::ranges::any_of(m_rules.m_before_verbs, [&](const std::string& between) { return rest.starts_with(between); });
        auto found = isStressed ? m_rules.m_beginnings.find(letters + '\'') : m_rules.m_beginnings.end();
        if (found == m_rules.m_beginnings.end())
            found = m_rules.m_beginnings.find(letters);
        return found == m_rules.m_beginnings.end() ? nullptr : &found->second;
    }

    void BeginPart(std::size_t from)
    {
        constexpr int kWordThere = 50;  // more than a beginning costs that parts.txt names

        const int cost = m_best[from][Begins].cost;
        const std::size_t end = m_places.size() - 1;
        std::uint32_t hash = util::kHashOfNothing;
        bool mayBeBeginning = true, mayBeNone = true;
        for (std::size_t to = from + 1; to <= end; ++to)
        {
            const std::string_view letters = Letters(from, to);
            hash = util::HashInAnyCase(Letters(to - 1, to), hash);
            // If nothing there begins like these letters, nor does it like more of them.
            mayBeBeginning = mayBeBeginning && AnyBeginsWith(m_rules.m_beginnings, letters);
            mayBeNone = mayBeNone && AnyBeginsWith(m_rules.m_never, letters);
            if (const Names* const names = mayBeBeginning && to < end ? FindBeginning(from, to) : nullptr)
                Offer(to, Begins, {.cost = cost + CostOfBeginning(to - from), .from = from, .beginning = names});
            if (to - from < 2)  // "u-" may begin a word, but no letter is one
                continue;
            if (mayBeNone && m_rules.m_never.contains(letters))
                continue;
            // Words are only looked up where they may win.
            const int costThere = cost + kWordThere + CostOfBeginning(to - from);
            if (to < end && MayWin(to, Begins, costThere) && m_words.MayHave(util::HashInAnyCase("-", hash)))
                if (std::string word = std::string(letters) + '-'; IsKnown(word))
                    Offer(to, Begins, {.cost = costThere, .from = from, .word = std::move(word)});
            if (MayWin(to, Ends, cost + CostOfWord(to - from, true)) && m_words.MayHave(hash))
                if (std::string word(letters); IsKnown(word))
                    Offer(to, Ends, {.cost = cost + CostOf(word, to - from), .from = from, .word = std::move(word)});
            for (const auto& [behind, ending] : m_endings[to])
                OfferWithEnding(from, to, behind, *ending, hash);
        }
    }

    // `hash` is that of the letters before the ending.
    void OfferWithEnding(std::size_t from, std::size_t to, std::size_t behind, const Ending& ending, std::uint32_t hash)
    {
        // "bilarna" has "bilar", of which the ending only changes the last sound.
        const bool keepsLetter = !ending.instead.empty() && Letters(to, behind).starts_with(ending.instead);
        const std::size_t size = to - from + keepsLetter;
        const int cost = m_best[from][Begins].cost + CostOfEnding(ending);
        if (!MayWin(behind, ending.next, cost + CostOfWord(size, true)))
            return;
        if (!m_rules.MayRespell(Letters(from, to), ending) && !m_words.MayHave(util::HashInAnyCase(ending.instead, hash)))
            return;
        for (std::string& stem : m_rules.StemsOf(Letters(from, to), ending))
            if (m_words.MayHave(util::HashInAnyCase(stem)) && IsKnown(stem, Letters(from, to), &ending))
            {
                const int costOfStem = CostOf(stem, size);
                Offer(behind, ending.next, {.cost = cost + costOfStem, .from = from, .word = std::move(stem), .word_end = to, .ending = &ending});
                return;
            }
    }

    int CostOf(const std::string& word, std::size_t size) const { return CostOfWord(size, m_rules.Has(('-' + word).c_str())); }

    // Only shorter words are, so that reading comes to an end where they are made of others themselves.
    bool IsKnown(const std::string& word, std::string_view letters = {}, const Ending* ending = nullptr) const
    {
        return word.size() < m_word.size() && (m_reads_all ? !Read(word, letters, ending).empty() : m_words.Has(word));
    }

    Names Read(const std::string& word, std::string_view letters, const Ending* ending) const
    {
        Names names = m_words.Read(word);
        return ending ? m_rules.WithEnding(std::move(names), letters, *ending) : names;
    }

    // Goes back along the cheapest way. The first part's stress counts. Nothing if a part has no sounds after all, as some
    // words don't take all endings: whoever then reads each word that is met finds a way without it.
    std::optional<Names> Join(State state) const
    {
        std::vector<const Way*> ways;
        if (m_best.back()[state].cost == kNoWay)
            return Names();
        for (std::size_t at = m_places.size() - 1; at > 0;)
        {
            const Way& way = m_best[at][state];
            if (way.from != at)
                ways.push_back(&way);
            at = way.from;
            state = way.before;
        }
        Names joined, part;
        std::size_t begin = 0;
        bool hasStress = false;
        for (auto way = ways.rbegin(); way != ways.rend(); ++way)
        {
            if ((*way)->IsFurtherEnding())
                part = m_rules.WithEnding(std::move(part), Letters(0, (*way)->from), *(*way)->ending);
            else
            {
                begin = (*way)->from;
                part = (*way)->beginning ? *(*way)->beginning : Read((*way)->word, Letters(begin, std::max(begin, (*way)->word_end)), (*way)->ending);
                if (part.empty() && !(*way)->beginning)
                    return {};
            }
            const auto next = way + 1;
            if (next != ways.rend() && (*next)->IsFurtherEnding())
                continue;
            if (hasStress)
                part = WithStresses(std::move(part), m_rules.m_last);
            else if (next != ways.rend() && (HasMainStress(part) || !(*way)->beginning))
                part = m_rules.InFirstPart(std::move(part));
            if (!hasStress && !joined.empty())
                part = WithStresses(std::move(part), m_rules.m_behind);
            hasStress |= HasMainStress(part);
            if (!joined.empty() && !part.empty())
                m_rules.Meet(joined, std::string_view(m_word).substr(0, m_places[begin]), part);
            Append(joined, part);
        }
        return m_rules.Melted(joined);
    }

    const CKnownParts& m_rules;
    const IWords& m_words;
    bool m_has_capital;
    std::string m_word;                 // in small letters
    std::vector<std::size_t> m_places;  // where letters begin, and the end
    std::vector<std::vector<std::pair<std::size_t, const Ending*>>> m_endings;  // that begin at each, and where they end
    bool m_reads_all = false;  // each word that is met, and not only those of the cheapest way
    int m_most = 0;            // what a way may cost; a dearer one is a guess
    std::vector<std::array<Way, 3>> m_best;  // to each place, by state
};

CKnownParts::Names CKnownParts::Read(std::string_view word, const IWords& words) const
{
    constexpr std::size_t kMostBytes = 60;  // no other text is searched for parts
    return word.size() > kMostBytes ? Names() : CWays(*this, word, words).Find();
}

}
