/*
 * Picks recorded units for a sentence so that the candidates' own costs and the costs of joining
 * neighbours add up to the lowest sum. Unit_Selection cuts the stream into segments at word
 * borders and breaks, SelectWhereFound cuts these again at units without candidates, and
 * SelectSegment runs a Viterbi search on what is left. The lattice carries the state: its costs
 * come in filled and get the path's cost added in place, so it can be searched only once. Stream
 * and lattice must match index by index.
 */
#include "korean/synth/selection/candidates.h"
#include "korean/synth/selection/phone_classes.h"

#include <algorithm>
#include <limits>
#include <vector>

namespace qlv::korean {

namespace {

// The codebooks have values whose differences don't fit: all that is done with them wraps.
std::uint32_t DifferenceOf(std::int32_t a, std::int32_t b)
{
    // The top bit of the wrapped result is read as its sign, so INT32_MIN and INT32_MAX are 1
    // apart here.
    const auto difference = static_cast<std::uint32_t>(a) - static_cast<std::uint32_t>(b);
    return static_cast<std::int32_t>(difference) < 0 ? 0 - difference : difference;
}

std::int32_t Sum(std::int32_t a, std::int32_t b)
{
    // Added as unsigned, since overflow of signed values would be undefined.
    return static_cast<std::int32_t>(static_cast<std::uint32_t>(a) + static_cast<std::uint32_t>(b));
}

// After step t a candidate's cost is that of the cheapest path ending in it, and back is the slot
// of its predecessor in units[t - 1]. Needs at least one unit, and a candidate in each.
void SelectSegment(const CInventory& inventory, std::span<LatticeUnit> units)
{
    // Looks each predecessor up once for a step, not once for a pair. Slot m belongs to before[m].
    std::vector<InventoryUnit> recordedBefore;
    for (std::size_t t = 1; t < units.size(); ++t)
    {
        const auto& before = units[t - 1].candidates;
        recordedBefore.clear();
        for (const UnitCandidate& candidate : before)
            recordedBefore.push_back(inventory[candidate.unit]);
        for (UnitCandidate& candidate : units[t].candidates)
        {
            const InventoryUnit recorded = inventory[candidate.unit];
            std::int32_t best = std::numeric_limits<std::int32_t>::max();
            for (std::size_t m = 0; m < before.size(); ++m)
            {
                const std::int32_t cost = Sum(before[m].cost, JoinCost(inventory, recordedBefore[m], recorded));
                // Strictly less, so the first of equally cheap predecessors stays.
                if (cost < best)
                {
                    best = cost;
                    candidate.back = static_cast<std::int32_t>(m);
                }
            }
            candidate.cost = Sum(candidate.cost, best);
        }
    }

    const auto& last = units.back().candidates;
    auto chosen = static_cast<std::size_t>(std::ranges::min_element(last, {}, &UnitCandidate::cost) - last.begin());
    // Walks back from the cheapest end. What is read from back at the first unit is not used any
    // more.
    for (std::size_t t = units.size(); t-- > 0;)
    {
        const UnitCandidate& candidate = units[t].candidates[chosen];
        units[t].chosen = candidate.unit;
        chosen = static_cast<std::size_t>(candidate.back);
    }
}

// Units without a candidate stay silent, and part the segment.
void SelectWhereFound(const CInventory& inventory, std::span<LatticeUnit> units)
{
    while (!units.empty())
    {
        const auto end = std::ranges::find_if(units, [](const LatticeUnit& unit) { return unit.candidates.empty(); });
        const auto count = static_cast<std::size_t>(end - units.begin());
        if (count > 0)
            SelectSegment(inventory, units.first(count));
        // Drops the searched units and the empty one behind them. Of 5 units with the third empty,
        // 3 go first, then min(3, 2) = 2.
        units = units.subspan(std::min(count + 1, units.size()));
    }
}

}

std::int32_t JoinCost(const CInventory& inventory, const InventoryUnit& unit, const InventoryUnit& next)
{
    const Measures& measures = inventory.measures;
    const auto spectrum = static_cast<std::uint32_t>(measures.GetMFCCDistance(unit.spectrumEnd, next.spectrumStart));
    // Looked up only in the cases that weigh it.
    const auto power = [&] { return DifferenceOf(measures.gvq[Measures::PowerEnd][unit.powerEnd], measures.gvq[Measures::PowerStart][next.powerStart]); };
    std::uint32_t cost;
    // The first case that fits decides, so the order matters for a phone in several classes. With
    // power 10, f0 5 and spectrum 2, two vowels cost 360 + 360 + 144 = 864, other voiced pairs 300
    // + 300 + 120 = 720.
    if (IsPhoneOf(unit.phone, kVoicedPhones) && IsPhoneOf(next.phone, kVoicedPhones))
    {
        const std::uint32_t f0 = DifferenceOf(measures.gvq[Measures::F0End][unit.f0End], measures.gvq[Measures::F0Start][next.f0Start]);
        cost = IsPhoneOf(unit.phone, kVowelPhones) && IsPhoneOf(next.phone, kVowelPhones) ? 36 * power() + 72 * f0 + 72 * spectrum
                                                                                           : 30 * power() + 60 * f0 + 60 * spectrum;
    }
    else if (IsPhoneOf(unit.phone, kStopCodas) || IsBreak(unit.phone))
        cost = 0;
    else if (IsPhoneOf(unit.left, kVoicedPhones) && IsPhoneOf(unit.phone, kLenisPhones))
        cost = 30 * power() + 60 * spectrum;
    else if (IsPhoneOf(unit.phone, kPlainStops))
        cost = 15 * power() + 40 * spectrum;
    else
        cost = 60 * spectrum;
    return static_cast<std::int32_t>(cost);
}

void Unit_Selection(const CInventory& inventory, const UnitStream& stream, CandidateLattice& lattice)
{
    const std::size_t count = stream.size();
    if (count < 2)
        return;
    std::size_t first = 0;
    for (std::size_t i = 0; i + 1 < count; ++i)
    {
        if (IsBreak(stream[i].phone))
        {
            first = std::max(first, i + 1);
            continue;
        }
        std::size_t last = i;
        // A unit with the word border to its right closes the segment and belongs to it; otherwise
        // a break closes it and stays out. With the border right of unit 2 and a break at 4, the
        // segments are 0 to 2 and 3 alone.
        if (stream[i + 1].right == kWordBorder)
            last = i + 1;
        else if (!IsBreak(stream[i + 1].phone))
            continue;
        // first is past last when unit i has already ended the segment before.
        if (first <= last)
            SelectWhereFound(inventory, std::span(lattice).subspan(first, last - first + 1));
        first = i + 2;
    }
}

}
