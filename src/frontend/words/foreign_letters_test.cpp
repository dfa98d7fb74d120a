#include "frontend/words/foreign_letters.h"

#include "datakit/byte_writer.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

using namespace qlv;
using frontend::CForeignLetters;

namespace {

struct Row { std::string letters; int weight; };

datakit::Bytes Write(const std::vector<Row>& rows)
{
    datakit::CByteWriter out;
    for (const Row& row : rows)
    {
        for (std::size_t i = 0; i < 3; ++i)
            out.U16(i < row.letters.size() ? static_cast<std::uint8_t>(row.letters[i]) : 0);
        out.U16(static_cast<std::uint16_t>(row.weight));
    }
    return out.Take();
}

}

TEST(ForeignLetters, JudgeNames)
{
    CForeignLetters letters;
    EXPECT_FALSE(letters.IsForeignName("Schmidt")) << "nobody told";
    ASSERT_TRUE(letters.Load(Write({{"", -10}, {"_s", -5}, {"dt_", 8}, {"sch", 12}})));
    struct Case { const char* why; const char* word; bool isForeign; };
    constexpr Case kCases[] = {
        {"two signs, one against it", "Schmidt", true},
        {"not enough of them", "Schule", false},
        {"the end doesn't count inside", "Schdta", false},
        {"no name", "schmidt", false},
        {"capitals may be initials", "SCHMIDT", false},
        {"one letter", "S", false},
        {"nothing", "", false},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(letters.IsForeignName(c.word), c.isForeign) << c.why;
}

TEST(ForeignLetters, RefuseDamagedData)
{
    CForeignLetters letters;
    const datakit::Bytes good = Write({{"", 10}, {"sch", 12}});
    for (std::size_t size = 0; size < good.size(); ++size)
        EXPECT_EQ(letters.Load(std::vector(good.begin(), good.begin() + static_cast<std::ptrdiff_t>(size))), size == good.size() / 2) << size;
    EXPECT_FALSE(letters.Load(Write({{"sch", 12}, {"", 10}}))) << "without order";
    EXPECT_TRUE(letters.IsForeignName("Ab")) << "it keeps what it had";
}
