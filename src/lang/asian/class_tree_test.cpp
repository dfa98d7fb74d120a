#include "lang/asian/class_tree.h"

#include "langkit/class_trees.h"

#include <gtest/gtest.h>

#include <vector>

using namespace qlv;
using namespace qlv::asian;

namespace {

// The first of the two trees, without its size.
std::vector<std::byte> Tree(const char* lines)
{
    const auto sections = langkit::ReadSource(std::string("[breaks]\n") + lines + "[accents]\nelse = N\n");
    const datakit::Bytes both = langkit::CompileClassTrees(sections[0], sections[1]);
    const std::size_t size = static_cast<std::size_t>(both[0]) | static_cast<std::size_t>(both[1]) << 8;
    return {both.begin() + 2, both.begin() + 2 + static_cast<std::ptrdiff_t>(size)};
}

}

TEST(ClassTree, AnswersByTexts)
{
    CClassTree tree;
    ASSERT_TRUE(tree.Load(Tree("features = word 0, tag 2\nword a|b, tag x|y = 1\ntag z = 2\nelse = 3\n")));
    struct Case { std::vector<std::string> features; const char* answer; };
    const Case cases[] = {
        {{"a", "", "x"}, "1"}, {{"b", "", "y"}, "1"}, {{"a", "", "z"}, "2"}, {{"c", "", "x"}, "3"}, {{"a"}, "3"}, {{}, "3"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(tree.Ask(c.features), c.answer);
    EXPECT_EQ(CClassTree().Ask({}), "");
}

TEST(ClassTree, SurvivesDamage)
{
    const std::vector<std::byte> good = Tree("features = word 0\nword a = 1\nword b = 2\nelse = 3\n");
    for (std::size_t size = 0; size < good.size(); ++size)
        EXPECT_FALSE(CClassTree().Load(std::span(good).first(size))) << size;
    const std::vector<std::string> features = {"b"};
    for (std::size_t place = 0; place < good.size(); ++place)
        for (const int change : {0x01, 0x80, 0xFF})
        {
            std::vector<std::byte> bad = good;
            bad[place] ^= static_cast<std::byte>(change);
            CClassTree tree;
            if (tree.Load(bad))
                tree.Ask(features);  // ends, whatever it says
        }
}
