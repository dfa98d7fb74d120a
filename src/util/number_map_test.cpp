#include "util/number_map.h"

#include <gtest/gtest.h>

#include <cstdint>
#include <span>
#include <vector>

using qlv::util::CNumberMap;

TEST(NumberMap, AnswersWithTheFirstEntryOfEachKey)
{
    EXPECT_EQ(CNumberMap().Find(0), nullptr);
    EXPECT_EQ(CNumberMap(std::span<const CNumberMap::Entry>()).Find(0), nullptr);

    std::vector<CNumberMap::Entry> entries;
    for (std::uint16_t i = 0; i < 1000; ++i)
        entries.emplace_back(std::uint64_t{i} << (i % 4 * 16), i);
    entries.emplace_back(std::uint64_t{5} << 16, 7);
    const CNumberMap map(entries);
    for (std::uint16_t i = 0; i < 1000; ++i)
    {
        const std::uint16_t* const found = map.Find(std::uint64_t{i} << (i % 4 * 16));
        ASSERT_TRUE(found) << i;
        EXPECT_EQ(*found, i);
    }
    EXPECT_EQ(map.Find(1000), nullptr);
}
