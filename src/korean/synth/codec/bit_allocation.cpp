/*
 * Works out sixteen ways to share a frame's bits, each one step coarser than the one before, so
 * that the control number can pick one. AllocateBits first finds an offset that sets all
 * categories at once, then refines and coarsens single regions from there. It returns the finest
 * sharing and the list of steps, and After replays as many of them as asked. Ties follow a fixed
 * rule, since both sides have to reach the same result.
 */
#include "korean/synth/codec/bit_allocation.h"

#include <algorithm>

namespace qlv::g7221 {

namespace {

int CostOf(const Categories& categories)
{
    int cost = 0;
    for (const std::uint8_t category : categories)
        cost += kCategories[category].expectedBits;
    return cost;
}

// The higher a region's level, the finer its category: offset 4 and level 1 give 3 >> 1 = 1.
Categories CategoriesAt(const Levels& levels, int offset)
{
    Categories categories;
    for (std::size_t r = 0; r < kRegions; ++r)
        categories[r] = static_cast<std::uint8_t>(std::clamp((offset - levels[r]) >> 1, 0, int{kNotSent}));
    return categories;
}

// Moves one region to another category and keeps the cost up to date.
void Move(Categories& categories, std::size_t region, int by, int& cost)
{
    cost -= kCategories[categories[region]].expectedBits;
    categories[region] = static_cast<std::uint8_t>(categories[region] + by);
    cost += kCategories[categories[region]].expectedBits;
}

}

Categories BitAllocation::After(std::size_t moves) const
{
    Categories categories = finest;
    for (std::size_t i = 0; i < moves; ++i)
        ++categories[coarser[i]];
    return categories;
}

BitAllocation AllocateBits(const Levels& levels, int left)
{
    const int room = left <= 320 ? left : 320 + (left - 320) * 5 / 8;
    // The cost never rises with the offset, so halving steps find the largest offset up to 31 that
    // still costs at least room - 32.
    int offset = -32;
    for (int step = 32; step > 0; step /= 2)
        if (CostOf(CategoriesAt(levels, offset + step)) >= room - 32)
            offset += step;

    Categories fine = CategoriesAt(levels, offset), coarse = fine;
    int fineCost = CostOf(fine), coarseCost = fineCost;

    // From the middle outwards: moves that refine go to the front, moves that coarsen to the end.
    std::array<std::uint8_t, 2 * kMoves> moves{};
    std::size_t first = kMoves, end = kMoves;
    for (std::size_t move = 0; move < kMoves; ++move)
    {
        const bool refine = fineCost + coarseCost <= 2 * room;
        const Categories& from = refine ? fine : coarse;
        std::size_t best = kRegions;
        int bestNeed = 0;
        for (std::size_t r = 0; r < kRegions; ++r)
        {
            if (from[r] == (refine ? 0 : kNotSent))
                continue;
            // A small need marks a region coarser than its level asks. Ties go to the first region
            // when refining, to the last when coarsening.
            const int need = offset - levels[r] - 2 * from[r];
            if (best == kRegions || (refine ? need < bestNeed : need >= bestNeed))
            {
                best = r;
                bestNeed = need;
            }
        }
        if (refine)
        {
            // Filled backwards, because the latest refinement is the first to be undone on the way
            // from fine to coarse.
            moves[--first] = static_cast<std::uint8_t>(best);
            Move(fine, best, -1, fineCost);
        }
        else
        {
            moves[end++] = static_cast<std::uint8_t>(best);
            Move(coarse, best, 1, coarseCost);
        }
    }

    BitAllocation allocation{fine, {}};
    std::copy_n(moves.begin() + static_cast<std::ptrdiff_t>(first), kMoves, allocation.coarser.begin());
    return allocation;
}

}
