#include "frontend/text/regex.h"

#include <algorithm>
#include <cassert>
#include <string>
#include <utility>

namespace qlv::frontend::tn {

namespace {

// What stands for an operator in the translated pattern; all other bytes mean themselves.
enum Code : unsigned char
{
    kOpen = 1, kClose, kOptional, kStar, kPlus, kOr,
    kAny = 16, kDigit, kBlank,
    kOpenSet = 20, kCloseSet,
};

std::string Translate(std::string_view pattern)
{
    constexpr std::string_view kSigns = "()?*+|.[]";
    constexpr unsigned char kCodes[] = {kOpen, kClose, kOptional, kStar, kPlus, kOr, kAny, kOpenSet, kCloseSet};
    std::string codes;
    for (std::size_t i = 0; i < pattern.size(); ++i)
    {
        if (pattern[i] == '\\' && i + 1 < pattern.size())
        {
            ++i;
            codes += pattern[i] == 'd' ? char{kDigit} : pattern[i] == 's' ? char{kBlank} : pattern[i];
            continue;
        }
        const std::size_t sign = kSigns.find(pattern[i]);
        codes += sign == std::string_view::npos ? pattern[i] : static_cast<char>(kCodes[sign]);
    }
    return codes;
}

}

// Makes pieces of the program that jump by distances, so they can be put together.
struct regex::Parser
{
    regex& target;
    std::string codes;
    std::size_t at = 0;
    std::int32_t groups = 0;

    bool Takes(unsigned char code)
    {
        if (at >= codes.size() || static_cast<unsigned char>(codes[at]) != code)
            return false;
        ++at;
        return true;
    }

    static std::int32_t Length(const Program& program) { return static_cast<std::int32_t>(program.size()); }
    static void Append(Program& program, const Program& more) { program.insert(program.end(), more.begin(), more.end()); }
    Instruction Split(std::int32_t first, std::int32_t second) { return {Instruction::Split, first, second, target.m_splits++}; }

    Program Group()
    {
        const std::int32_t place = 2 * groups++;
        assert(place + 1 < static_cast<std::int32_t>(2 * SubTracker::kGroups));
        Program program = {{Instruction::Save, place}};
        Append(program, Alternatives());
        program.push_back({Instruction::Save, place + 1});
        return program;
    }

    Program Alternatives()
    {
        Program left = Sequence();
        if (!Takes(kOr))
            return left;
        const Program right = Alternatives();
        Program program = {Split(1, Length(left) + 2)};
        Append(program, left);
        program.push_back({Instruction::Jump, Length(right) + 1});
        Append(program, right);
        return program;
    }

    Program Sequence()
    {
        Program program;
        while (at < codes.size() && codes[at] != kClose && codes[at] != kOr)
        {
            Program part = Atom();
            while (at < codes.size() && codes[at] >= kOptional && codes[at] <= kPlus)
                part = Repeated(std::move(part), codes[at++]);
            Append(program, part);
        }
        return program;
    }

    Program Repeated(Program part, char how)
    {
        const std::int32_t length = Length(part);
        if (how == kPlus)
        {
            part.push_back(Split(-length, 1));
            return part;
        }
        Program program = {Split(1, length + (how == kStar ? 2 : 1))};
        Append(program, part);
        if (how == kStar)
            program.push_back({Instruction::Jump, -length - 1});
        return program;
    }

    Program Atom()
    {
        if (Takes(kOpen))
        {
            Program group = Group();
            [[maybe_unused]] const bool isClosed = Takes(kClose);
            assert(isClosed);
            return group;
        }
        const auto code = static_cast<unsigned char>(codes[at++]);
        Bytes bytes;
        switch (code)
        {
        case kAny: bytes.set(); break;
        case kDigit: AddRange(bytes, '0', '9'); break;
        case kBlank: bytes.set(' ').set('\t'); break;
        case kOpenSet: ReadSet(bytes); break;
        default: bytes.set(code);
        }
        bytes.reset(0);  // texts end there
        target.m_bytes.push_back(bytes);
        return {{Instruction::Byte, 0, 0, target.m_bytes.size() - 1}};
    }

