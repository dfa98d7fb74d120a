/*
 * Checks the trie reader against cells laid out by hand, against files from datakit's writer, and
 * against empty, missing and damaged ones. The first test needs no writer, so an error that writer
 * and reader share would still show there. The others take the writer's output as their starting
 * point.
 */
#include "korean/text/codes/fst.h"

#include "datakit/hostile.h"
#include "datakit/korean/fst.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>

using namespace qlv;
using namespace qlv::korean;

// A file as the format describes it, written without our writer.
TEST(Fst, ReadsTheFormat)
{
    std::vector<FstCell> cells(104);
    const auto cell = [](std::uint32_t label, std::uint32_t count, std::uint32_t base) {
        return FstCell{label | count << 8, base};
    };
    // A transition lies at state + byte: from state 1, 'b' (98) is cell 99; from 2, 'c' (99) is
    // cell 101; from 3, 'd' (100) is cell 103. The keys are "ab", "abcd" and "b", and "b" has the
    // count 2 because two keys come before it.
    cells[97] = cell('a', 0, 1);
    cells[98] = cell('b', 2, 5);
    cells[99] = cell('b', 0, 2);
    cells[101] = cell('c', 1, 3);
    cells[103] = cell('d', 0, 4);
    cells[2] = cells[4] = cells[5] = cell(1, 0, kNoEntry);

    std::vector<std::byte> file(cells.size() * sizeof(FstCell) + 5);  // the last part of a cell is not read
    std::memcpy(file.data(), cells.data(), cells.size() * sizeof(FstCell));
    const std::optional<CFst> fst = ReadFST(file);
    ASSERT_TRUE(fst);
    EXPECT_EQ(fst->GetNumberOfEntry(), 3u);

    struct Case { const char* text; std::uint32_t entry, longest; };
    constexpr Case kCases[] = {
        {"ab", 0, 0}, {"abcd", 1, 1}, {"b", 2, 2}, {"abc", kNoEntry, 0}, {"a", kNoEntry, kNoEntry},
        {"abx", kNoEntry, 0}, {"abcde", kNoEntry, 1}, {"x", kNoEntry, kNoEntry}, {"", kNoEntry, kNoEntry},
        {"b\x01", kNoEntry, 2},  // behind "ab" and before cell 5 lies cell 4, where a key ends
        {"abcd\x01", kNoEntry, 1},
    };
    for (const Case& c : kCases)
    {
        EXPECT_EQ(fst->String2Hash(c.text), c.entry) << c.text;
        EXPECT_EQ(fst->String2LongestMatchedHash(c.text), c.longest) << c.text;
    }
    EXPECT_EQ(fst->Hash2String(1), "abcd");
    EXPECT_EQ(fst->Hash2String(3), std::nullopt);
}

TEST(Fst, WhatIsWrittenIsFound)
{
    std::vector<std::string> keys{"", "\x01", "\xFF\xFF"};
    // The factor is odd, so the products stay distinct when they wrap around, and the keys with
    // them. The byte added runs from 1 to 255, as a key can't hold a zero.
    for (std::uint32_t i = 0; i < 5000; ++i)
        keys.push_back(std::to_string(i * 2654435761u) + static_cast<char>(1 + i % 255));
    // The writer refuses unsorted keys, and the index in this order is the rank expected below.
    std::sort(keys.begin(), keys.end());
    const datakit::Bytes file = datakit::WriteFst(keys);
    EXPECT_LT(file.size(), 8 * 50'000u) << "gaps are not used";
    const std::optional<CFst> fst = ReadFST(file);
    ASSERT_TRUE(fst);
    ASSERT_EQ(fst->GetNumberOfEntry(), keys.size());
    for (std::uint32_t i = 0; i < keys.size(); ++i)
    {
        ASSERT_EQ(fst->String2Hash(keys[i]), i);
        ASSERT_EQ(fst->Hash2String(i), keys[i]);
        ASSERT_EQ(fst->String2Hash(keys[i] + "?"), kNoEntry);
    }
}

TEST(Fst, EmptyAndMissingFiles)
{
    const std::optional<CFst> empty = ReadFST(datakit::WriteFst({}));
    ASSERT_TRUE(empty);
    EXPECT_EQ(empty->GetNumberOfEntry(), 0u);
    EXPECT_EQ(empty->String2Hash("a"), kNoEntry);
    EXPECT_FALSE(ReadFST({}));
    EXPECT_FALSE(LoadFST(FilesIn("/nowhere"), "quib.FST"));
    EXPECT_THROW(datakit::WriteFst({"b", "a"}), std::invalid_argument);
}

TEST(Fst, DamagedFilesAreHarmless)
{
    datakit::AttackLoader(datakit::WriteFst({"ab", "abcd", "b"}), [](std::span<const std::byte> file) {
        const std::optional<CFst> fst = ReadFST(datakit::Bytes(file.begin(), file.end()));
        if (!fst)
            return;
        // A damaged trie may give a wrong rank, but not one beyond its entries.
        for (const char* text : {"ab", "abcd", "b", "abcde"})
            for (const std::uint32_t entry : {fst->String2Hash(text), fst->String2LongestMatchedHash(text)})
                EXPECT_TRUE(entry == kNoEntry || entry < fst->GetNumberOfEntry());
        // The result doesn't matter, only that the call returns, even when cells lead in a circle.
        fst->Hash2String(1);
    });
}
