#include "frontend/data/automaton.h"

#include "util/bisect.h"
#include "util/byte_reader.h"

#include <algorithm>

namespace qlv::frontend {

namespace {

constexpr std::size_t kBase = 4;  // offsets count from here
constexpr std::size_t kStateSize = 24;
constexpr std::size_t kArcSize = 12;
constexpr std::uint32_t kLongestCopy = 6;  // actions up to here copy so many bytes

// More steps without a byte read are a circle.
constexpr int kMostStepsInPlace = 16;

// A text that grows beyond this comes from a damaged automaton.
constexpr std::size_t MostOutput(std::size_t read) { return 100'000 + 20 * read; }

enum ArcKind { ByBytesLeft, ByByte, ByRange };

std::uint8_t Byte(char c) { return static_cast<std::uint8_t>(c); }

// Finds an arc of one kind by binary search. `compare` answers where the wanted value
// stands to that of an arc.
template<class Compare>
const char* Find(const CBlock& block, std::uint16_t state, ArcKind kind, Compare compare)
{
    const std::size_t head = kBase + state * kStateSize + kind * 8;
    if (head + 8 > block.size())
        return nullptr;
    const std::uint64_t first = kBase + util::Load<std::uint32_t>(&block[head + 4]) * std::uint64_t{kArcSize};
    const auto count = util::Load<std::uint32_t>(&block[head]);
    if (first + std::uint64_t{count} * kArcSize > block.size())
        return nullptr;
    const auto found = util::Bisect(count, [&](std::uint32_t i) { return compare(&block[first + i * kArcSize]); });
    return found ? &block[first + *found * kArcSize] : nullptr;
}

}

std::optional<CDFA::Arc> CDFA::FindArcByBytesLeft(std::uint16_t state, std::size_t left) const
{
    const char* arc = Find(m_block, state, ByBytesLeft, [left](const char* a) {
        const bool isOpen = a[11] != 0;
        return !isOpen && util::Load<std::uint16_t>(a + 6) < left ? 1 : util::Load<std::uint16_t>(a + 4) <= left ? 0 : -1;
    });
    if (!arc)
        return {};
    return Arc{util::Load<std::uint32_t>(arc), util::Load<std::uint16_t>(arc + 8), Byte(arc[10])};
}

std::optional<CDFA::Arc> CDFA::FindArcByByte(std::uint16_t state, std::uint8_t byte) const
{
    const char* arc = Find(m_block, state, ByByte, [byte](const char* a) { return byte - Byte(a[7]); });
    if (!arc)
        arc = Find(m_block, state, ByRange, [byte](const char* a) { return byte > Byte(a[8]) ? 1 : byte < Byte(a[7]) ? -1 : 0; });
    if (!arc)
        return {};
    return Arc{util::Load<std::uint32_t>(arc), util::Load<std::uint16_t>(arc + 4), Byte(arc[6])};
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
        const bool stays = arc.has_value();
        if (!stays)
            arc = FindArcByByte(state, Byte(text[i]));
        if (!arc || (stays && ++stepsInPlace > kMostStepsInPlace) || output.size() > MostOutput(text.size()))
            return false;
        output += Output(*arc, text.substr(0, i + 1));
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
