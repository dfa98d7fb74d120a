#include "datakit/automaton.h"

#include "frontend/data/automaton.h"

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
    return std::tie(a.next, a.output, a.copied, a.stays) == std::tie(b.next, b.output, b.copied, b.stays);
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

void CheckSize(std::span<const AutomatonState> states)
{
    if (states.size() > 0x10000)
        throw std::length_error("an automaton of " + std::to_string(states.size()) + " states is too large");
}

// The texts that arcs write, each once.
class COutputs
{
public:
    explicit COutputs(std::size_t begin) : m_begin(begin) {}

    std::uint32_t ActionOf(const AutomatonArc& arc)
    {
        if (arc.output.empty())
            return arc.copied;
        if (arc.output.size() > 255)
            throw std::length_error("\"" + arc.output.substr(0, 40) + "...\" is too long a text for one step of an automaton");
        const auto [place, isNew] = m_places.try_emplace(arc.output, static_cast<std::uint32_t>(m_begin + m_texts.size()));
        if (isNew)
            m_texts += arc.output;
        return place->second;
    }

    const std::string& Texts() const { return m_texts; }

private:
    std::size_t m_begin;
    std::string m_texts;
    std::map<std::string, std::uint32_t> m_places;
};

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
    CheckSize(states);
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

    COutputs outputs(cells * kCell);
    for (const auto& [kind, row] : rows)
        for (const AutomatonArc& arc : row)
        {
            const auto length = static_cast<std::uint8_t>(arc.output.size());
            heads.U32(outputs.ActionOf(arc));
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
                heads.U8(static_cast<std::uint8_t>(arc.high));
                heads.U8(arc.stays);
                heads.U16(0);
            }
        }
    heads.Text(outputs.Texts());
    return heads.Take();
}

Bytes PackAutomaton(std::span<const AutomatonState> states)
{
    constexpr std::size_t kBase = 4, kKinds = 3;

    CheckSize(states);
    // What an arc does, without its keys.
    const auto stepOf = [](AutomatonArc arc) {
        arc.low = arc.high = 0;
        return arc;
    };
    std::map<AutomatonArc, std::uint16_t> steps;
    for (const AutomatonState& state : states)
        for (const std::vector<AutomatonArc>* const arcs : {&state.by_bytes_left, &state.by_byte})
            for (const AutomatonArc& arc : *arcs)
                steps.try_emplace(stepOf(arc));
    if (steps.size() > 0x10000)
        return WriteAutomaton(states);
    for (std::uint16_t number = 0; auto& step : steps)
        step.second = number++;

    const std::size_t rowsBegin = 2 * kBase + steps.size() * sizeof(frontend::CDFA::PackedStep) + states.size() * kKinds * 4;
    CByteWriter places, rows;
    std::map<Bytes, std::uint32_t> placeOf;  // of equal rows
    for (const AutomatonState& state : states)
        for (const auto& [kind, arcs] : RowsOf(state))
        {
            CByteWriter row;
            row.U16(static_cast<std::uint16_t>(arcs.size()));
            for (const AutomatonArc& arc : arcs)
            {
                if (kind == ArcKind::ByBytesLeft)
                {
                    row.U16(arc.low);
                    row.U16(arc.high);
                }
                else
                {
                    row.U8(static_cast<std::uint8_t>(arc.low));
                    if (kind == ArcKind::ByRange)
                        row.U8(static_cast<std::uint8_t>(arc.high));
                }
                row.U16(steps.at(stepOf(arc)));
            }
            const auto [place, isNew] = placeOf.try_emplace(row.Get(), static_cast<std::uint32_t>(rowsBegin + rows.Size()));
            places.U32(arcs.empty() ? 0 : place->second);
            if (isNew)
                rows.Append(row.Get());
        }

    CByteWriter out;
    COutputs outputs(rowsBegin + rows.Size() - kBase);
    out.U32(Size32(states) | frontend::CDFA::kPacked);
    out.U32(Size32(steps));
    for (const auto& [step, number] : steps)
    {
        out.U32(outputs.ActionOf(step));
        out.U16(step.next);
        out.U8(static_cast<std::uint8_t>(step.output.size()));
        out.U8(step.stays);
    }
    out.Append(places.Get());
    out.Append(rows.Get());
    out.Text(outputs.Texts());
    return out.Take();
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