    void ReadSet(Bytes& bytes)
    {
        while (!Takes(kCloseSet))
        {
            assert(at < codes.size());
            const auto low = static_cast<unsigned char>(codes[at++]);
            const bool isRange = at + 1 < codes.size() && codes[at] == '-' && codes[at + 1] != kCloseSet;
            AddRange(bytes, low, isRange ? static_cast<unsigned char>(codes[at + 1]) : low);
            at += isRange ? 2 : 0;
        }
    }

    static void AddRange(Bytes& bytes, unsigned char low, unsigned char high)
    {
        for (std::size_t byte = low; byte <= high; ++byte)
            bytes.set(byte);
    }
};

regex::regex(std::string_view pattern)
{
    Parser parser{*this, Translate(pattern)};
    m_program = parser.Group();
    m_program.push_back({});
    assert(parser.at == parser.codes.size());

    std::vector<std::size_t> ways = {0};
    std::vector<bool> isKnown(m_program.size());
    while (!ways.empty())
    {
        const std::size_t at = ways.back();
        ways.pop_back();
        if (isKnown[at])
            continue;
        isKnown[at] = true;
        const Instruction& instruction = m_program[at];
        const auto go = [&](std::int32_t distance) { ways.push_back(at + static_cast<std::size_t>(distance)); };
        switch (instruction.kind)
        {
        case Instruction::Byte: m_first |= m_bytes[instruction.number]; break;
        case Instruction::Split: go(instruction.second); [[fallthrough]];
        case Instruction::Jump: go(instruction.first); break;
        case Instruction::Save: go(1); break;
        case Instruction::Match: m_first.set(); break;  // even nothing matches
        }
    }
}

bool regex::Search(std::string_view text, std::size_t from, SubTracker& found) const
{
    found.places.fill(SubTracker::kNowhere);
    found.groups = 0;

    // Ways not taken yet, and places to put back when one has failed.
    struct Way
    {
        std::size_t at, position;
        bool isPlace;
    };
    std::vector<Way> ways;

    const auto nextStart = [&](std::size_t at) {
        while (at < text.size() && !m_first[static_cast<unsigned char>(text[at])])
            ++at;
        return at;
    };
    const std::size_t origin = nextStart(from);
    std::vector<bool> wasHere(m_splits * (text.size() - origin + 1));  // a way that has failed fails again, wherever the match begins
    for (std::size_t start = origin; start <= text.size(); start = nextStart(start + 1))
    {
        ways.push_back({0, start, false});
        while (!ways.empty())
        {
            auto [at, position, isPlace] = ways.back();
            ways.pop_back();
            if (isPlace)
            {
                found.places[at] = position;
                continue;
            }
            for (bool goesOn = true; goesOn;)
            {
                const Instruction& instruction = m_program[at];
                switch (instruction.kind)
                {
                case Instruction::Byte:
                    goesOn = position < text.size() && m_bytes[instruction.number][static_cast<unsigned char>(text[position])];
                    ++position;
                    ++at;
                    break;
                case Instruction::Split:
                {
                    auto&& isKnown = wasHere[(position - origin) * m_splits + instruction.number];
                    goesOn = !isKnown;
                    isKnown = true;
                    if (goesOn)
                        ways.push_back({at + static_cast<std::size_t>(instruction.second), position, false});
                    [[fallthrough]];
                }
                case Instruction::Jump: at += static_cast<std::size_t>(instruction.first); break;
                case Instruction::Save:
                {
                    const auto place = static_cast<std::size_t>(instruction.first);
                    ways.push_back({place, found.places[place], true});
                    found.places[place] = position;
                    found.groups = std::max(found.groups, (place + 1) / 2);
                    ++at;
                    break;
                }
                case Instruction::Match: return true;
                }
            }
        }
    }
    return false;
}

}
