#include "frontend/words/syllabic_script.h"

#include "frontend/data/resources.h"
#include "util/letters.h"

#include <algorithm>
#include <charconv>
#include <span>
#include <utility>

namespace qlv::frontend {

namespace {

using Rules = CSyllabicScript::Rules;

// In the letters of a syllable.
constexpr char32_t kBeginning = U'C';  // what stands before the vowel
constexpr char32_t kLeading = U'M';    // the same, if it may lend its class
constexpr char32_t kEnd = U'F';        // what stands behind the vowel
constexpr char32_t kMore = U'+';       // the word goes on
constexpr char32_t kAgain = U'=';      // begins with the consonant that ended the syllable before

const std::u32string kConsonantAlone = {kBeginning, kMore};

// The cheapest reading counts.
constexpr float kSyllablePrice = 1;
constexpr float kEndPrice = 0.1f;   // of a consonant that could begin the next syllable as well
constexpr float kKnownPart = 0.5;   // so much cheaper
constexpr float kLostLetter = 20;

std::vector<std::string> NamesIn(std::string_view text)
{
    std::vector<std::string> names;
    ForEachName(text, [&](std::string_view name) { names.emplace_back(name); });
    return names;
}

// Takes a number from the end of the names, if there is one.
float TakePrice(std::vector<std::string>& names)
{
    if (names.empty())
        return 0;
    const std::string& last = names.back();
    const char* const lastEnd = last.data() + last.size();
    float price = 0;
    if (const auto [end, error] = std::from_chars(last.data(), lastEnd, price); error != std::errc() || end != lastEnd)
        return 0;
    names.pop_back();
    return price;
}

void Append(std::string& names, std::string_view more)
{
    if (!more.empty())
        names.append(names.empty() ? "" : " ").append(more);
}

std::string Join(std::span<const std::string> names)
{
    std::string joined;
    for (const std::string& name : names)
        Append(joined, name);
    return joined;
}

// A word has no blanks.
bool IsNames(std::string_view text) { return text.find(' ') != std::string_view::npos; }

bool IsListed(const Rules& rules, std::string_view list, std::string_view name)
{
    const auto found = rules.lists.find(list);
    return found != rules.lists.end() && std::ranges::find(found->second, name) != found->second.end();
}

bool ReadTone(Rules& rules, std::string_view left, const std::vector<std::string>& names)
{
    const std::vector<std::string> about = NamesIn(left);  // a class, and perhaps a mark
    const std::u32string mark = about.size() == 2 ? util::LettersOf(about[1]) : std::u32string();
    if (about.empty() || mark.size() + 1 != about.size() || names.size() != 3)
        return false;
    rules.tones[{about[0], mark.empty() ? U'\0' : mark[0]}] = {names[0], names[1], names[2]};
    rules.marks += mark;
    return true;
}

bool ReadLine(Rules& rules, std::string_view section, std::string_view left, std::string_view right)
{
    std::vector<std::string> names = NamesIn(right);
    if (section == "tones")
        return ReadTone(rules, left, names);
    if (section == "sounds")
    {
        rules.lists[std::string(left)] = std::move(names);
        return true;
    }
    if (section == "consonants")
    {
        const std::u32string letters = util::LettersOf(left);
        if (letters.size() != 1 || names.size() != 3)
            return false;
        rules.consonants[letters[0]] = {names[0], names[1], names[2]};
        return true;
    }

    const std::map<std::string_view, std::vector<CSyllabicScript::Group>*> groups = {
        {"beginnings", &rules.beginnings}, {"ends", &rules.ends}, {"silent", &rules.silent}, {"parts", &rules.parts}};
    const float price = TakePrice(names);
    for (const std::string& word : NamesIn(left))
    {
        const std::u32string letters = util::LettersOf(word);
        if (const auto group = groups.find(section); group != groups.end())
        {
            group->second->push_back({letters, Join(names), price});
            continue;
        }
        const auto vowel = std::ranges::find_if(names, [&](const std::string& name) { return IsListed(rules, "short", name) || IsListed(rules, "long", name); });
        if (section != "syllables" || vowel == names.end())
            return false;
        const std::span all(names);
        const auto at = static_cast<std::size_t>(vowel - names.begin());
        rules.syllables.push_back({letters, Join(all.first(at)), *vowel, Join(all.subspan(at + 1)), price});
    }
    return true;
}

// How many letters from here on are silent; "C" is any consonant.
std::size_t SilentAt(const Rules& rules, std::u32string_view letters)
{
    std::size_t longest = 0;
    for (const CSyllabicScript::Group& group : rules.silent)
        if (std::ranges::equal(group.letters, letters.substr(0, group.letters.size()), [&](char32_t wanted, char32_t letter) {
                return wanted == letter || (wanted == kBeginning && rules.consonants.contains(letter));
            }))
            longest = std::max(longest, group.letters.size());
    return longest;
}

std::u32string SpokenLetters(const Rules& rules, std::u32string_view letters)
{
    std::u32string spoken;
    while (!letters.empty())
    {
        const std::size_t silent = SilentAt(rules, letters);
        if (silent == 0)
            spoken += letters[0];
        letters.remove_prefix(std::max<std::size_t>(silent, 1));
    }
    return spoken;
}

// Goes through a word: at each letter, every rule that fits there leads to a later one, and
// the cheapest way to the end counts.
class CWordReader
{
public:
    CWordReader(const Rules& rules, std::string_view word) : m_rules(rules), m_letters(SpokenLetters(rules, util::LettersOf(word)))
    {
        m_places.resize(m_letters.size() + 1);
        for (std::size_t at = 0; at < m_letters.size(); ++at)
            m_beginnings.push_back(BeginningsAt(at));
    }

