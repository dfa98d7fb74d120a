// While a language is built, rules are read as they stand. The engine has a tree for each letter, which may ask what stands at any distance from
// it. So a rule becomes a row of questions: one for each letter that it reads, then those
// of its surroundings, which are automata unrolled over the distance. Where a question
// fails, the next rule begins. A letter that a rule has read together with the one before
// is known by what came out there: such results carry how many letters they still take.
#include "langkit/letter_rules.h"

#include "langkit/tree_table.h"
#include "util/ascii.h"
#include "util/characters.h"
#include "util/unicode.h"

#include <algorithm>
#include <bitset>
#include <functional>
#include <map>
#include <optional>
#include <span>
#include <utility>
#include <vector>

namespace qlv::langkit {

using namespace datakit;

namespace {

// Counted from the letter being read, not from where the surroundings begin. CWordReader and
// CTreeMaker must give up at the same distance, or the trees would read some words otherwise than
// Read does.
constexpr int kFarthest = 40;        // letters; rules don't look beyond
// The edge of the word takes a number behind the last letter, so FindLetters lets 253 letters pass
// at most, which puts the edge at 254.
constexpr std::size_t kMost = 254;   // numbers of letters and sounds have a byte
// For phonemes that a rule names without a digit but that are known only with one, see SoundOf.
constexpr char kUnstressed = '0';

using Letters = std::bitset<256>;    // by number

using LetterNumbers = std::map<std::string, std::size_t, IsBeforeInAnyCase>;  // from 1; the edge of the word comes last

// These and the capitals from A to Z have a meaning of their own in the rules, so they don't
// become letters.
bool IsSign(char c) { return std::string_view("()|!*+?_.' ").find(c) != std::string_view::npos; }

// ==== Surroundings ====

// Something in a row: letters, or a choice between rows.
struct Item
{
    // Counts only if there are no choices. The edge of the word can be among them.
    Letters letters;
    bool is_stressed = false;
    std::vector<std::vector<Item>> choices;
    // "*" sets both, "+" only repeats, "?" only is_optional.
    bool is_optional = false, repeats = false;
};
using Row = std::vector<Item>;

// Reads letters one by one, away from those that the rule is about.
class CAutomaton
{
public:
    // Arcs of one state for the same answer share no letter, so at most one can be taken and their
    // order doesn't matter.
    struct Arc
    {
        Letters letters;
        std::size_t next;
    };
    // Stands for all the nodes that the letters read so far can lead to. Once it fits it has no
    // arcs, as nothing more needs to be asked. Without asks_stress, only arcs[0] is filled.
    struct State
    {
        bool fits = false;          // whatever follows
        bool asks_stress = false;   // of the next letter; then there are arcs for both answers
        std::vector<Arc> arcs[2];   // other letters don't fit
    };

    // First the choices become nodes with free links between them, where several ways may be open
    // at once. Then each set of nodes that can be open together becomes one state, so that a
    // reader has to follow a single way and needn't go back.
    CAutomaton(const std::vector<Row>& choices, bool backwards) : m_backwards(backwards)
    {
        const std::size_t start = NewNode(), end = Add(choices, start);
        m_end = end;
        // The first set to be numbered is state 0, where both CWordReader::Fits and
        // AskSurroundings begin.
        Number({start});
        // MakeState may append to m_sets, so the size is asked anew each time. It is given a copy
        // of the set, as a reference into m_sets would dangle when the vector grows.
        for (std::size_t i = 0; i < m_sets.size(); ++i)
        {
            // Numbering adds sets, and states with them.
            State state = MakeState(std::set<std::size_t>(m_sets[i]));
            m_states.push_back(std::move(state));
        }
    }

    const State& At(std::size_t state) const { return m_states[state]; }

private:
    struct Step
    {
        Letters letters;
        bool is_stressed;
        std::size_t to;
    };
    struct Node
    {
        std::vector<std::size_t> free;  // reached without a letter
        std::vector<Step> steps;
    };

    // Nodes go by their index, since a reference into m_nodes may not outlive the next call.
    std::size_t NewNode()
    {
        m_nodes.emplace_back();
        return m_nodes.size() - 1;
    }

