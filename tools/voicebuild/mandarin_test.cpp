#include "voicebuild/mandarin.h"

#include "langkit/source.h"
#include "mandarin/analysis/crf.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::voicebuild;

TEST(MandarinVoice, AsksShorterLabels)
{
    struct Case { const char* why; std::vector<std::string> patterns; const char* fits; const char* fitsNot; };
    const Case cases[] = {
        {"a phone", {"*-n+*"}, "x^sp-n+ii=h/x_0/S:1@2_2/U:1=1_1/T:1", "sp^n-ii+h=ao/3_0/S:1@2_2/U:1=1_1/T:1"},
        {"the second next one", {"*=h@*"}, "x^sp-n+ii=h/x_0/S:1@2_2/U:1=1_1/T:1", "sp^n-ii+h=ao/3_0/S:1@2_2/U:1=1_1/T:1"},
        {"a tone", {"*/B:3-*"}, "sp^n-ii+h=ao/3_0/S:1@2_2/U:1=1_1/T:1", "x^sp-n+ii=h/x_0/S:1@2_2/U:1=1_1/T:1"},
        {"a pause behind", {"*+sp=*"}, "uo^k-an+t=n/4_0/S:1@1_1/U:2=1_2/T:0", "uo^k-an+t=aa/4_0/S:1@1_1/U:2=1_2/T:0"},
        {"an initial t behind", {"*+t=*"}, "uo^k-an+t=aa/4_0/S:1@1_1/U:2=1_2/T:0", "uo^k-an+t=n/4_0/S:1@1_1/U:2=1_2/T:0"},
        {"the initial x", {"*-xi+*", "*-x+*"}, "sp^ie-x+ie=sp/x_0/S:2@1_2/U:1=1_1/T:1", "x^x-sp+n=ii/x_x/S:x@x_x/U:x=x_x/T:x"},
        {"a stressed vowel", {"*-an+*/B:1-*"}, "uo^k-an+t=n/4_0/S:1@1_1/U:2=1_2/T:0", "uo^k-an+t=n/5_0/S:1@1_1/U:2=1_2/T:0"},
        {"what isn't told", {"*/J:3+*"}, "never", "sp^n-ii+h=ao/3_0/S:1@2_2/U:1=1_1/T:1"},
    };
    for (const Case& c : cases)
    {
        datakit::VoiceStream stream{.questions = {{"q", c.patterns}}, .trees = {}};
        AskMandarinLabels(stream);
        const auto fits = [&](const char* label) {
            return std::ranges::any_of(stream.questions[0].patterns, [&](const std::string& pattern) { return datakit::Fits(pattern, label); });
        };
        EXPECT_TRUE(fits(c.fits)) << c.why;
        EXPECT_FALSE(fits(c.fitsNot)) << c.why;
    }
}

TEST(MandarinVoice, PausesWhereItsAuthorsSay)
{
    mandarin::CRF_Model model;
    ASSERT_EQ(LoadCRF(model, CompileBreaks("[always]\npause = -1\n[word]\nn = 0.7\n[next]\nc = 0.5\n")), 0);
    struct Case { std::vector<std::string> features; const char* label; };
    for (const Case& c : {Case{{"cn", "dv"}, "1"}, {{"cn", "dc"}, "3"}, {{"cv", "dc"}, "1"}})
    {
        std::vector<std::string> labels;
        EvalCRF(model, {c.features}, labels);
        EXPECT_EQ(labels.at(0), c.label) << c.features[0] << c.features[1];
    }
    EXPECT_THROW(CompileBreaks("[somewhere]\nn = 1\n"), langkit::SourceError);
}
