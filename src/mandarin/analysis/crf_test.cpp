/*
 * Tests the random field on models small enough to work out by hand. Each model is written as file
 * bytes by WriteCrf and read back by LoadCRF, so loading and decoding are tested together. Damaged
 * and shortened files have to be refused without touching the model.
 */
#include "mandarin/analysis/crf.h"

#include "datakit/hostile.h"
#include "datakit/mandarin/crf.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace qlv;
using namespace qlv::mandarin;

namespace {

// The labels can be joined without a separator because each name used here is one character long.
std::string LabelsOf(const CRF_Model& model, const MyVectorAddr<std::string>& sequence)
{
    MyVector<std::string> labels;
    EvalCRF(model, sequence, labels);
    std::string text;
    for (const std::string& label : labels)
        text += label;
    return text;
}

}

TEST(MandarinCrf, DecodesByFeaturesAndFormerLabels)
{
    const std::vector<datakit::CrfFeature> noun = {{"cn", {{"1", 0.7f}}}};
    std::vector<datakit::CrfFeature> edge = noun;
    edge.push_back({"@@@edge=O", {{"3", 1.0f}}});
    std::vector<datakit::CrfFeature> chain = edge;
    chain.push_back({"@@@edge=3", {{"1", 2.0f}}});
    struct Case { const char* why; std::vector<std::string> labels; std::vector<datakit::CrfFeature> features; MyVectorAddr<std::string> sequence; const char* best; };
    // "cn" multiplies "1" by exp(0.7), about 2.01, and the start multiplies "3" by e, about 2.72,
    // so "3" wins in the second case. With unknown features all products are 1, and the first
    // label is expected.
    const Case cases[] = {
        {"the feature alone", {"1", "3", "O"}, noun, {{"cn"}}, "1"},
        {"the start speaks for another label", {"1", "3", "O"}, edge, {{"cn"}}, "3"},
        {"unknown features", {"1", "3"}, noun, {{"cv", "x"}}, "1"},
        {"the default label is added", {"1", "3"}, edge, {{}}, "3"},
        {"each label asks for the next", {"1", "3", "O"}, chain, {{}, {}, {"cn"}}, "311"},
        {"nothing to label", {"1"}, noun, {}, ""},
    };
    for (const Case& c : cases)
    {
        CRF_Model model;
        ASSERT_EQ(LoadCRF(model, datakit::WriteCrf(c.labels, c.features)), 0) << c.why;
        EXPECT_EQ(LabelsOf(model, c.sequence), c.best) << c.why;
    }
}

TEST(MandarinCrf, TellsProbabilitiesAndTakesPriors)
{
    CRF_Model model;
    ASSERT_EQ(LoadCRF(model, datakit::WriteCrf({"1", "3", "O"}, {{"cn", {{"1", std::log(2.0f)}}}})), 0);
    MyVector<std::string> labels;
    EXPECT_NEAR(EvalCRF(model, {{"cn"}}, labels), 0.5, 1e-6);  // 2 : 1 : 1

    MyVector<std::array<float, 3>> probabilities;
    const std::array<float, 3> prior = {0.1f, 1, 1};  // no label but the last one may well be "1"
    EvalCRFPB(model, {{"cn"}, {}}, probabilities, labels, prior);
    EXPECT_EQ(labels, (MyVector<std::string>{"3", "3"}));
    // The prior keeps "1" from being chosen, but the probability told for it is still 2 of 4.
    EXPECT_NEAR(probabilities.at(0)[0], 0.5, 1e-6);
}

TEST(MandarinCrf, RefusesDamagedModels)
{
    const datakit::Bytes file = datakit::WriteCrf({"1", "3"}, {{"cn", {{"1", 1}, {"3", 2}}}, {"@@@edge=O", {{"3", 1}}}});
    datakit::AttackLoader(file, [](std::span<const std::byte> bytes) {
        CRF_Model model;
        // Damage that still loads is decoded as well, so that ids and sizes which passed the
        // checks get used.
        if (LoadCRF(model, bytes) == 0)
            LabelsOf(model, {{"cn"}, {"cn"}});
    });
    CRF_Model model;
    EXPECT_EQ(LoadCRF(model, {}), -1);
    EXPECT_EQ(LoadCRF(model, datakit::WriteCrf({"1"}, {})), -1);
    for (std::size_t size = 0; size < file.size(); ++size)
        EXPECT_EQ(LoadCRF(model, std::span(file).first(size)), -1) << size;
    // Holds only because none of the refused files above has left anything in the model.
    EXPECT_TRUE(model.labelNames.empty());
}
