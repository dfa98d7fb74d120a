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

constexpr std::uint64_t kSteps = 2 * kBase;
constexpr std::uint64_t PlaceOfStep(std::uint64_t number) { return kSteps + number * sizeof(CDFA::PackedStep); }
std::uint32_t StepsOf(const CBlock& block) { return util::Load<std::uint32_t>(&block[kBase]); }

// How many keys an arc of each kind has, in bytes; the number of its step follows.
constexpr std::size_t kKeys[] = {4, 1, 2};

// Where the packed arcs of one kind stand behind their number; 0 for none.
std::uint64_t ArcsOf(const CBlock& block, std::uint16_t state, ArcKind kind)
{
    const std::uint64_t head = PlaceOfStep(StepsOf(block)) + (state * std::uint64_t{3} + kind) * 4;
    if (head + 4 > block.size())
        return 0;
    const std::uint64_t row = util::Load<std::uint32_t>(&block[head]);
    return row == 0 || row + 2 > block.size() ? 0 : row + 2;
}

std::uint32_t CountOf(const CBlock& block, std::uint64_t arcs) { return util::Load<std::uint16_t>(&block[arcs - 2]); }

// The number of the step behind an arc, or one that there isn't.
template<class Compare>
std::uint32_t FindPacked(const CBlock& block, std::uint16_t state, ArcKind kind, Compare compare)
{
    const std::uint64_t arcs = ArcsOf(block, state, kind);
    const char* const arc = arcs ? Find(block, arcs, CountOf(block, arcs), kKeys[kind] + 2, compare) : nullptr;
    return arc ? util::Load<std::uint16_t>(arc + kKeys[kind]) : StepsOf(block);
}

// Calls `take` with each arc and the number of its step.
template<class Take>
void ForEachPacked(const CBlock& block, std::uint16_t state, ArcKind kind, Take take)
{
    const std::uint64_t arcs = ArcsOf(block, state, kind);
    const std::size_t size = kKeys[kind] + 2;
    for (std::uint64_t at = arcs, end = arcs ? arcs + CountOf(block, arcs) * size : 0; at < end && at + size <= block.size(); at += size)
        take(&block[at], util::Load<std::uint16_t>(&block[at + kKeys[kind]]));
}

constexpr std::uint16_t kNoStep = 0xFFFF;

constexpr std::size_t kAnyNumber = std::numeric_limits<std::size_t>::max();

int CompareToRange(std::size_t value, std::size_t low, std::size_t high) { return value > high ? 1 : value < low ? -1 : 0; }

// Of a packed arc by bytes left.
std::size_t MostLeftOf(const char* arc)
{
    constexpr std::uint16_t kOpen = 0xFFFF;
    const auto most = util::Load<std::uint16_t>(arc + 2);
    return most == kOpen ? kAnyNumber : most;
}

}

void CDFA::Load(CBlock block)
{
    constexpr std::uint32_t kMostQuick = 16;

    m_block = std::move(block);
    m_quick.clear();
    if (!IsPacked(m_block) || StepsOf(m_block) >= kNoStep)
        return;
    m_quick.resize(std::min(util::Load<std::uint32_t>(&m_block[0]) & ~kPacked, kMostQuick));
    for (std::uint16_t state = 0; state < m_quick.size(); ++state)
    {
        QuickState& quick = m_quick[state];
        quick.steps.fill(kNoStep);
        ForEachPacked(m_block, state, ByBytesLeft, [&](const char* arc, std::uint16_t) { quick.most_left = std::max(quick.most_left, MostLeftOf(arc)); });
        ForEachPacked(m_block, state, ByRange, [&](const char* arc, std::uint16_t step) {
            for (std::size_t byte = Byte(arc[0]); byte <= Byte(arc[1]); ++byte)
                quick.steps[byte] = step;
        });
        ForEachPacked(m_block, state, ByByte, [&](const char* arc, std::uint16_t step) { quick.steps[Byte(arc[0])] = step; });
    }
}

std::optional<CDFA::Arc> CDFA::StepAt(std::uint32_t number) const
{
    if (number >= StepsOf(m_block))
        return {};
    const auto step = util::Load<PackedStep>(&m_block[PlaceOfStep(number)]);
    return Arc{step.action, step.next, step.length, step.stays != 0};
}

std::optional<CDFA::Arc> CDFA::SearchByBytesLeft(std::uint16_t state, std::size_t left) const
{
    if (IsPacked(m_block))
        return StepAt(FindPacked(m_block, state, ByBytesLeft, [left](const char* a) { return CompareToRange(left, util::Load<std::uint16_t>(a), MostLeftOf(a)); }));
    const char* arc = FindPlain(m_block, state, ByBytesLeft, [left](const char* a) {
        return CompareToRange(left, util::Load<std::uint16_t>(a + 4), a[11] != 0 ? kAnyNumber : util::Load<std::uint16_t>(a + 6));
    });
    if (!arc)
        return {};
    return Arc{util::Load<std::uint32_t>(arc), util::Load<std::uint16_t>(arc + 8), Byte(arc[10])};
}

std::optional<CDFA::Arc> CDFA::FindArcByByte(std::uint16_t state, std::uint8_t byte) const
{
    if (state < m_quick.size())
        return StepAt(m_quick[state].steps[byte]);
    if (IsPacked(m_block))
    {
        const std::optional<Arc> arc = StepAt(FindPacked(m_block, state, ByByte, [byte](const char* a) { return byte - Byte(a[0]); }));
        return arc ? arc : StepAt(FindPacked(m_block, state, ByRange, [byte](const char* a) { return CompareToRange(byte, Byte(a[0]), Byte(a[1])); }));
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
        if (arc->action == 1 && read > 0)  // copies the byte, as most do
            output += text[read - 1];
        else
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
