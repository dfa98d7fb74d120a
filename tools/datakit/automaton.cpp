#include "datakit/automaton.h"

#include <map>
#include <stdexcept>
#include <tuple>

namespace qlv::datakit {

void AppendArc(AutomatonState& state, std::uint8_t byte, AutomatonArc arc)
{
    const auto effect = [](const AutomatonArc& a) { return std::tie(a.next, a.output, a.copied); };
    if (!state.by_byte.empty() && state.by_byte.back().high + 1 == byte && effect(state.by_byte.back()) == effect(arc))
    {
        state.by_byte.back().high = byte;
        return;
    }
    arc.low = arc.high = byte;
    state.by_byte.push_back(std::move(arc));
}

Bytes WriteAutomaton(std::span<const AutomatonState> states)
{
    if (states.size() > 0x10000)
        throw std::length_error("an automaton of " + std::to_string(states.size()) + " states is too large");

    constexpr std::size_t kCell = 12;
    constexpr std::size_t kCellsPerState = 2;

    // Arcs stand behind the states and output texts behind the arcs.
    std::size_t arcs = 0;
    for (const AutomatonState& state : states)
        arcs += state.by_bytes_left.size() + state.by_byte.size();
    const std::size_t textsBegin = (states.size() * kCellsPerState + arcs) * kCell;
    std::string texts;
    std::map<std::string, std::uint32_t> places;
    const auto actionOf = [&](const AutomatonArc& arc) {
        if (arc.output.empty())
            return std::uint32_t{arc.copied};
        if (arc.output.size() > 255)
            throw std::length_error("\"" + arc.output.substr(0, 40) + "...\" is too long a text for one step of an automaton");
        const auto [place, isNew] = places.try_emplace(arc.output, static_cast<std::uint32_t>(textsBegin + texts.size()));
        if (isNew)
            texts += arc.output;
        return place->second;
    };

    CByteWriter heads, cells;
    heads.U32(static_cast<std::uint32_t>(states.size()));
    std::uint32_t cell = static_cast<std::uint32_t>(states.size() * kCellsPerState);
    const auto writeKind = [&](const std::vector<AutomatonArc>& kind, auto wanted, auto write) {
        std::uint32_t count = 0;
        for (const AutomatonArc& arc : kind)
            if (wanted(arc))
            {
                cells.U32(actionOf(arc));
                write(arc, static_cast<std::uint8_t>(arc.output.size()));
                ++count;
            }
        heads.U32(count);
        heads.U32(cell);
        cell += count;
    };
    for (const AutomatonState& state : states)
    {
        writeKind(state.by_bytes_left, [](const AutomatonArc&) { return true; }, [&](const AutomatonArc& arc, std::uint8_t length) {
            cells.U16(arc.low);
            cells.U16(arc.high);
            cells.U16(arc.next);
            cells.U8(length);
            cells.U8(arc.high == kAnyNumber);
        });
        const auto writeByteArc = [&](const AutomatonArc& arc, std::uint8_t length) {
            cells.U16(arc.next);
            cells.U8(length);
            cells.U8(static_cast<std::uint8_t>(arc.low));
            cells.U32(arc.high);
        };
        writeKind(state.by_byte, [](const AutomatonArc& arc) { return arc.low == arc.high; }, writeByteArc);
        writeKind(state.by_byte, [](const AutomatonArc& arc) { return arc.low != arc.high; }, writeByteArc);
    }
    heads.Append(cells.Get());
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
