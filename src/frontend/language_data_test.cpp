#include "frontend/language_data.h"

#include "datakit/hostile.h"
#include "datakit/language.h"
#include "datakit/letter_to_sound.h"

#include <gtest/gtest.h>

#include <cstdio>

using namespace qlv;
using namespace qlv::frontend;
using datakit::Bytes;

namespace {

std::uint32_t Load(CLanguageData& data, std::span<const std::byte> bytes)
{
    const std::unique_ptr<FILE, int (*)(FILE*)> file(std::tmpfile(), std::fclose);
    if (!bytes.empty())
        std::fwrite(bytes.data(), 1, bytes.size(), file.get());
    std::fflush(file.get());
    return data.Load(util::CRegionFile::Open(fileno(file.get()), 0, bytes.size()));
}

datakit::Chunks SmallestLanguage()
{
    return {{1, datakit::WritePhonemes({{"a", 0x8001}})}, {2, datakit::WriteLabels({{0x8001, "a"}})}, {3, datakit::WritePoSTags({{1, "x"}})}};
}

Bytes FromHex(std::string_view hex)
{
    Bytes bytes;
    for (std::size_t i = 0; i + 1 < hex.size(); i += 2)
        bytes.push_back(static_cast<std::byte>(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16)));
    return bytes;
}

}

TEST(LanguageData, LoadsTheSmallestFile)
{
    const Bytes file = datakit::WriteLanguage(SmallestLanguage());
    EXPECT_EQ(file, FromHex("010000000800000001000400018061000200000008000000010001800400610003000000"
                            "0b0000000100000004000000017800" "78563412"));
    CLanguageData data;
    ASSERT_EQ(Load(data, file), 0u);
    EXPECT_EQ(data.m_phonemes.Find("a"), 0x8001);
    EXPECT_EQ(data.m_phonemes.Find("b"), 0);
    EXPECT_STREQ(data.m_labels.Find(0x8001), "a");
    EXPECT_EQ(data.m_labels.Find(7), nullptr);
    EXPECT_STREQ(data.m_pos_tags.Find(1), "x");
    EXPECT_EQ(data.m_pos_tags.Find(2), nullptr);
}

TEST(LanguageData, RefusesOtherFiles)
{
    const auto with = [](std::uint32_t tag, Bytes chunk) {
        datakit::Chunks chunks = SmallestLanguage();
        chunks[tag] = std::move(chunk);
        return datakit::WriteLanguage(chunks);
    };
    const auto without = [](std::uint32_t tag) {
        datakit::Chunks chunks = SmallestLanguage();
        chunks.erase(tag);
        return datakit::WriteLanguage(chunks);
    };
    const Bytes some(8);
    Bytes twice = with(2, datakit::WriteLabels({}));
    twice.insert(twice.begin(), twice.begin(), twice.end() - 4);
    datakit::Chunks twoModels = SmallestLanguage();
    twoModels[0xAB000401] = twoModels[0xAB000402] = datakit::WriteLetterTrees({.phonemes = {"~"}});
    Bytes cut = datakit::WriteLanguage(SmallestLanguage());
    cut.erase(cut.end() - 4, cut.end());

    struct Case { const char* why; Bytes file; std::uint32_t result; };
    const Case cases[] = {
        {"empty", {}, 15002},
        {"no end", cut, 15003},
        {"a chunk twice", twice, 15004},
        {"two models for one place", datakit::WriteLanguage(twoModels), 15004},
        {"an empty chunk", with(0xE0000001, {}), 15006},
        {"an eleventh lexicon", with(0xAB00020A, some), 15010},
        {"an eleventh tree", with(0xD000000B, some), 15010},
        {"no phonemes", without(1), 15011},
        {"no labels", without(2), 15012},
        {"no parts of speech", without(3), 15013},
    };
    for (const Case& c : cases)
    {
        CLanguageData data;
        ASSERT_EQ(Load(data, datakit::WriteLanguage(SmallestLanguage())), 0u);
        EXPECT_EQ(Load(data, c.file), c.result) << c.why;
        EXPECT_FALSE(data.m_phonemes.IsLoaded()) << c.why;
    }
    CLanguageData data;
    EXPECT_EQ(data.Load(std::nullopt), 15001u);
}