    // Each row leads from the same node to one common end. An empty row links the two directly, so
    // "(a|)" fits without any letter, too.
    std::size_t Add(const std::vector<Row>& choices, std::size_t from)
    {
        const std::size_t end = NewNode();
        for (const Row& row : choices)
        {
            std::size_t at = from;
            // Backwards, the last item stands nearest to the letters of the rule and is read
            // first: "(ab)c" asks for b, then for a.
            for (std::size_t i = 0; i < row.size(); ++i)
                at = Add(row[m_backwards ? row.size() - 1 - i : i], at);
            m_nodes[at].free.push_back(end);
        }
        return end;
    }

    std::size_t Add(const Item& item, std::size_t from)
    {
        // An item has a start of its own, so that repeating returns to this item and not to its
        // neighbours. If "a+|b" looped back to the common start, "ab" would fit as well.
        const std::size_t start = NewNode();
        m_nodes[from].free.push_back(start);
        std::size_t end = 0;
        if (!item.choices.empty())
            end = Add(item.choices, start);
        else
        {
            end = NewNode();
            m_nodes[start].steps.push_back({item.letters, item.is_stressed, end});
        }
        if (item.is_optional)
            m_nodes[start].free.push_back(end);
        if (item.repeats)
            m_nodes[end].free.push_back(start);
        return end;
    }

    // Adds whatever can be reached without a letter before looking the set up, so that equal
    // situations are known as equal.
    std::size_t Number(std::set<std::size_t> nodes)
    {
        std::vector<std::size_t> open(nodes.begin(), nodes.end());
        while (!open.empty())
        {
            const std::size_t at = open.back();
            open.pop_back();
            for (const std::size_t next : m_nodes[at].free)
                if (nodes.insert(next).second)
                    open.push_back(next);
        }
        // A set seen before keeps its number, which is what closes loops. For "C+e", the same
        // nodes are open after one C as after two, so that state leads back to itself.
        const auto [place, isNew] = m_numbers.emplace(nodes, m_sets.size());
        if (isNew)
            m_sets.push_back(std::move(nodes));
        return place->second;
    }

    State MakeState(const std::set<std::size_t>& nodes)
    {
        State state;
        state.fits = nodes.contains(m_end);
        // Reaching the end once is enough, so the longer ways that are still open are dropped.
        if (state.fits)
            return state;
        for (const std::size_t node : nodes)
            for (const Step& step : m_nodes[node].steps)
                state.asks_stress |= step.is_stressed;
        // An unstressed letter can take only the steps that don't ask for stress; a stressed one
        // can take both kinds.
        for (int stressed = 0; stressed <= int{state.asks_stress}; ++stressed)
        {
            // Letters that lead to the same set are gathered in one arc, so that a tree can ask
            // for them in one question.
            std::map<std::size_t, Letters> arcs;
            // No letter has the number 0. The edge is treated like a letter; numbers beyond it
            // stand in no step and so give no arc.
            for (std::size_t letter = 1; letter < Letters().size(); ++letter)
            {
                std::set<std::size_t> next;
                for (const std::size_t node : nodes)
                    for (const Step& step : m_nodes[node].steps)
                        if (step.letters[letter] && (!step.is_stressed || stressed != 0))
                            next.insert(step.to);
                if (!next.empty())
                    arcs[Number(std::move(next))].set(letter);
            }
            for (const auto& [next, letters] : arcs)
                state.arcs[stressed].push_back({letters, next});
        }
        return state;
    }

