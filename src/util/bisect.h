// Binary search in stored tables, whose entries have no type of their own.
#pragma once

#include <cstdint>
#include <optional>

namespace qlv::util {

// The index of an entry for which `compare` answers 0. It answers less than 0 when the
// wanted entry stands before the index that it is given, more when behind.
template<class Compare>
std::optional<std::uint32_t> Bisect(std::uint32_t count, Compare compare)
{
    std::uint32_t low = 0, high = count;
    while (low < high)
    {
        const std::uint32_t middle = low + (high - low) / 2;
        const int order = compare(middle);
        if (order == 0)
            return middle;
        if (order < 0)
            high = middle;
        else
            low = middle + 1;
    }
    return {};
}

}
