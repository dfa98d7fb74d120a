#include "langkit/numbers.h"

#include "util/ascii.h"
#include "util/characters.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <optional>
#include <set>
#include <stdexcept>
#include <tuple>

namespace qlv::langkit {

using namespace datakit;

namespace {

// A reading is what becomes of all digit strings of one length: a text at once, then a
// node that goes on with the next digit. Texts move as far forward as they can and
// equal nodes exist once, so that equal readings are the same node.
struct Reading
{
    std::string text;
    int node = -1;  // -1: none of the strings can be read

    bool IsSet() const { return node >= 0; }
    auto operator<=>(const Reading&) const = default;
};

using Digits = std::array<Reading, 10>;
constexpr int kEnd = 0;  // the node after the last digit

// Where a rule lacks some digits, all that was read before them must be remembered, and
// the cases don't end.
constexpr std::size_t kMostNodes = 50'000;

std::size_t CommonPrefix(std::string_view a, std::string_view b)
{
    return static_cast<std::size_t>(std::ranges::mismatch(a, b).in1 - a.begin());
}

class CReadings
{
public:
    const Digits& At(int node) const { return m_nodes[static_cast<std::size_t>(node)].digits; }
    bool IsTotal(int node) const { return m_nodes[static_cast<std::size_t>(node)].isTotal; }

    // From what each next digit leads to.
    Reading Make(Digits digits)
    {
        std::optional<std::string> common;
        bool isTotal = true;
        for (const Reading& next : digits)
        {
            isTotal = isTotal && next.IsSet() && IsTotal(next.node);
            if (next.IsSet())
                common = common ? common->substr(0, CommonPrefix(*common, next.text)) : next.text;
        }
        if (!common)
            return {};
        for (Reading& next : digits)
            next.text.erase(0, next.IsSet() ? common->size() : 0);
        const auto [known, isNew] = m_known.try_emplace(digits, static_cast<int>(m_nodes.size()));
        if (isNew)
            m_nodes.push_back({digits, isTotal});
        if (m_nodes.size() > kMostNodes)
            throw std::length_error("too many cases");
        return {*common, known->second};
    }

    // One reading, then the other with the digits that follow.
    Reading Join(const Reading& a, const Reading& b)
    {
        if (!a.IsSet() || !b.IsSet())
            return {};
        if (a.node == kEnd)
            return {a.text + b.text, b.node};
        const auto key = std::tuple(a.node, b);
        auto known = m_joined.find(key);
        if (known == m_joined.end())
        {
            Digits digits = At(a.node);
            for (Reading& next : digits)
                next = Join(next, b);
            known = m_joined.emplace(key, Make(digits)).first;
        }
        return {a.text + known->second.text, known->second.node};
    }

    // The first of some readings that knows a string has it.
    Reading Choose(std::vector<Reading> readings)
    {
        std::set<int> seen;
        std::vector<Reading> useful;
        for (Reading& reading : readings)
            if (reading.IsSet() && seen.insert(reading.node).second)
            {
                const bool isTotal = IsTotal(reading.node);
                useful.push_back(std::move(reading));
                if (isTotal)
                    break;
            }
        if (useful.empty())
            return {};
        if (useful.size() == 1)
            return useful.front();

        std::string common = useful.front().text;
        for (const Reading& reading : useful)
            common.resize(CommonPrefix(common, reading.text));
        for (Reading& reading : useful)
            reading.text.erase(0, common.size());
        auto known = m_chosen.find(useful);
        if (known == m_chosen.end())
        {
            Digits digits;
            for (std::size_t d = 0; d < digits.size(); ++d)
            {
                std::vector<Reading> next;
                for (const Reading& reading : useful)
                    if (const Reading& step = At(reading.node)[d]; step.IsSet())
                        next.push_back({reading.text + step.text, step.node});
                digits[d] = Choose(std::move(next));
            }
            known = m_chosen.emplace(useful, Make(digits)).first;
        }
        return {common + known->second.text, known->second.node};
    }