    bool m_backwards;
    std::vector<Node> m_nodes;
    std::size_t m_end = 0;
    std::map<std::set<std::size_t>, std::size_t> m_numbers;
    // The set at an index becomes the state at the same index; m_numbers finds that index by the
    // set.
    std::vector<std::set<std::size_t>> m_sets;
    std::vector<State> m_states;
};

// Several of them on one side all begin right beside the letters of the rule, and each is judged
// on its own. With "!", must_fit is false.
struct Surroundings
{
    CAutomaton automaton;
    int direction;
    bool must_fit;
};

// ==== Lines ====

// One way to write the left side of a line: "(_)ch(e|i)".
struct Place
{
    // One set for each letter that the rule reads. ReadPlace refuses a place without any.
    std::vector<Letters> letters;
    // About the first of the letters. It is either true or has no value, and without one the
    // stress doesn't matter.
    std::optional<bool> is_stressed;
    std::vector<Surroundings> surroundings;
};

// A line with several ways on its left gives one rule for each, with the same line and phonemes.
// Rules are tried in the order in which they were read, and the first that fits is taken.
struct LetterRule
{
    int line = 0;
    Place place;
    std::vector<std::string> phonemes;
};

}

class CRuleReader
{
public:
    // The order of the steps matters: classes need the numbers of the letters, lists need the
    // classes, and rules need all of them. Lines may stand in any order of sections, as each step
    // goes through all sections for its own title.
    CRuleReader(const std::vector<SourceSection>& sections, const std::set<std::string>& phonemes) : m_phonemes(phonemes)
    {
        for (const SourceSection& section : sections)
            if (section.title != "classes" && section.title != "stress" && section.title != "letters")
                throw SourceError(section.number, "expected [classes], [stress] or [letters]");
        FindLetters(sections);
        std::vector<SourceLine> lists;
        ForEach(sections, "classes", [&](const SourceLine& line) {
            if (line.right.find('|') == std::string::npos)
                m_class_lines[line.left] = line;
            else
                lists.push_back(line);
        });
        while (!m_class_lines.empty())
            ReadClass(m_class_lines.begin()->first);
        // Lists are read from top to bottom, so one can name those above it but not those below,
        // unlike classes.
        for (const SourceLine& line : lists)
        {
            std::string_view text = line.right;
            m_lists[line.left] = ReadChoices(text, line.number);
        }
        ForEach(sections, "stress", [&](const SourceLine& line) { ReadRules(line, stress); });
        ForEach(sections, "letters", [&](const SourceLine& line) { ReadRules(line, rules); });
        CheckOrder();
    }

    LetterNumbers letters;
    std::vector<LetterRule> stress;  // their phonemes are one digit, or none
    std::vector<LetterRule> rules;

private:
    static void ForEach(const std::vector<SourceSection>& sections, std::string_view title, const std::function<void(const SourceLine&)>& read)
    {
        for (const SourceSection& section : sections)
            if (section.title == title)
                for (const SourceLine& line : section.lines)
                    read(line);
    }

    // Everything that is neither a sign nor the name of a class.
    void FindLetters(const std::vector<SourceSection>& sections)
    {
        // These are the texts that ReadLetters goes through later, so LetterNamed finds every
        // letter that it is asked for.
        for (const SourceSection& section : sections)
            for (const SourceLine& line : section.lines)
                for (std::string_view text = section.title == "classes" ? line.right : line.left; !text.empty();)
                {
                    const std::string letter(util::FirstBytes(text));
                    const bool isAscii = letter.size() == 1;
                    if (!isAscii || (!IsSign(letter[0]) && !util::IsAsciiCapital(letter[0])))
                        letters.emplace(letter, 0);
                    text.remove_prefix(letter.size());
                }
        if (letters.size() >= kMost)
            throw SourceError(1, "there are more than " + std::to_string(kMost - 1) + " letters");
        // Numbers follow the order of the map, so they can be given only when all letters are
        // there. CTreeMaker relies on that order to put letter n at index n - 1.
        for (std::size_t number = 0; auto& letter : letters)
            letter.second = ++number;
    }

    // It is valid only after FindLetters, as it moves with the number of letters.
    std::size_t Edge() const { return letters.size() + 1; }

    Letters LetterNamed(const std::string& name) const { return Letters().set(letters.at(name)); }

    // Classes may name others, wherever those stand.
    void ReadClass(const std::string name)  // a copy: the line that it stands in goes
    {
        // Taking the line out first ends circles: when "A = B" and "B = A" come back to A, it is
        // neither a line to be read nor a finished class, and ReadLetters throws.
        const SourceLine line = m_class_lines.extract(name).mapped();
        if (name.empty() || !std::ranges::all_of(name, util::IsAsciiCapital))
            throw SourceError(line.number, "the name of a class has capitals from A to Z only");
        Letters all;
        for (const std::string& word : SplitWords(line.right))
        {
            // What this class names must be finished before its letters can be added.
            if (m_class_lines.contains(word))
                ReadClass(word);
            std::string_view rest = word;
            all |= ReadLetters(rest, line.number);
            if (!rest.empty())
                throw SourceError(line.number, "\"" + word + "\" is neither a letter nor a class");
        }
        m_classes[name] = all;
    }