TEST(LanguageData, FindsWordsAndSurvivesDamage)
{
    using Ids = std::vector<std::uint16_t>;
    datakit::Chunks chunks = SmallestLanguage();
    std::vector<datakit::Pronunciation> words = {{"lead", {1}, 7}, {"lead", {2}, 9}, {"read", {3}, 7}, {"read", {4}, 1}, {"read", {5}, 9}, {"tear", {12}, 7}};
    for (const char* const other : {"bead", "beads", "leader", "leaders", "leads", "reader", "readers", "reads", "ready", "é"})
        words.push_back({other, {10, 11}});  // more than a packed group
    chunks[0xAB000200] = datakit::WriteG2PLexicon(words);
    chunks[0xAB000201] = datakit::WriteG2PLexicon({{"Lead", {6}}}, false);
    chunks[0xAB000202] = datakit::PackG2PLexicon(words);
    chunks[0xAB000203] = datakit::PackG2PLexicon({{"Lead", {6}}}, false);
    chunks[0xAB000100] = datakit::WriteG2PReadings({{"a", {7, 8}}, {"é", {9}}});
    chunks[0x08000002] = datakit::WritePoSLexicon({{"the", 20}, {"of", 21}}, 16);
    const Bytes file = datakit::WriteLanguage(chunks);
    const auto use = [](const CLanguageData& data) {
        std::string found;
        Ids ids;
        const auto ask = [&](const CG2PLexicon& lexicon, const char* word, std::uint8_t pos) {
            found += lexicon.Find(word, pos, ids) && ids.size() == 1 ? std::to_string(ids[0]) : "-";
        };
        for (const std::size_t first : {0, 2})
        {
            for (const auto& [word, pos] : {std::pair{"lead", 9}, {"lead", 4}, {"tear", 1}, {"read", 9}, {"read", 4}, {"Read", 1}, {"a", 1}, {"z", 1}})
                ask(data.m_g2p_lexicons[first], word, static_cast<std::uint8_t>(pos));
            ask(data.m_g2p_lexicons[first + 1], "leaD", 4);
            found += data.m_g2p_lexicons[first].Find("readers", 7, ids) ? std::to_string(ids.size()) + "," : "";
        }
        ids.clear();
        for (const char* character : {"é", "b", "a"})
            data.m_g2p_readings.Find(character, ids);
        for (const std::uint16_t id : ids)
            found += " " + std::to_string(id);
        return found + " " + std::to_string(data.m_pos_lexicons[0].Find("of")) + " " + std::to_string(data.m_pos_lexicons[0].Find("ox"));
    };
    CLanguageData data;
    ASSERT_EQ(Load(data, file), 0u);
    EXPECT_EQ(use(data), "2-1254---62,2-1254---62, 9 7 8 21 16");

    datakit::AttackLoader(file, [&](std::span<const std::byte> bytes) {
        CLanguageData damaged;
        if (Load(damaged, bytes) == 0)
        {
            use(damaged);
            damaged.m_phonemes.Find("a");
            damaged.m_labels.Find(0x8001);
            damaged.m_pos_tags.Find(1);
        }
    });
}

// Many entries that all point to the same megabytes: each by itself would take
// milliseconds to check or to read.
TEST(LanguageData, DoesNotLoseItselfInDamagedTables)
{
    constexpr std::uint32_t kEntries = 200'000;
    datakit::CByteWriter lexicon;
    lexicon.U32(kEntries);
    lexicon.U32(1);
    for (std::uint32_t i = 0; i < kEntries; ++i)
        for (const std::uint32_t value : {kEntries * 12, kEntries * 12, 1u})
            lexicon.U32(value);
    lexicon.Text(std::string(4'000'000, 'a'));
    CG2PLexicon words;
    ASSERT_TRUE(words.Load(lexicon.Get()));
    std::vector<std::uint16_t> ids;
    EXPECT_TRUE(words.Find(std::string(4'000'000, 'a').c_str(), 1, ids));
    EXPECT_LE(ids.size(), 1000u);

    datakit::CByteWriter tables;
    tables.U32(kEntries);
    for (std::uint32_t i = 0; i < kEntries; ++i)
        for (const std::uint32_t value : {0u, kEntries, 1u})
            tables.U32(value);
    CLexicon lexicons;
    ASSERT_TRUE(lexicons.Load(tables.Get()));
    EXPECT_EQ(lexicons.Find(kEntries - 1, "a"), std::nullopt);
}

