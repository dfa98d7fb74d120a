// Recorded units that may speak the sentence, and the way through them.
#pragma once

#include <cstdint>
#include <vector>

namespace qlv::korean {

struct Candidate
{
    std::int32_t unit = 0;               // in the inventory
    std::int32_t cost = 0;               // its own, then that of the best way here
    std::int32_t back = 0;               // the candidate before it on that way
};

struct LatticeUnit
{
    std::vector<Candidate> candidates;
    std::int32_t chosen = 0;             // in the inventory
};

using CandidateLattice = std::vector<LatticeUnit>;

}