    // A letter or a class at the beginning of the text.
    Letters ReadLetters(std::string_view& text, int line) const
    {
        // The text must not be empty; the loops that call this test for it.
        if (!util::IsAsciiCapital(text[0]))
        {
            const std::string letter(util::FirstBytes(text));
            if (letter.size() == 1 && IsSign(letter[0]))
                throw SourceError(line, "\"" + letter + "\" can't stand here");
            text.remove_prefix(letter.size());
            return LetterNamed(letter);
        }
        // Of "CV", the longest that is a class.
        const std::string_view name = text.substr(0, static_cast<std::size_t>(std::ranges::find_if_not(text, util::IsAsciiCapital) - text.begin()));
        // With classes C and V but no CV, "CV" gives C here and leaves V for the next call.
        for (std::size_t size = name.size(); size > 0; --size)
            if (const auto found = m_classes.find(name.substr(0, size)); found != m_classes.end())
            {
                text.remove_prefix(size);
                return found->second;
            }
        throw SourceError(line, "there is no class \"" + std::string(name) + "\"");
    }

    static bool Take(std::string_view& text, char sign)
    {
        // An empty text starts with no sign, so callers needn't test for its end.
        const bool isThere = text.starts_with(sign);
        text.remove_prefix(isThere);
        return isThere;
    }

    std::vector<Row> ReadChoices(std::string_view& text, int line) const
    {
        // There is one row from the start, so an empty text gives one empty row, which fits
        // anywhere. A ")" is left for the caller, who can tell whether it belongs there.
        std::vector<Row> choices(1);
        while (!text.empty() && text[0] != ')')
        {
            // Blanks can come up in lists; the left side of a rule has been split at them before.
            if (Take(text, ' '))
                continue;
            if (Take(text, '|'))
            {
                choices.emplace_back();
                continue;
            }
            Item item;
            if (Take(text, '('))
            {
                item.choices = ReadChoices(text, line);
                // The inner call stops at ")" or at the end of the text, and only the former
                // closes the bracket.
                if (!Take(text, ')'))
                    throw SourceError(line, "a \")\" is missing");
            }
            else if (Take(text, '_'))
                item.letters.set(Edge());
            else if (Take(text, '.'))
                for (const auto& letter : letters)
                    item.letters.set(letter.second);
            else if (const auto list = std::ranges::find_if(m_lists, [&](const auto& known) { return text.starts_with(known.first); }); list != m_lists.end())
            {
                // Names of lists are tried before classes, as ReadLetters would take their
                // capitals for a class.
                item.choices = list->second;
                text.remove_prefix(list->first.size());
            }
            else
            {
                item.letters = ReadLetters(text, line);
                // The mark of stress comes before a sign of repetition, as in "V'*", and can
                // follow only a letter or a class.
                item.is_stressed = Take(text, '\'');
            }
            if (Take(text, '*'))
                item.is_optional = item.repeats = true;
            else if (Take(text, '+'))
                item.repeats = true;
            else if (Take(text, '?'))
                item.is_optional = true;
            choices.back().push_back(std::move(item));
        }
        return choices;
    }

    void ReadSurroundings(std::string_view& text, int line, int direction, Place& place) const
    {
        while (Take(text, '('))
        {
            // The "!" counts only directly behind the bracket and turns around the answer for all
            // of its choices.
            const bool mustFit = !Take(text, '!');
            const std::vector<Row> choices = ReadChoices(text, line);
            if (!Take(text, ')'))
                throw SourceError(line, "a \")\" is missing");
            place.surroundings.push_back({CAutomaton(choices, direction < 0), direction, mustFit});
        }
    }

    Place ReadPlace(std::string_view text, int line) const
    {
        Place place;
        ReadSurroundings(text, line, -1, place);
        // Stops at a bracket or a mark of stress, so that whatever is left over is reported below.
        while (!text.empty() && text[0] != '(' && text[0] != '\'')
            place.letters.push_back(ReadLetters(text, line));
        if (Take(text, '\''))
            place.is_stressed = true;
        ReadSurroundings(text, line, 1, place);
        if (place.letters.empty() || !text.empty())
            throw SourceError(line, "expected letters, with what stands around them in brackets");
        return place;
    }