    std::optional<std::string> Apply(Reading reading, std::string_view digits) const
    {
        for (const char digit : digits)
        {
            if (!reading.IsSet())
                return {};
            const Reading& next = At(reading.node)[static_cast<std::size_t>(digit - '0')];
            reading = {reading.text + next.text, next.node};
        }
        return reading.IsSet() ? std::optional(reading.text) : std::nullopt;
    }

private:
    struct Node
    {
        Digits digits;
        bool isTotal = false;  // knows every string
    };

    std::vector<Node> m_nodes = {{{}, true}};
    std::map<Digits, int> m_known;
    std::map<std::tuple<int, Reading>, Reading> m_joined;
    std::map<std::vector<Reading>, Reading> m_chosen;
};

// A piece of the right side: a text, or a rule for the digits that a letter stands for.
struct Piece
{
    std::string text;
    std::string rule;
    char letter = 0;
};

// "a?abbb = {tens a} thousand {hundreds b}" with each "?" decided.
struct Line
{
    int number = 0;
    std::string digits;       // 0 to 9 stand for themselves
    std::vector<Piece> pieces;
    std::string each;         // "0* = {each digit}": the rule for every digit
    std::string gap = " ";    // before each of them; none for {joined digit}
    bool isOpen = false;      // any digits may follow
};

struct NumberRule
{
    int number = 0;
    std::vector<Line> lines;
};

class CNumberCompiler
{
public:
    explicit CNumberCompiler(std::span<const SourceSection> source);

    NumberReader Compile();

private:
    void AddLetters(const SourceSection& section);
    void AddLine(NumberRule& rule, const SourceLine& source);
    const NumberRule& Find(const std::string& name, int line) const;
    Reading ReadingOf(const std::string& name, std::size_t length, int line);
    Reading ReadingOf(const Line& line, std::size_t length);
    Reading ReadEach(const Line& line, std::size_t length);
    Reading ReadInOrder(const Line& line);
    Reading ReadByCases(const Line& line, std::string& digits);
    std::uint16_t StateOf(int node);
    void AddRule(const std::string& name, const NumberRule& rule);