    std::string Read()
    {
        m_places[0].push_back({});
        for (std::size_t at = 0; at < m_letters.size(); ++at)
            for (std::size_t way = 0; way < m_places[at].size(); ++way)
            {
                const Place place = m_places[at][way];
                const Syllable start = {.at = at, .from = {at, way}, .price = place.price + kSyllablePrice};
                for (const CSyllabicScript::Syllable& rule : m_rules.syllables)
                    Follow(rule, 0, start);
                for (const CSyllabicScript::Group& part : m_rules.parts)
                    TryPart(part, start);
                Reach(at + 1, {.price = place.price + kLostLetter, .from = {at, way}});
            }

        std::vector<std::string_view> sounds;
        const std::vector<Place>& last = m_places.back();
        const Place* place = &*std::ranges::min_element(last, {}, &Place::price);
        for (; place != &m_places[0][0]; place = &m_places[place->from.first][place->from.second])
            if (!place->sound.empty())
                sounds.push_back(place->sound);
        std::string names;
        for (auto sound = sounds.rbegin(); sound != sounds.rend(); ++sound)
        {
            Append(names, names.empty() ? "" : ".");
            Append(names, *sound);
        }
        return names;
    }

private:
    using Way = std::pair<std::size_t, std::size_t>;  // a letter, and which of the ways there

    // The cheapest way to read the letters so far that gives the next consonant this class,
    // and ends with this consonant.
    struct Place
    {
        float price = 0;
        Way from = {};
        std::string sound = {};            // of the last syllable
        std::string_view lent_class = {};
        const CSyllabicScript::Consonant* last = nullptr;
    };

    // What may begin a syllable.
    struct Beginning
    {
        std::size_t size = 0;
        std::string_view sound, word_class;
        float price = 0;
        bool is_single = false;
    };

    // One that is being read.
    struct Syllable
    {
        std::size_t at = 0;  // the next letter
        Way from = {};
        std::string before = {};  // the syllable of a consonant by itself
        std::string_view begin = {}, end = {}, word_class = "-";
        const CSyllabicScript::Consonant* last = nullptr;
        char32_t mark = 0;
        float price = 0;
    };

    bool IsMark(char32_t letter) const { return m_rules.marks.find(letter) != std::u32string::npos; }

    const CSyllabicScript::Consonant* ConsonantAt(std::size_t at) const
    {
        const auto found = at < m_letters.size() ? m_rules.consonants.find(m_letters[at]) : m_rules.consonants.end();
        return found != m_rules.consonants.end() ? &found->second : nullptr;
    }

    std::vector<Beginning> BeginningsAt(std::size_t at) const
    {
        std::vector<Beginning> beginnings;
        const CSyllabicScript::Consonant* const first = ConsonantAt(at);
        if (!first)
            return beginnings;
        if (first->begin != "-")
            beginnings.push_back({1, first->begin, first->word_class, 0, true});
        for (const CSyllabicScript::Group& group : m_rules.beginnings)
            if (std::u32string_view(m_letters).substr(at).starts_with(group.letters))
                beginnings.push_back({group.letters.size(), group.sound, first->word_class, group.price});
        return beginnings;
    }