    void ReadRules(const SourceLine& line, std::vector<LetterRule>& to) const
    {
        const bool isStress = &to == &stress;
        const std::vector<std::string> phonemes = SplitWords(line.right);
        if (!line.has_right)
            throw SourceError(line.number, "expected \"letters = phonemes\"");
        // An empty right side is allowed and means the same as 0, see DigitOf.
        if (isStress && (phonemes.size() > 1 || (phonemes.size() == 1 && (phonemes[0].size() != 1 || phonemes[0][0] < '0' || phonemes[0][0] > '9'))))
            throw SourceError(line.number, "expected one digit");
        // "a" may be used even if only "a0" is known, as SoundOf adds the digit.
        for (const std::string& name : phonemes)
            if (!isStress && !m_phonemes.contains(name) && !m_phonemes.contains(name + kUnstressed))
                throw SourceError(line.number, "there is no phoneme " + name);
        for (const std::string& word : SplitWords(line.left))
            to.push_back({line.number, ReadPlace(word, line.number), phonemes});
        if (isStress && (to.back().place.letters.size() != 1 || to.back().place.is_stressed))
            throw SourceError(line.number, "stress is decided for one letter");
    }

    // A line that another one above always forestalls is a mistake.
    void CheckOrder() const
    {
        for (const LetterRule& rule : rules)
            for (const LetterRule& earlier : rules)
            {
                if (&earlier == &rule)
                    break;
                const Place &one = earlier.place, &other = rule.place;
                // The earlier rule leaves nothing over only if it asks for no surroundings or
                // stress and reads no more letters than this one. Lines of different sources may
                // overlap.
                if (!one.surroundings.empty() || one.is_stressed || one.letters.size() > other.letters.size() || !IsOneSource(earlier.line, rule.line))
                    continue;
                // True if each letter that the later rule allows is allowed by the earlier one at
                // the same place. "a" forestalls "as" in this way, but "as" doesn't forestall "a".
                bool always = true;
                for (std::size_t i = 0; i < one.letters.size(); ++i)
                    always &= (other.letters[i] & ~one.letters[i]).none();
                if (always)
                    throw SourceError(rule.line, "line " + std::to_string(earlier.line % kLinesPerSource) + " always reads these letters first: put it below");
            }
    }

    const std::set<std::string>& m_phonemes;
    std::map<std::string, SourceLine> m_class_lines;  // those not read yet
    std::map<std::string, Letters, std::less<>> m_classes;
    std::map<std::string, std::vector<Row>> m_lists;  // "ab|c": rows to choose from, for surroundings
};

namespace {

using Sound = std::pair<std::string, std::size_t>;  // the phonemes, and how many further letters they stand for

// A line with 0 gives no stress but still ends the search, so it keeps later lines from giving
// any.
char DigitOf(const LetterRule& rule) { return rule.phonemes.empty() || rule.phonemes[0] == "0" ? char{0} : rule.phonemes[0][0]; }

// The first phoneme that has a form with this digit takes it; what never stands without
// one is unstressed.
Sound SoundOf(const LetterRule& rule, char digit, const std::set<std::string>& phonemes)
{
    std::string text;
    // Without stress there is no digit to place. A digit for which no phoneme of the rule has a
    // form is lost.
    bool isMarked = digit == 0;
    for (const std::string& name : rule.phonemes)
    {
        // With a0, a1 and k known, "a k" becomes "a1+k" for the digit 1 and "a0+k" without stress.
        // The "+" keeps several phonemes together as the sound of one letter.
        text += (text.empty() ? "" : "+") + name;
        if (!isMarked && phonemes.contains(name + digit))
        {
            text += digit;
            isMarked = true;
        }
        else if (!phonemes.contains(name))
            text += kUnstressed;
    }
    return {text, rule.place.letters.size() - 1};
}

bool AppliesTo(const LetterRule& rule, std::size_t letter, char digit)
{
    // Tests just the first letter and its stress. The other letters and the surroundings are left
    // to Fits or AskPlace.
    return rule.place.letters[0][letter] && (!rule.place.is_stressed || digit != 0);
}

// ==== Words ====

class CWordReader
{
public:
    CWordReader(const CRuleReader& source, std::string_view word) : m_source(source)
    {
        // Letters that no rule or class mentions are dropped before reading, so those around them
        // become neighbours: "ha?a" is read like "haa".
        for (const util::Character& letter : util::CharactersOf(word))
            if (const auto known = source.letters.find(std::string(letter.m_text)); known != source.letters.end())
                m_letters.push_back(known->second);
    }