    std::map<std::string, NumberRule> m_rules;
    CReadings m_readings;
    std::map<std::pair<std::string, std::size_t>, Reading> m_known;
    std::set<std::pair<std::string, std::size_t>> m_open;  // being worked out
    NumberReader m_reader;
    std::map<int, std::uint16_t> m_states;
};

constexpr std::string_view kLetters = "letters";

CNumberCompiler::CNumberCompiler(std::span<const SourceSection> source)
{
    for (const SourceSection& section : source)
    {
        if (section.title.starts_with(kLetters))
        {
            AddLetters(section);
            continue;
        }
        const auto [rule, isNew] = m_rules.try_emplace(section.title);
        if (!isNew)
            throw SourceError(section.number, "[" + section.title + "] stands here twice");
        rule->second.number = section.number;
        for (const SourceLine& line : section.lines)
            AddLine(rule->second, line);
    }
}

// "a A = 에이": texts for single characters, for languages that read more than numbers so.
// [letters] spells Latin letters, and does so from state 1; [letters hanja] is a rule for
// patterns, which copies what it doesn't know.
void CNumberCompiler::AddLetters(const SourceSection& section)
{
    constexpr std::uint16_t kSpelling = 1;

    m_reader.states.resize(std::max<std::size_t>(m_reader.states.size(), kSpelling + 1));
    const std::string name = section.title == kLetters ? "" : section.title.substr(kLetters.size() + 1);
    const auto start = name.empty() ? kSpelling : static_cast<std::uint16_t>(m_reader.states.size());
    if (!name.empty())
        m_reader.rules[name] = start;

    std::map<std::string, std::string> texts;
    for (const SourceLine& line : section.lines)
        for (const std::string& letter : SplitWords(line.left))
            if (util::FirstCharacter(letter).m_text.size() != letter.size() || !texts.emplace(letter, line.right).second)
                throw SourceError(line.number, "\"" + letter + "\" is no single letter, or already there");

    // A state for each beginning of a letter, which has several bytes.
    std::map<std::string, std::uint16_t> places = {{"", start}};
    if (!name.empty())
        m_reader.states.emplace_back();
    for (const auto& [letter, text] : texts)
        for (std::size_t size = 1; size < letter.size(); ++size)
            if (places.emplace(letter.substr(0, size), static_cast<std::uint16_t>(m_reader.states.size())).second)
                m_reader.states.emplace_back();
    for (const auto& [begun, state] : places)
        for (int byte = 0; byte < 256; ++byte)
        {
            const std::string read = begun + static_cast<char>(byte);
            const auto text = texts.find(read);
            const auto longer = places.find(read);
            AutomatonArc arc{.next = start};
            if (text != texts.end())
                arc.output = text->second;
            else if (longer != places.end())
                arc.next = longer->second;
            else if (name.empty())
                continue;  // nothing can be said for it
            else
                arc.copied = static_cast<std::uint8_t>(std::min(read.size(), kMostCopied));
            AppendArc(m_reader.states[state], static_cast<std::uint8_t>(byte), std::move(arc));
        }
}

void CNumberCompiler::AddLine(NumberRule& rule, const SourceLine& source)
{
    Line line;
    line.number = source.number;
    if (!source.has_right || source.left.empty())
        throw SourceError(source.number, "expected digits, \"=\" and how to read them");

    std::string_view right = source.right;
    while (!right.empty())
    {
        const std::size_t open = std::min(right.find('{'), right.size());
        if (open > 0)
            line.pieces.push_back({std::string(right.substr(0, open)), {}, 0});
        right.remove_prefix(open);
        if (right.empty())
            break;
        const std::size_t close = right.find('}');
        const std::vector<std::string> words = SplitWords(right.substr(1, std::min(close, right.size()) - 1));
        if (close == std::string_view::npos || words.size() != 2)
            throw SourceError(source.number, "expected {rule letter}");
        if (words[0] == "each" || words[0] == "joined")
        {
            line.each = words[1];
            line.gap = words[0] == "each" ? " " : "";
        }
        else if (words[1].size() == 1 && source.left.find(words[1]) != std::string::npos && !util::IsAsciiDigit(words[1][0]))
            line.pieces.push_back({{}, words[0], words[1][0]});
        else
            throw SourceError(source.number, "\"" + words[1] + "\" is no letter of the left side");
        right.remove_prefix(close + 1);
    }

    std::string left = source.left;
    line.isOpen = left.back() == '*';
    if (line.isOpen)
        left.pop_back();
    if (line.isOpen != !line.each.empty() || (line.isOpen && !line.pieces.empty()))
        throw SourceError(source.number, "\"*\" on the left goes with {each rule} alone on the right");

    // With each "?" the line becomes two, the longer one first.
    std::vector<std::string> variants = {""};
    for (std::size_t i = 0; i < left.size(); ++i)
    {
        if (!std::isalnum(static_cast<unsigned char>(left[i])))
            throw SourceError(source.number, "a number is written with digits, letters, \"?\" and \"*\"");
        const bool isOptional = i + 1 < left.size() && left[i + 1] == '?';
        const std::size_t count = variants.size();
        for (std::size_t v = 0; v < count; ++v)
        {
            if (isOptional)
                variants.push_back(variants[v]);
            variants[v] += left[i];
        }
        i += isOptional;
    }
    std::ranges::sort(variants, std::greater<>{}, &std::string::size);
    variants.erase(std::unique(variants.begin(), variants.end()), variants.end());
    for (const std::string& digits : variants)
    {
        line.digits = digits;
        rule.lines.push_back(line);
    }
}

const NumberRule& CNumberCompiler::Find(const std::string& name, int line) const
{
    const auto rule = m_rules.find(name);
    if (rule == m_rules.end())
        throw SourceError(line, "there is no rule [" + name + "]");
    return rule->second;
}

Reading CNumberCompiler::ReadingOf(const std::string& name, std::size_t length, int line)
{
    const auto key = std::pair(name, length);
    if (const auto known = m_known.find(key); known != m_known.end())
        return known->second;
    const NumberRule& rule = Find(name, line);
    if (!m_open.insert(key).second)
        throw SourceError(rule.number, "[" + name + "] needs itself for the same digits");
    std::vector<Reading> readings;
    for (const Line& alternative : rule.lines)
        readings.push_back(ReadingOf(alternative, length));
    m_open.erase(key);
    return m_known[key] = m_readings.Choose(std::move(readings));
}

Reading CNumberCompiler::ReadingOf(const Line& line, std::size_t length)
{
    if (line.isOpen)
        return length >= line.digits.size() ? ReadEach(line, length) : Reading();
    if (length != line.digits.size())
        return {};

    // In the order of the digits? Otherwise, as for "einundzwanzig", each case counts.
    std::size_t place = 0;
    bool isInOrder = true;
    for (const Piece& piece : line.pieces)
        if (piece.letter)
        {
            const std::size_t found = line.digits.find(piece.letter, place);
            const std::size_t last = line.digits.rfind(piece.letter);
            if (last == std::string::npos)  // an optional letter that is missing
                continue;
            isInOrder = isInOrder && found != std::string::npos && line.digits.find_first_not_of(piece.letter, found) > last;
            place = last + 1;
        }
    if (isInOrder)
        return ReadInOrder(line);
    if (std::ranges::count_if(line.digits, [](char c) { return !util::IsAsciiDigit(c); }) > 4)
        throw SourceError(line.number, "more than four digits are read in another order than they stand");
    std::string digits;
    return ReadByCases(line, digits);
}

Reading CNumberCompiler::ReadEach(const Line& line, std::size_t length)
{
    const Reading one = ReadingOf(line.each, 1, line.number);
    Reading all = {"", kEnd};
    for (std::size_t i = length; i-- > 0;)
    {
        Digits digits;
        for (std::size_t d = 0; d < digits.size() && one.IsSet(); ++d)
            if (i >= line.digits.size() || !util::IsAsciiDigit(line.digits[i]) || line.digits[i] == static_cast<char>('0' + d))
            {
                const Reading& next = m_readings.At(one.node)[d];
                if (next.IsSet())
                    digits[d] = m_readings.Join({line.gap + one.text + next.text, next.node}, all);
            }
        all = m_readings.Make(digits);
    }
    return all;
}

Reading CNumberCompiler::ReadInOrder(const Line& line)
{
    // Passes over digits that the right side doesn't ask for.
    const auto skip = [&](char c) {
        Digits digits;
        for (std::size_t d = 0; d < digits.size(); ++d)
            if (!util::IsAsciiDigit(c) || c == static_cast<char>('0' + d))
                digits[d] = {"", kEnd};
        return m_readings.Make(digits);
    };

    std::vector<Reading> parts;
    std::size_t place = 0;
    for (const Piece& piece : line.pieces)
    {
        if (!piece.letter)
        {
            parts.push_back({piece.text, kEnd});
            continue;
        }
        const std::size_t begin = line.digits.find(piece.letter, place);
        if (begin == std::string::npos)
            continue;
        while (place < begin)
            parts.push_back(skip(line.digits[place++]));
        while (place < line.digits.size() && line.digits[place] == piece.letter)
            ++place;
        parts.push_back(ReadingOf(piece.rule, place - begin, line.number));
    }
    while (place < line.digits.size())
        parts.push_back(skip(line.digits[place++]));

    Reading all = {"", kEnd};
    for (auto part = parts.rbegin(); part != parts.rend(); ++part)
        all = m_readings.Join(*part, all);
    return all;
}

// Works out every string of digits that the line fits and that begins with `digits`.
Reading CNumberCompiler::ReadByCases(const Line& line, std::string& digits)
{
    if (digits.size() < line.digits.size())
    {
        const char wanted = line.digits[digits.size()];
        Digits next;
        for (std::size_t d = 0; d < next.size(); ++d)
            if (!util::IsAsciiDigit(wanted) || wanted == static_cast<char>('0' + d))
            {
                digits += static_cast<char>('0' + d);
                next[d] = ReadByCases(line, digits);
                digits.pop_back();
            }
        return m_readings.Make(next);
    }

    std::string text;
    for (const Piece& piece : line.pieces)
    {
        text += piece.text;
        if (!piece.letter)
            continue;
        std::string part;
        for (std::size_t i = 0; i < digits.size(); ++i)
            if (line.digits[i] == piece.letter)
                part += digits[i];
        if (part.empty())
            continue;
        const std::optional<std::string> read = m_readings.Apply(ReadingOf(piece.rule, part.size(), line.number), part);
        if (!read)
            return {};
        text += *read;
    }
    return {text, kEnd};
}

// Whatever is no digit is copied: no text stops the reader.
void CopyOtherBytes(AutomatonState& state, std::uint16_t self)
{
    state.by_byte.insert(state.by_byte.begin(), {0, '0' - 1, self, {}, 1});
    state.by_byte.push_back({'9' + 1, 0xFF, self, {}, 1});
}

std::uint16_t CNumberCompiler::StateOf(int node)
{
    const auto [known, isNew] = m_states.try_emplace(node, static_cast<std::uint16_t>(m_reader.states.size()));
    const std::uint16_t self = known->second;
    if (!isNew)
        return self;
    m_reader.states.emplace_back();
    AutomatonState state;
    for (std::size_t d = 0; d < 10 && node != kEnd; ++d)
    {
        const Reading& next = m_readings.At(node)[d];
        AppendArc(state, static_cast<std::uint8_t>('0' + d), {.next = StateOf(next.node), .output = next.text});
    }
    CopyOtherBytes(state, self);
    m_reader.states[self] = std::move(state);
    return self;
}

void CNumberCompiler::AddRule(const std::string& name, const NumberRule& rule)
{
    const auto rest = std::ranges::find_if(rule.lines, [](const Line& line) { return line.isOpen && line.digits.empty(); });
    if (rest == rule.lines.end())
        return;  // only other rules can use it

    const Reading digit = ReadingOf(rest->each, 1, rest->number);
    if (!digit.IsSet() || !m_readings.IsTotal(digit.node))
        throw SourceError(rest->number, "[" + rest->each + "] must know every digit");

    const auto start = static_cast<std::uint16_t>(m_reader.states.size());
    const auto loop = static_cast<std::uint16_t>(start + 1);
    m_reader.rules[name] = start;
    m_reader.states.resize(m_reader.states.size() + 2);

    const std::size_t longest = std::ranges::max(rule.lines, {}, [](const Line& line) { return line.digits.size(); }).digits.size();
    AutomatonState dispatch;
    for (std::size_t length = 1; length <= longest; ++length)
    {
        const Reading reading = ReadingOf(name, length, rule.number);
        const auto left = static_cast<std::uint16_t>(length);
        dispatch.by_bytes_left.push_back({left, left, StateOf(reading.node), reading.text});
    }
    dispatch.by_bytes_left.push_back({static_cast<std::uint16_t>(longest + 1), kAnyNumber, loop});
    m_reader.states[start] = std::move(dispatch);

    AutomatonState each;
    for (std::size_t d = 0; d < 10; ++d)
    {
        const auto byte = static_cast<std::uint16_t>('0' + d);
        each.by_byte.push_back({byte, byte, loop, rest->gap + digit.text + m_readings.At(digit.node)[d].text});
    }
    CopyOtherBytes(each, loop);
    m_reader.states[loop] = std::move(each);
}

NumberReader CNumberCompiler::Compile()
{
    for (const auto& [name, rule] : m_rules)
        try
        {
            AddRule(name, rule);
        }
        catch (const std::length_error&)
        {
            throw SourceError(rule.number, "[" + name + "] has too many cases: a rule that it uses may lack some digits");
        }
    return std::move(m_reader);
}

}

NumberReader CompileNumbers(std::span<const SourceSection> source)
{
    return CNumberCompiler(source).Compile();
}

}