    // Reads the letters of the rule from `next` on.
    void Follow(const CSyllabicScript::Syllable& rule, std::size_t next, Syllable syllable)
    {
        if (next == rule.letters.size())
            return Finish(rule, syllable);
        const char32_t wanted = rule.letters[next];
        if (wanted == kBeginning || wanted == kLeading)
        {
            Begin(rule, next, syllable, PlaceOf(syllable.from).lent_class);
            if (next > 0)
                BeginBehindAnother(rule, next, syllable);
        }
        else if (wanted == kEnd)
            End(rule, next, syllable);
        else if (wanted == kAgain)
        {
            const CSyllabicScript::Consonant* const last = PlaceOf(syllable.from).last;
            if (!last || last->begin == "-")
                return;
            syllable.begin = last->begin;
            syllable.word_class = last->word_class;
            Follow(rule, next + 1, syllable);
        }
        else if (wanted == kMore)
        {
            // Perhaps with a vowel that is written first.
            if (ConsonantAt(syllable.at) || ConsonantAt(syllable.at + 1))
                Follow(rule, next + 1, syllable);
        }
        else if (syllable.at < m_letters.size() && m_letters[syllable.at] == wanted)
        {
            ++syllable.at;
            syllable.mark = IsMark(wanted) ? wanted : syllable.mark;
            FollowMark(rule, next + 1, syllable);
        }
    }

    void Begin(const CSyllabicScript::Syllable& rule, std::size_t next, const Syllable& syllable, std::string_view lentClass)
    {
        if (syllable.at >= m_letters.size())
            return;
        for (const Beginning& beginning : m_beginnings[syllable.at])
        {
            Syllable read = syllable;
            read.at += beginning.size;
            read.begin = beginning.sound;
            read.word_class = beginning.is_single && !lentClass.empty() && IsListed(m_rules, "led", beginning.word_class) ? lentClass : beginning.word_class;
            read.price += beginning.price;
            if (rule.letters[next] != kLeading || IsListed(m_rules, "leading", read.word_class))
                FollowMark(rule, next + 1, read);
        }
    }

    // A vowel that is written before two consonants may sound only behind the second one.
    void BeginBehindAnother(const CSyllabicScript::Syllable& rule, std::size_t next, Syllable syllable)
    {
        const auto alone = std::ranges::find(m_rules.syllables, kConsonantAlone, &CSyllabicScript::Syllable::letters);
        const CSyllabicScript::Consonant* const first = ConsonantAt(syllable.at);
        if (!first || alone == m_rules.syllables.end())
            return;
        ++syllable.at;
        syllable.price += alone->price + kSyllablePrice;
        syllable.before = first->begin + " " + alone->vowel;
        syllable.before += ToneOf(*alone, {.word_class = first->word_class});
        Begin(rule, next, syllable, IsListed(m_rules, "leading", first->word_class) ? std::string_view(first->word_class) : std::string_view());
    }

    void End(const CSyllabicScript::Syllable& rule, std::size_t next, const Syllable& syllable)
    {
        const auto follow = [&](std::size_t letters, std::string_view sound, float price, const CSyllabicScript::Consonant* last) {
            Syllable read = syllable;
            read.at += letters;
            read.end = sound;
            read.price += price;
            read.last = last;
            Follow(rule, next + 1, read);
        };
        if (const CSyllabicScript::Consonant* const end = ConsonantAt(syllable.at); end && end->end != "-")
            follow(1, end->end, kEndPrice, end);
        for (const CSyllabicScript::Group& group : m_rules.ends)
            if (std::u32string_view(m_letters).substr(syllable.at).starts_with(group.letters))
                follow(group.letters.size(), group.sound, group.price, nullptr);
    }

    // A known part of words, whole.
    void TryPart(const CSyllabicScript::Group& part, const Syllable& start)
    {
        std::u32string_view letters = part.letters;
        const bool needsMore = letters.ends_with(kMore);
        letters.remove_suffix(needsMore);
        if (std::u32string_view(m_letters).substr(start.at).starts_with(letters) && (!needsMore || start.at + letters.size() < m_letters.size()))
            Reach(start.at + letters.size(), {.price = start.price - kKnownPart + part.price, .from = start.from, .sound = part.sound});
    }