    std::string Read(const std::set<std::string>& phonemes)
    {
        std::string names;
        for (m_place = 0; m_place < std::ssize(m_letters); ++m_place)
        {
            const char digit = DigitAt(m_place);
            const auto rule = std::ranges::find_if(m_source.rules, [&](const LetterRule& each) {
                return AppliesTo(each, LetterAt(m_place), digit) && Fits(each.place, m_place);
            });
            // A letter that no rule fits is silent, like the leaf that ReadLetter begins with.
            if (rule == m_source.rules.end())
                continue;
            auto [sound, more] = SoundOf(*rule, digit, phonemes);
            std::ranges::replace(sound, '+', ' ');
            names.append(names.empty() || sound.empty() ? "" : " ").append(sound);
            // The loop itself steps over the first letter, so only the further ones are added.
            m_place += static_cast<std::ptrdiff_t>(more);
        }
        return names;
    }

private:
    std::size_t LetterAt(std::ptrdiff_t place) const
    {
        // Any place outside the word counts as its edge, on both sides and at any distance.
        return place >= 0 && place < std::ssize(m_letters) ? m_letters[static_cast<std::size_t>(place)] : m_source.letters.size() + 1;
    }

    char DigitAt(std::ptrdiff_t place) const
    {
        // The first line that fits decides, as for sounds.
        const auto rule = std::ranges::find_if(m_source.stress, [&](const LetterRule& each) { return Fits(each.place, place); });
        return rule == m_source.stress.end() ? char{0} : DigitOf(*rule);
    }

    bool Fits(const Place& place, std::ptrdiff_t at) const
    {
        // Behind the end there is only the edge, which ReadLetters never gives, so a rule can't
        // read beyond the word.
        for (std::size_t i = 0; i < place.letters.size(); ++i)
            if (!place.letters[i][LetterAt(at + static_cast<std::ptrdiff_t>(i))])
                return false;
        // With "ch(!_)" at the second ch of "chch", the letters fit, but "_" fits behind them as
        // well. As must_fit is false, the rule fails and the next ones are tried.
        return std::ranges::all_of(place.surroundings, [&](const Surroundings& around) {
            return Fits(around, around.direction > 0 ? at + std::ssize(place.letters) : at - 1) == around.must_fit;
        });
    }

    bool Fits(const Surroundings& around, std::ptrdiff_t at) const
    {
        for (std::size_t state = 0;; at += around.direction)
        {
            const CAutomaton::State& here = around.automaton.At(state);
            // Fitting is tested before the distance, so surroundings that are complete just within
            // the limit still count. The limit also ends "_*", which would find the edge forever.
            if (here.fits || std::abs(at - m_place) > kFarthest)
                return here.fits;
            // The stress is looked up only where the state asks for it, since this means trying
            // the stress rules at that place.
            const std::vector<CAutomaton::Arc>& arcs = here.arcs[here.asks_stress && DigitAt(at) != 0];
            const auto arc = std::ranges::find_if(arcs, [&](const CAutomaton::Arc& each) { return each.letters[LetterAt(at)]; });
            if (arc == arcs.end())
                return false;
            state = arc->next;
        }
    }

    const CRuleReader& m_source;
    std::vector<std::size_t> m_letters;
    // Distances in Fits are counted from here, even while the stress of another letter is decided.
    std::ptrdiff_t m_place = 0;  // of the letter that is read
};

// ==== Trees ====

class CTreeMaker
{
public:
    CTreeMaker(const CRuleReader& source, const std::set<std::string>& phonemes) : m_source(source), m_phonemes(phonemes)
    {
        for (const auto& letter : source.letters)
            m_trees.letters.push_back(letter.first);
        NumberSounds();
    }

    LetterTrees Make()
    {
        // In the tree of a letter, that letter is already known, so what is asked at distance 0 is
        // answered while building.
        for (m_letter = 1; m_letter <= m_trees.letters.size(); ++m_letter)
        {
            Node tree = AskStress(0, [&](char digit) { return ReadLetter(digit); });

            // Letters that were read together with those before.
            for (std::size_t taken = 1; taken < m_longest; ++taken)
            {
                // Asks what came out for the letter before: any sound that still takes this many
                // letters.
                LetterTrees::Question question{.letter = 'P', .distance = -1};
                for (const auto& [sound, number] : m_sounds)
                    if (sound.second == taken)
                        question.Include(number);
                // Each letter passes the count on, less one. For "sch = tS", s gives tS with 2, c
                // gives nothing with 1 and h nothing with 0, so the letter behind h is read by its
                // own rules again.
                tree = Ask(question, Leaf({"", taken - 1}), tree);
            }
            m_trees.roots.push_back(tree);
        }
        DropUnused();
        // The trees are moved out, so a maker can be used only once.
        return std::move(m_trees);
    }

private:
    using Node = CTreeTable::Node;

