// Recorded units that may speak the sentence, and the cheapest way through them.
#pragma once

#include "korean/synth/selection/unit_stream.h"

#include <cstddef>
#include <cstdint>
#include <vector>

namespace qlv::korean {

struct UnitCandidate
{
    std::int32_t unit = 0;               // in the inventory
    std::int32_t cost = 0;               // its own, then that of the best way here
    std::int32_t back = 0;               // the candidate before it on that way
};

constexpr std::int32_t kNoUnit = -1;

struct LatticeUnit
{
    std::vector<UnitCandidate> candidates;
    std::int32_t chosen = kNoUnit;       // in the inventory; none where nothing fits, which stays silent
};

using CandidateLattice = std::vector<LatticeUnit>;

// What was found for one unit.
struct FoundUnits
{
    enum class Cut { None, After, Before };  // the word border that the units were recorded at

    std::vector<UnitCandidate> candidates;
    bool isExact = false;                // recorded between the same phones
    Cut cut = Cut::None;
};

// Units for the target in its place. Where too few were recorded there, in places alike, from a
// word's border to any place at all. `found` is overwritten.
void GetCandidatesViaTriphone(const CInventory& inventory, const TargetUnit& target, FoundUnits& found);

// The best candidates for each unit, each with a cost of its own. Cuts the stream at word
// borders where that gives better ones. `speaker` as in PhonemeProsody.
CandidateLattice GetCandidates(const CInventory& inventory, UnitStream& stream, int speaker);

// What it costs to hear two recorded units after each other. Costs wrap around in 32 bits.
std::int32_t JoinCost(const CInventory& inventory, const InventoryUnit& unit, const InventoryUnit& next);

// Chooses a candidate for each unit.
void Unit_Selection(const CInventory& inventory, const UnitStream& stream, CandidateLattice& lattice);

}
