#include "frontend/data/automaton.h"

#include "util/bisect.h"
#include "util/byte_reader.h"

#include <algorithm>
#include <limits>

namespace qlv::frontend {

namespace {

constexpr std::size_t kBase = 4;  // offsets count from here
constexpr std::size_t kStateSize = 24;
constexpr std::size_t kArcSize = 12;
constexpr std::uint32_t kLongestCopy = 6;  // actions up to here copy so many bytes

// More steps without a byte read are a circle: no automaton holds back so long a text.
constexpr int kMostStepsInPlace = 1000;

// A text that grows beyond this comes from a damaged automaton.
constexpr std::size_t MostOutput(std::size_t read) { return 100'000 + 20 * read; }

enum ArcKind { ByBytesLeft, ByByte, ByRange };

std::uint8_t Byte(char c) { return static_cast<std::uint8_t>(c); }

// Where an arc stands of `count` ones in rising order. `compare` answers where the wanted value stands to that of an arc.
template<class Compare>
const char* Find(const CBlock& block, std::uint64_t first, std::uint32_t count, std::size_t size, Compare compare)
{
    if (first + std::uint64_t{count} * size > block.size())
        return nullptr;
    const auto found = util::Bisect(count, [&](std::uint32_t i) { return compare(&block[first + i * size]); });
    return found ? &block[first + *found * size] : nullptr;
}

template<class Compare>
const char* FindPlain(const CBlock& block, std::uint16_t state, ArcKind kind, Compare compare)
{
    const std::size_t head = kBase + state * kStateSize + kind * 8;
    if (head + 8 > block.size())
        return nullptr;
    const std::uint64_t first = kBase + util::Load<std::uint32_t>(&block[head + 4]) * std::uint64_t{kArcSize};
    return Find(block, first, util::Load<std::uint32_t>(&block[head]), kArcSize, compare);
}

bool IsPacked(const CBlock& block) { return block.size() >= 2 * kBase && (util::Load<std::uint32_t>(&block[0]) & CDFA::kPacked) != 0; }

// The arcs of one kind take `keys` bytes and the number of their step.
template<class Compare>
std::optional<CDFA::Arc> FindPacked(const CBlock& block, std::uint16_t state, ArcKind kind, std::size_t keys, Compare compare)
{
    constexpr std::uint64_t kSteps = 2 * kBase;
    const auto stepAt = [](std::uint64_t number) { return kSteps + number * sizeof(CDFA::PackedStep); };

    const auto steps = util::Load<std::uint32_t>(&block[kBase]);
    const std::uint64_t head = stepAt(steps) + (state * std::uint64_t{3} + kind) * 4;
    if (head + 4 > block.size())
        return {};
    const std::uint64_t row = util::Load<std::uint32_t>(&block[head]);
    if (row == 0 || row + 2 > block.size())
        return {};
    const char* const arc = Find(block, row + 2, util::Load<std::uint16_t>(&block[row]), keys + 2, compare);
    const std::uint32_t number = arc ? util::Load<std::uint16_t>(arc + keys) : steps;
    if (number >= steps)
        return {};
    const auto step = util::Load<CDFA::PackedStep>(&block[stepAt(number)]);
    return CDFA::Arc{step.action, step.next, step.length, step.stays != 0};
}

int CompareToRange(std::size_t value, std::size_t low, std::size_t high) { return value > high ? 1 : value < low ? -1 : 0; }

}

std::optional<CDFA::Arc> CDFA::FindArcByBytesLeft(std::uint16_t state, std::size_t left) const
{
    constexpr std::uint16_t kOpen = 0xFFFF;
    constexpr std::size_t kAnyNumber = std::numeric_limits<std::size_t>::max();

    if (IsPacked(m_block))
        return FindPacked(m_block, state, ByBytesLeft, 4, [left](const char* a) {
            const auto high = util::Load<std::uint16_t>(a + 2);
            return CompareToRange(left, util::Load<std::uint16_t>(a), high == kOpen ? kAnyNumber : high);
        });
    const char* arc = FindPlain(m_block, state, ByBytesLeft, [left](const char* a) {
        return CompareToRange(left, util::Load<std::uint16_t>(a + 4), a[11] != 0 ? kAnyNumber : util::Load<std::uint16_t>(a + 6));
    });
    if (!arc)
        return {};
    return Arc{util::Load<std::uint32_t>(arc), util::Load<std::uint16_t>(arc + 8), Byte(arc[10])};
}

std::optional<CDFA::Arc> CDFA::FindArcByByte(std::uint16_t state, std::uint8_t byte) const
{
    if (IsPacked(m_block))
    {
        const std::optional<Arc> arc = FindPacked(m_block, state, ByByte, 1, [byte](const char* a) { return byte - Byte(a[0]); });
        return arc ? arc : FindPacked(m_block, state, ByRange, 2, [byte](const char* a) { return CompareToRange(byte, Byte(a[0]), Byte(a[1])); });
    }
    const char* arc = FindPlain(m_block, state, ByByte, [byte](const char* a) { return byte - Byte(a[7]); });
    if (!arc)
        arc = FindPlain(m_block, state, ByRange, [byte](const char* a) { return CompareToRange(byte, Byte(a[7]), Byte(a[8])); });
    if (!arc)
        return {};
    return Arc{util::Load<std::uint32_t>(arc), util::Load<std::uint16_t>(arc + 4), Byte(arc[6]), arc[9] != 0};
}

std::string_view CDFA::Stored(std::uint32_t action, std::size_t length) const
{
    const std::size_t begin = kBase + std::size_t{action};
    return begin + length <= m_block.size() ? m_block.Text().substr(begin, length) : std::string_view();
}

std::string_view CDFA::Output(const Arc& arc, std::string_view read) const
{
    if (arc.action > kLongestCopy)
        return Stored(arc.action, arc.length);
    return read.substr(read.size() - std::min<std::size_t>(arc.action, read.size()));
}

bool CDFA::Rewrite(std::string_view text, std::uint16_t& state, std::string& output) const
{
    int stepsInPlace = 0;
    for (std::size_t i = 0; i < text.size();)
    {
        std::optional<Arc> arc = FindArcByBytesLeft(state, text.size() - i);
        bool stays = arc.has_value();
        std::size_t read = i + 1;
        if (!stays)
        {
            arc = FindArcByByte(state, Byte(text[i]));
            stays = arc && arc->stays;
            read = stays ? i : i + 1;
        }
        if (!arc || (stays && ++stepsInPlace > kMostStepsInPlace) || output.size() > MostOutput(text.size()))
            return false;
        output += Output(*arc, text.substr(0, read));
        state = arc->next;
        if (!stays)
        {
            stepsInPlace = 0;
            ++i;
        }
    }
    return true;
}

}
