#include "datakit/automaton.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <map>
#include <stdexcept>
#include <tuple>
#include <utility>

namespace qlv::datakit {

namespace {

enum class ArcKind { ByBytesLeft, ByByte, ByRange };

bool DoSame(const AutomatonArc& a, const AutomatonArc& b)
{
    return std::tie(a.next, a.output, a.copied) == std::tie(b.next, b.output, b.copied);
}

// The arcs by kind. Those of single bytes are tried before ranges, which may therefore run on across them.
std::array<std::pair<ArcKind, std::vector<AutomatonArc>>, 3> RowsOf(const AutomatonState& state)
{
    std::vector<AutomatonArc> single, ranges;
    int next = -1;  // the byte behind the arcs so far
    for (const AutomatonArc& arc : state.by_byte)
    {
        if (arc.low == next && DoSame(ranges.back(), arc))
            ranges.back().high = arc.high;
        else if (arc.low == next && arc.low == arc.high)
            single.push_back(arc);
        else
            ranges.push_back(arc);
        next = arc.high + 1;
    }
    std::ranges::copy_if(ranges, std::back_inserter(single), [](const AutomatonArc& arc) { return arc.low == arc.high; });
    std::ranges::sort(single, {}, &AutomatonArc::low);
    std::erase_if(ranges, [](const AutomatonArc& arc) { return arc.low == arc.high; });
    return {{{ArcKind::ByBytesLeft, state.by_bytes_left}, {ArcKind::ByByte, std::move(single)}, {ArcKind::ByRange, std::move(ranges)}}};
}

}

void AppendArc(AutomatonState& state, std::uint8_t byte, AutomatonArc arc)
{
    if (!state.by_byte.empty() && state.by_byte.back().high + 1 == byte && DoSame(state.by_byte.back(), arc))
    {
        state.by_byte.back().high = byte;
        return;
    }
    arc.low = arc.high = byte;
    state.by_byte.push_back(std::move(arc));
}

void MergeEqualStates(std::vector<AutomatonState>& states, std::size_t kept)
{
    // What became equal may make those equal that lead there.
    for (std::size_t before = 0; before != states.size();)
    {
        before = states.size();
        std::map<AutomatonState, std::uint16_t> numbers;
        std::vector<std::uint16_t> moved;
        std::vector<AutomatonState> merged;
        for (const AutomatonState& state : states)
        {
            const auto [same, isNew] = numbers.try_emplace(state, static_cast<std::uint16_t>(merged.size()));
            if (isNew || moved.size() < kept)
                merged.push_back(state);
            moved.push_back(moved.size() < kept ? static_cast<std::uint16_t>(moved.size()) : same->second);
        }
        for (AutomatonState& state : merged)
            for (std::vector<AutomatonArc>* const arcs : {&state.by_bytes_left, &state.by_byte})
                for (AutomatonArc& arc : *arcs)
                    arc.next = moved[arc.next];
        states = std::move(merged);
    }
}

Bytes WriteAutomaton(std::span<const AutomatonState> states)
{
    if (states.size() > 0x10000)
        throw std::length_error("an automaton of " + std::to_string(states.size()) + " states is too large");

    constexpr std::size_t kCell = 12;
    constexpr std::size_t kCellsPerState = 2;

    // Arcs stand behind the states, the same ones only once, and output texts behind the arcs.
    CByteWriter heads;
    heads.U32(static_cast<std::uint32_t>(states.size()));
    std::vector<std::pair<ArcKind, std::vector<AutomatonArc>>> rows;
    std::map<std::pair<ArcKind, std::vector<AutomatonArc>>, std::size_t> cellsOf;
    std::size_t cells = states.size() * kCellsPerState;
    for (const AutomatonState& state : states)
        for (auto& row : RowsOf(state))
        {
            const auto [known, isNew] = cellsOf.try_emplace(row, cells);
            heads.U32(Size32(row.second));
            heads.U32(static_cast<std::uint32_t>(known->second));
            if (isNew)
            {
                cells += row.second.size();
                rows.push_back(std::move(row));
            }
        }

    std::string texts;
    std::map<std::string, std::uint32_t> places;
    const auto actionOf = [&](const AutomatonArc& arc) {
        if (arc.output.empty())
            return std::uint32_t{arc.copied};
        if (arc.output.size() > 255)
            throw std::length_error("\"" + arc.output.substr(0, 40) + "...\" is too long a text for one step of an automaton");
        const auto [place, isNew] = places.try_emplace(arc.output, static_cast<std::uint32_t>(cells * kCell + texts.size()));
        if (isNew)
            texts += arc.output;
        return place->second;
    };
    for (const auto& [kind, row] : rows)
        for (const AutomatonArc& arc : row)
        {
            const auto length = static_cast<std::uint8_t>(arc.output.size());
            heads.U32(actionOf(arc));
            if (kind == ArcKind::ByBytesLeft)
            {
                heads.U16(arc.low);
                heads.U16(arc.high);
                heads.U16(arc.next);
                heads.U8(length);
                heads.U8(arc.high == kAnyNumber);
            }
            else
            {
                heads.U16(arc.next);
                heads.U8(length);
                heads.U8(static_cast<std::uint8_t>(arc.low));
                heads.U32(arc.high);
            }
        }
    heads.Text(texts);
    return heads.Take();
}

std::string LexerRecord(bool beginsToken, std::uint16_t type, std::uint32_t copied, std::string_view text)
{
    std::string record(1, beginsToken ? '\1' : '\0');
    for (const int shift : {8, 0})
        record += static_cast<char>(type >> shift);
    for (const int shift : {24, 16, 8, 0})
        record += static_cast<char>(copied >> shift);
    return record.append(text);
}

}