    // The mark of the tone stands behind the first consonants, or behind a vowel above or
    // below them.
    void FollowMark(const CSyllabicScript::Syllable& rule, std::size_t next, Syllable syllable)
    {
        const bool isWanted = next < rule.letters.size() && IsMark(rule.letters[next]);
        if (!isWanted && syllable.mark == 0 && !syllable.begin.empty() && syllable.at < m_letters.size() && IsMark(m_letters[syllable.at]))
            syllable.mark = m_letters[syllable.at++];
        Follow(rule, next, syllable);
    }

    void Finish(const CSyllabicScript::Syllable& rule, const Syllable& syllable)
    {
        Place place = {.price = syllable.price + rule.price, .from = syllable.from, .last = syllable.last};
        const bool isOnlyConsonant = rule.letters.back() == kMore;
        if (isOnlyConsonant && IsListed(m_rules, "leading", syllable.word_class))
            place.lent_class = syllable.word_class;
        if (!syllable.before.empty())
            place.sound = syllable.before + " .";
        Append(place.sound, syllable.begin);
        Append(place.sound, rule.before);
        Append(place.sound, rule.vowel);
        place.sound += ToneOf(rule, syllable);
        Append(place.sound, rule.behind);
        Append(place.sound, syllable.end);
        Reach(syllable.at, std::move(place));
    }

    std::string_view ToneOf(const CSyllabicScript::Syllable& rule, const Syllable& syllable) const
    {
        const std::string_view last = syllable.end.empty() ? std::string_view(rule.behind) : syllable.end;
        const bool isShort = IsListed(m_rules, "short", rule.vowel);
        const bool isLive = last.empty() ? !isShort : !IsListed(m_rules, "stops", last);
        const std::string wordClass(syllable.word_class);
        auto tones = m_rules.tones.find({wordClass, syllable.mark});
        if (tones == m_rules.tones.end())
            tones = m_rules.tones.find({wordClass, 0});
        return tones != m_rules.tones.end() ? std::string_view(tones->second[isLive ? 0 : isShort ? 1 : 2]) : std::string_view();
    }

    const Place& PlaceOf(const Way& way) const { return m_places[way.first][way.second]; }

    void Reach(std::size_t at, Place place)
    {
        for (Place& known : m_places[at])
            if (known.lent_class == place.lent_class && known.last == place.last)
            {
                if (place.price < known.price)
                    known = std::move(place);
                return;
            }
        m_places[at].push_back(std::move(place));
    }

    const Rules& m_rules;
    std::u32string m_letters;
    std::vector<std::vector<Beginning>> m_beginnings;  // by letter, as the ways to them
    std::vector<std::vector<Place>> m_places;
};

std::string ReadWord(const Rules& rules, std::string_view word)
{
    std::string names;
    while (!word.empty())
    {
        const std::size_t end = std::min(word.find('-'), word.size());
        const std::string part = CWordReader(rules, word.substr(0, end)).Read();
        if (!part.empty())
            Append(names, names.empty() ? "" : ".");
        Append(names, part);
        word.remove_prefix(std::min(end + 1, word.size()));
    }
    return names;
}

}

std::uint32_t CSyllabicScript::Load(std::string_view text)
{
    Rules rules;
    std::string_view section;
    for (std::uint32_t number = 1; !text.empty(); ++number)
    {
        const std::size_t end = std::min(text.find('\n'), text.size());
        const std::string_view line = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        if (line.starts_with('[') && line.ends_with(']'))
        {
            section = line.substr(1, line.size() - 2);
            continue;
        }
        constexpr std::string_view kMiddle = " = ";
        const std::size_t middle = std::min(line.find(kMiddle), line.size());
        if (!ReadLine(rules, section, line.substr(0, middle), line.substr(std::min(middle + kMiddle.size(), line.size()))))
            return number;
    }
    // Parts are written as they sound.
    std::vector<Group> parts = std::exchange(rules.parts, {});
    for (Group& part : parts)
    {
        part.letters = SpokenLetters(rules, part.letters);
        if (!IsNames(part.sound))
            part.sound = ReadWord(rules, part.sound);
    }
    rules.parts = std::move(parts);
    m_rules = std::move(rules);
    return 0;
}

std::string CSyllabicScript::Read(std::string_view word) const { return ReadWord(m_rules, word); }

}
