#include "lang/test_speaker.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::frontend;
using lang::TestSpeaker;
using testing::ElementsAre;

namespace {

const TestSpeaker::Texts kEnglish = {
    {"phonemes.txt", "[phonemes]\nay1 = 8105\nhh = 4005\n[pauses]\nsp = 0001\npau = 0002\n"},
    {"tags.txt", "[tags]\nany = 1\nNN = 16\n"},
    {"trees.txt", "[tree 0]\nfeatures = key 0 text\nelse = 0.0\n"},
    {"patterns.txt", "[words]\nLATIN = {1}\n"},
    {"words.txt", "[words any case]\nhi = hh ay1\n"},
};

}

TEST(English, WritesLabels)
{
    TestSpeaker speaker(LANGUAGE_en_US, kEnglish);
    EXPECT_THAT(speaker.Speak("Hi."),
                ElementsAre("x^x-sp+hh=ay1@x_x/A:x_x/B:x-x-x@x-x|x/C:x+x/D:x/E:x+x@x+x/F:x/H:x/T:x",
                            "x^sp-hh+ay1=pau@1_2/A:0_0/B:1-0-2@1-1|ay1/C:0+0/D:x/E:NN+1@1+1/F:x/H:1/T:0",
                            "sp^hh-ay1+pau=x@2_1/A:0_0/B:1-0-2@1-1|ay1/C:0+0/D:x/E:NN+1@1+1/F:x/H:1/T:0",
                            "hh^ay1-pau+x=x@x_x/A:x_x/B:x-x-x@x-x|x/C:x+x/D:x/E:x+x@x+x/F:x/H:x/T:x"));
}