TEST(DecisionTree, DecidesAndReturnsToPendingDefaults)
{
    using datakit::TreeNode;
    using Range = std::pair<std::int32_t, std::int32_t>;
    const std::uint32_t types[] = {4, 1, 6, 3, 2};
    const auto treeOf = [&](std::vector<TreeNode> nodes) {
        CDecisionTree tree;
        EXPECT_TRUE(tree.Load(datakit::WriteTree(types, std::move(nodes))));
        return tree;
    };
    const auto decide = [](const CDecisionTree& tree, std::vector<TreeFeature> features) {
        std::string_view leaf;
        const std::uint32_t result = tree.Do(leaf, features);
        std::string_view again;
        EXPECT_EQ(tree.Do(again, [&](std::size_t i) { return i < features.size() ? features[i] : TreeFeature(); }), result);
        EXPECT_EQ(again, leaf);
        return result ? std::to_string(result) : std::string(leaf);
    };

    const CDecisionTree texts = treeOf({{0, {{{}, 1}, {std::string("x"), 2}}}, {0, {}, "D"}, {1, {{5u, 3}}}, {0, {}, "A"}});
    EXPECT_EQ(decide(texts, {"x", 5u}), "A");
    EXPECT_EQ(decide(texts, {"x", 4u}), "D") << "a dead end returns to the default above";
    EXPECT_EQ(decide(texts, {TreeFeature(), 5u}), "D");
    EXPECT_EQ(decide(texts, {}), "D") << "features that the caller lacks";
    const CDecisionTree strict = treeOf({{0, {{std::string("x"), 1}}}, {1, {{5u, 2}}}, {0, {}, "A"}});
    EXPECT_EQ(decide(strict, {"x", 4u}), "15056");
    EXPECT_EQ(decide(strict, {TreeFeature(), 5u}), "15056");

    const auto decideForEach = [](const CDecisionTree& tree, std::vector<TreeFeature> features) {
        std::string_view leaves[7];
        std::string all = std::to_string(tree.DoForEach(1, leaves, features));
        for (const std::string_view leaf : leaves)
            all += leaf.data() ? leaf : "-";
        return all;
    };
    EXPECT_EQ(decideForEach(texts, {"x", {}}), "0DDDDDAD");
    EXPECT_EQ(decideForEach(strict, {"x", {}}), "0-----A-");
    EXPECT_EQ(decideForEach(strict, {"y", {}}), "0-------");
    EXPECT_TRUE(strict.MayDecide(std::vector<TreeFeature>{"x"}));
    EXPECT_FALSE(strict.MayDecide(std::vector<TreeFeature>{"y"}));
    CDecisionTree loadedTwice = treeOf({{0, {{std::string("x"), 1}}}, {1, {{2u, 2}}}, {0, {}, "A"}});
    EXPECT_EQ(loadedTwice.NumbersBehind("x", 5), std::vector<std::uint32_t>{2});
    EXPECT_TRUE(loadedTwice.Load(datakit::WriteTree(types, {{0, {{std::string("x"), 1}}}, {1, {{3u, 2}}}, {0, {}, "A"}})));
    EXPECT_EQ(loadedTwice.NumbersBehind("x", 5), std::vector<std::uint32_t>{3});

    const CDecisionTree ranges = treeOf({{2, {{Range{1, 3}, 1}, {Range{5, 9}, 2}}}, {0, {}, "low"}, {0, {}, "high"}});
    EXPECT_EQ(decide(ranges, {{}, {}, 5u}), "high");
    EXPECT_EQ(decide(ranges, {{}, {}, 4u}), "15056");
    const CDecisionTree shorts = treeOf({{4, {{5u, 1}}}, {0, {}, "five"}});
    EXPECT_EQ(decide(shorts, {{}, {}, {}, {}, 5u}), "five");
    EXPECT_EQ(decide(shorts, {{}, {}, {}, {}, 0x10005u}), "15056");

    auto circle = datakit::WriteTree(types, {{0, {{{}, 1}}}, {0, {}, "D"}});
    circle.at(100) = std::byte{1};  // the leaf comes first, then the root, which now is its own answer
    CDecisionTree round;
    ASSERT_TRUE(round.Load(circle));
    EXPECT_EQ(decide(round, {"x"}), "15057") << "a circle ends";
    const auto damaged = datakit::WriteTree(types, {{0, {{{}, 1}, {std::string("x"), 2}}}, {0, {}, "D"}, {2, {{Range{1, 3}, 3}}}, {0, {}, "A"}});
    datakit::AttackLoader(damaged, [&](std::span<const std::byte> block) {
        CDecisionTree tree;
        if (tree.Load(block))
            decide(tree, {"x", 4u, 2u});
    });
}
