/*
 * Learns trees from made-up examples whose right answers are known. One test sends its tree
 * through the writer of the prosody files, the loader and the lookup that the synthesizer uses, so
 * that it also fails when these disagree about the form of a tree. The other looks at the learned
 * tree directly.
 */
#include "recording/regression_tree.h"

#include "korean/synth/prosody/decision_tree.h"
#include "korean/synth/prosody/models.h"

#include <gtest/gtest.h>

namespace qlv::recording {

// Long when phone 7 or 30 stands before it, longer the more phones there are; the third feature
// says nothing.
TEST(RegressionTree, FindsWhatMatters)
{
    const auto lengthOf = [](int phone, int count) { return (phone == 7 || phone == 30 ? 2000 : 1000) + (count > 150 ? 300 : 0); };
    std::vector<Example> examples;
    for (int phone = 0; phone < 40; ++phone)
        for (int count = 100; count <= 300; count += 10)
            examples.push_back({{phone, count, (phone * 31 + count * 7) % 13}, {static_cast<float>(lengthOf(phone, count))}});

    datakit::ProsodyModelSource source;
    source.durations.fill(LearnTree({.isNumeric = {false, true, false}}, examples));
    source.pitch.fill({std::vector<int>(10, 6416)});
    datakit::KoreanFiles files;
    datakit::WriteProsodyFiles(source, files);
    korean::CProsodyModels models;
    ASSERT_TRUE(models.Load(datakit::InMemory(files), 0));
    for (const int phone : {0, 7, 30, 39})
        for (const int count : {100, 150, 160, 300})
        {
            // 150 and 160 are neighbours among the examples, one on each side of the step: phone 7
            // takes 2000 at 150 and 2300 at 160.
            const int features[] = {phone, count, 5};
            EXPECT_EQ(korean::CART(models.Duration(0), features), lengthOf(phone, count)) << phone << " " << count;
        }
    const int unknown[] = {55, 100, 5};
    EXPECT_EQ(korean::CART(models.Duration(0), unknown), 1000) << "a phone that was never met";
}

TEST(RegressionTree, StaysWithOneAnswer)
{
    // 50 examples are far more than the 12 of `fewest`, so it is their likeness that keeps them
    // together, not their number.
    std::vector<Example> examples(50, {{1, 2}, {3, 5}});
    const datakit::ProsodyTree tree = LearnTree({.isNumeric = {false, true}}, examples);
    EXPECT_TRUE(tree.parts.empty());
    EXPECT_EQ(tree.answer, (std::vector{3, 5}));
}

}