    void NumberSounds()
    {
        // Zero is there even without stress rules, for letters that none of them fits.
        std::set<char> digits = {0};
        for (const LetterRule& rule : m_source.stress)
            digits.insert(DigitOf(rule));
        m_sounds = {{{"~", 0}, 0}, {{"-", 0}, 0}, {{"", 0}, 0}};
        for (const LetterRule& rule : m_source.rules)
        {
            m_longest = std::max(m_longest, rule.place.letters.size());
            // Whether a rule will meet a digit isn't known yet, so its sound is entered for each
            // of them.
            for (const char digit : digits)
                m_sounds.emplace(SoundOf(rule, digit, m_phonemes), 0);
        }
        // The silent leaves that Make puts in for letters already taken.
        for (std::size_t taken = 0; taken + 1 < m_longest; ++taken)
            m_sounds.emplace(Sound{"", taken}, 0);
        if (m_sounds.size() > kMost)
            throw SourceError(m_source.rules.back().line, "there are " + std::to_string(m_sounds.size()) + " different right sides; " + std::to_string(kMost) + " can be kept");
        // Numbers start from 1 and follow the order of the map. The same phonemes can stand there
        // more than once: tS from "sch" and tS from "ch" take 2 and 1 further letters and must be
        // told apart.
        for (auto& [sound, number] : m_sounds)
        {
            m_trees.phonemes.push_back(sound.first);
            number = static_cast<std::uint8_t>(m_trees.phonemes.size());
        }
    }

    Node Leaf(const Sound& sound) { return m_table.Leaf(m_sounds.at(sound)); }

    Node Ask(const LetterTrees::Question& question, Node yes, Node no)
    {
        if (const std::optional<Node> node = m_table.Ask(question, yes, no))
            return *node;
        throw SourceError(1, "there are too many rules");
    }

    Node AskLetters(int distance, const Letters& letters, Node yes, Node no)
    {
        // No node is needed for the letter that the tree belongs to.
        if (distance == 0)
            return letters[m_letter] ? yes : no;
        LetterTrees::Question question{.letter = 'G', .distance = static_cast<std::int8_t>(distance)};
        // Goes one beyond the letters to include the edge.
        for (std::size_t letter = 1; letter <= m_trees.letters.size() + 1; ++letter)
            if (letters[letter])
                question.Include(static_cast<std::uint8_t>(letter));
        return Ask(question, yes, no);
    }

    // Whether what stands from `distance` on fits.
    Node AskSurroundings(const Surroundings& around, int distance, Node yes, Node no)
    {
        // Remembers the node for each state and distance. Ways that part and meet again then share
        // it; without this, the work could double with each letter.
        std::map<std::pair<std::size_t, int>, Node> known;
        const std::function<Node(std::size_t, int)> ask = [&](std::size_t state, int at) -> Node {
            const CAutomaton::State& here = around.automaton.At(state);
            if (here.fits)
                return yes;
            // The same limit as in CWordReader::Fits, and tested after fitting there, too.
            if (std::abs(at) > kFarthest)
                return no;
            if (const auto found = known.find({state, at}); found != known.end())
                return found->second;
            const auto askLetters = [&](bool stressed) {
                Node node = no;
                // Each arc falls through to the one built before it, and the first of all to `no`.
                // At distance 0, arcs without the letter itself are skipped, which saves building
                // what follows them.
                for (const CAutomaton::Arc& arc : here.arcs[stressed])
                    if (at != 0 || arc.letters[m_letter])
                        node = AskLetters(at, arc.letters, ask(arc.next, at + around.direction), node);
                return node;
            };
            const Node node = here.asks_stress ? AskStress(at, [&](char digit) { return askLetters(digit != 0); }) : askLetters(false);
            return known[{state, at}] = node;
        };
        return ask(0, distance);
    }

