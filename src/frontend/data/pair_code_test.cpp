#include "frontend/data/pair_code.h"

#include "datakit/pair_code.h"

#include <gtest/gtest.h>

#include <stdexcept>

using namespace qlv;
using Row = std::vector<std::uint16_t>;

TEST(PairCode, KeepsRowsInFewerBytes)
{
    std::vector<Row> rows = {{}, {7}, Row(300, 9)};
    for (std::uint16_t i = 0; i < 200; ++i)
        rows.push_back({0xFFFF, 1000, static_cast<std::uint16_t>(1 + i), 1000, 1001, 1002});
    const datakit::PairCodes codes = datakit::EncodePairs(rows);
    util::CByteReader in(codes.table);
    frontend::CPairCode code;
    ASSERT_TRUE(code.Load(in));

    std::string stored;
    for (const std::string& row : codes.rows)
        stored += row;
    EXPECT_LT(stored.size(), 4 * rows.size());
    const char* next = stored.c_str();
    for (const Row& row : rows)
    {
        Row read;
        const char* const end = code.EndOf(next);
        next = code.Append(next, read);
        EXPECT_EQ(read, row);
        EXPECT_EQ(next, end);
    }
    EXPECT_EQ(next, stored.c_str() + stored.size());

    Row many(255);
    for (std::uint16_t number = 0; std::uint16_t& each : many)
        each = ++number;
    EXPECT_THROW(datakit::EncodePairs(std::vector<Row>{many}), std::length_error);
}

TEST(PairCode, RefusesDamagedTables)
{
    // Code 1 is the end, 2 the number 5; the others are pairs.
    struct Case { const char* why; std::vector<std::uint16_t> pairs; bool isSound; };
    const Case cases[] = {
        {"a pair of pairs", {0x0202, 0x0103}, true},
        {"a pair with itself", {0x0302}, false},
        {"a pair with a later one", {0x0402, 0x0202}, false},
        {"half a pair", {0x0200}, false},
        {"64 numbers", {0x0202, 0x0303, 0x0404, 0x0505, 0x0606, 0x0707}, true},
        {"128 numbers", {0x0202, 0x0303, 0x0404, 0x0505, 0x0606, 0x0707, 0x0808}, false},
    };
    for (const Case& c : cases)
    {
        datakit::CByteWriter table;
        table.U8(2);
        table.U8(static_cast<std::uint8_t>(2 + c.pairs.size()));
        table.U16(0);
        table.U16(5);
        for (const std::uint16_t pair : c.pairs)
            table.U16(pair);
        util::CByteReader in(table.Get()), cut(std::span(table.Get()).first(table.Size() - 1));
        EXPECT_EQ(frontend::CPairCode().Load(in), c.isSound) << c.why;
        EXPECT_FALSE(frontend::CPairCode().Load(cut)) << c.why;
    }
}
