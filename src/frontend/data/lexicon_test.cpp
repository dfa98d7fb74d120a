#include "frontend/data/lexicon.h"

#include "datakit/hostile.h"
#include "datakit/lexicon.h"

#include <gtest/gtest.h>

using namespace qlv;

TEST(Lexicon, FindsWords)
{
    const datakit::LexiconTable tables[] = {
        {.words = {{"Dr", "doctor"}, {"dr", "drive"}, {"no", ""}}},
        {.words = {{"B", "bee"}, {"a", "ay"}}, .case_sensitive = false},
    };
    const datakit::Bytes block = datakit::WriteLexicon(tables);
    frontend::CLexicon lexicon;
    ASSERT_TRUE(lexicon.Load(block));
    EXPECT_EQ(lexicon.Find(0, "Dr"), "doctor");
    EXPECT_EQ(lexicon.Find(0, "dr"), "drive");
    EXPECT_EQ(lexicon.Find(0, "no"), "");
    EXPECT_EQ(lexicon.Find(0, "DR"), std::nullopt);
    EXPECT_EQ(lexicon.Find(1, "b"), "bee");
    EXPECT_EQ(lexicon.Find(1, "A"), "ay");
    EXPECT_EQ(lexicon.Find(2, "A"), std::nullopt);

    datakit::AttackLoader(block, [](std::span<const std::byte> damaged) {
        frontend::CLexicon other;
        if (other.Load(damaged))
            for (std::uint32_t table = 0; table < 3; ++table)
                other.Find(table, "Dr");
    });
}