    Node AskPlace(const Place& place, int distance, Node yes, Node no)
    {
        const int length = static_cast<int>(place.letters.size());
        // The place may cover the letter itself, when the stress of a neighbour is asked. With 3
        // letters from distance -1 on, it is the one at index 1; if that doesn't allow it, nothing
        // needs to be built.
        if (distance <= 0 && distance + length > 0 && !place.letters[static_cast<std::size_t>(-distance)][m_letter])
            return no;
        // Built from the last question to the first, since a node needs its answers before it. So
        // the letters are asked first and the surroundings after them. For "!", the two answers
        // change places.
        Node node = yes;
        for (const Surroundings& around : place.surroundings)
            node = AskSurroundings(around, around.direction > 0 ? distance + length : distance - 1, around.must_fit ? node : no, around.must_fit ? no : node);
        for (int i = length; i-- > 0;)
            node = AskLetters(distance + i, place.letters[static_cast<std::size_t>(i)], node, no);
        return node;
    }

    // Goes on with the digit that the letter at this distance gets.
    Node AskStress(int distance, const std::function<Node(char digit)>& next)
    {
        // What follows is built once for each digit, however many stress rules give it.
        std::map<char, Node> nodes;
        const auto nextFor = [&](char digit) {
            if (!nodes.contains(digit))
                nodes[digit] = next(digit);
            return nodes[digit];
        };
        Node node = nextFor(0);
        // From the last rule to the first, so the first one is asked first, as DigitAt tries them.
        // If none fits, the digit is 0.
        for (auto rule = m_source.stress.rbegin(); rule != m_source.stress.rend(); ++rule)
            node = AskPlace(rule->place, distance, nextFor(DigitOf(*rule)), node);
        return node;
    }

    // Rules behind one that always fits leave nodes that nobody comes to.
    void DropUnused()
    {
        std::vector<LetterTrees::Node>& nodes = m_trees.nodes;
        // In `places`, any other value marks a node as used at first; later it is the new index of
        // the node.
        constexpr Node kUnused = ~Node{0};
        std::vector<Node> places(nodes.size(), kUnused);
        for (const Node root : m_trees.roots)
            places[root] = 0;
        for (Node i = static_cast<Node>(nodes.size()); i-- > 0;)  // children stand before their parents
            if (places[i] != kUnused && nodes[i].question != LetterTrees::Node::kLeaf)
                places[nodes[i].yes] = places[nodes[i].no] = 0;
        Node used = 0;
        // Nodes move only towards the front, so none is overwritten before it is read, and
        // children have their new index before a parent needs it. Indexes given out by m_table
        // earlier no longer hold after this.
        for (Node i = 0; i < nodes.size(); ++i)
            if (places[i] != kUnused)
            {
                LetterTrees::Node node = nodes[i];
                if (node.question != LetterTrees::Node::kLeaf)
                {
                    node.yes = places[node.yes];
                    node.no = places[node.no];
                }
                places[i] = used;
                nodes[used++] = node;
            }
        nodes.resize(used);
        for (Node& root : m_trees.roots)
            root = places[root];
    }

    Node ReadLetter(char digit)
    {
        Node node = Leaf({"", 0});
        // Built backwards for the same reason as in AskStress. The digit is known here, so rules
        // for stressed letters can be left out without asking.
        for (auto rule = m_source.rules.rbegin(); rule != m_source.rules.rend(); ++rule)
            if (AppliesTo(*rule, m_letter, digit))
                node = AskPlace(rule->place, 0, Leaf(SoundOf(*rule, digit, m_phonemes)), node);
        return node;
    }

    const CRuleReader& m_source;
    const std::set<std::string>& m_phonemes;
    // Stands before m_table, which is constructed with it.
    LetterTrees m_trees;
    CTreeTable m_table{m_trees};
    std::size_t m_letter = 0;   // whose tree is being made
    std::size_t m_longest = 1;  // row of letters that a rule reads
    std::map<Sound, std::uint8_t> m_sounds;
};

}

// The names are moved into m_phonemes first, as the reader checks rules against them while it is
// constructed. What it has read then serves both Read and Compile.
CLetterRules::CLetterRules(const std::vector<SourceSection>& sections, std::set<std::string> phonemes)
    : m_phonemes(std::move(phonemes)), m_rules(std::make_shared<CRuleReader>(sections, m_phonemes))
{
}

std::string CLetterRules::Read(std::string_view word) const { return CWordReader(*m_rules, word).Read(m_phonemes); }

// Each call needs a new maker, as Make gives its trees away.
LetterTrees CLetterRules::Compile() const { return CTreeMaker(*m_rules, m_phonemes).Make(); }

}
