/*
 * Checks the packing of keys, the spacing of lines and the loading of models, with small models
 * counted from a few sentences. ModelOf serves their bytes under the name the loader asks for. The
 * fixture loads a model before each of its tests and drops it afterwards, because the model is
 * shared by the whole process.
 */
#include "korean/text/normalise/word_spacing.h"

#include "datakit/hostile.h"
#include "datakit/korean/ks_to_utf8.h"
#include "datakit/korean/spacing.h"
#include "korean/text/codes/ks_text.h"

#include <gtest/gtest.h>

namespace qlv::korean {

namespace {

DataFiles ModelOf(datakit::Bytes bytes)
{
    return [bytes = std::move(bytes)](const std::string& name) { return name == "smsdb.dat" ? std::optional(bytes) : std::nullopt; };
}

// Learnt from a few sentences.
class WordSpacing : public testing::Test
{
protected:
    WordSpacing()
    {
        EXPECT_EQ(LoadFixSpace(ModelOf(datakit::CountSpacing({{"나는 학교에 간다"}, {"나는 집에 간다"}, {"너는 학교에 간다"}, {"너는 집에 온다"}}))), 1);
    }
    ~WordSpacing() override { UnLoadFixSpace(); }

    static std::string Spaced(std::string_view utf8)
    {
        std::string output;
        EXPECT_NE(RunFixSpace(Ks(utf8), output), Spacing::Failed);
        return datakit::Utf8(output);
    }
};

}

TEST(SpacingKeys, ArePacked)
{
    const auto syllable = [](std::string_view text) { return SpacingItem{false, ReadSpacingTokens(text).at(0).code}; };
    const SpacingItem joined{true, spacing::Joined}, blank{true, spacing::Blank};
    struct Case { std::vector<SpacingItem> items; std::string key; };
    // 가 has code 6, so with a joined border it packs to 0xC0 + 0 and 6 * 4 + 1 = 0x19.
    const Case kCases[] = {
        {{syllable("가"_ks), joined, syllable("나"_ks)}, {'\xC0', '\x19', '\xC4', '\xA4'}},
        {{joined, syllable("나"_ks), blank}, {'\x01', '\x29', '\x80'}},
        {{syllable("ab"), blank}, {'\x40', '\x06'}},
        {{blank}, {'\x80'}},
        {{joined}, {'\0'}},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(PackContext(c.items), c.key);
}

TEST_F(WordSpacing, PutsBlanksBetweenWords)
{
    struct Case { const char* why; const char* line; const char* spaced; };
    // A line that ends in a syllable gets a blank there too, hence the spaces at the end. Lone
    // blanks are no tokens, so the wrongly spaced line is decided just like the unspaced one.
    constexpr Case kCases[] = {
        {"no blanks", "나는집에간다", "나는 집에 간다 "},
        {"wrong blanks", "나 는집 에간 다", "나는 집에 간다 "},
        {"other text keeps its own", "나는 3시 a  b 집에간다", "나는 3시 a b 집에 간다 "},
        {"nothing before other text", "간다!", "간다!"},
        {"nothing", "", ""},
        {"blanks only", "  \t ", ""},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Spaced(c.line), c.spaced) << c.why;

    // With 6000 tokens a plain product of probabilities would sink to 0 in a double; the sum of
    // logarithms doesn't.
    std::string longLine, spaced;
    for (int i = 0; i < 1000; ++i)
    {
        longLine += "나는집에간다";
        spaced += "나는 집에 간다 ";
    }
    EXPECT_EQ(Spaced(longLine), spaced);
    std::string output;
    // Six tokens here and twelve below, on either side of the limit of ten.
    EXPECT_EQ(RunFixSpace("나는집에간다"_ks, output), Spacing::Short);
    EXPECT_EQ(RunFixSpace("나는집에간다나는집에간다"_ks, output), Spacing::Spaced);
}

TEST(SpacingModel, DamagedFilesAreRefusedOrHarmless)
{
    const datakit::Bytes model = datakit::CountSpacing({{"나는 집에 간다"}});
    datakit::AttackLoader(model, [](std::span<const std::byte> damaged) {
        std::string output;
        // A damaged model that still loads is run too, so its tables are also searched.
        if (LoadFixSpace(ModelOf({damaged.begin(), damaged.end()})))
            RunFixSpace("나는집에간다나는집에간다"_ks, output);
    });
    UnLoadFixSpace();
    std::string output;
    EXPECT_EQ(RunFixSpace("나는"_ks, output), Spacing::Failed);
    // Six key lengths with two sizes of four bytes make 48 bytes, and zero sizes mean empty
    // tables. With 47 the last size can't be read.
    EXPECT_EQ(LoadFixSpace(ModelOf(datakit::Bytes(48))), 1) << "an empty model";
    EXPECT_EQ(LoadFixSpace(ModelOf(datakit::Bytes(47))), 0);
    UnLoadFixSpace();
}

}
