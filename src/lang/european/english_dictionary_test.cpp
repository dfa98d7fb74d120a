#include "lang/european/english_dictionary.h"

#include "analyzer/test_speaker.h"
#include "frontend/steps.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::european;
using analyzer::TestSpeaker;
using testing::ElementsAre;

namespace {

const TestSpeaker::Texts kDictionaryEnglish = {
    {"phonemes.txt", "[phonemes]\nay1 = 9105\neh1 = 810A\niy0 = 8003\nhh = 4005\nf = 4003\nb = 4001\n[pauses]\nsp = 0001\npau = 0002\n"},
    {"tags.txt", "[tags]\nany = 1\n"},
    {"letters.txt", "[letters]\nF = eh1 f\nB = b iy0\nI = ay1\n"},
    {"words.txt", "[words]\nhi = hh ay1\nFBi = b ay1\nFBI = hh\nB& = hh\n"},
};

}

TEST(DictionaryEnglish, ReadsEntriesAndPhonemes)
{
    TestSpeaker speaker(LANGUAGE_en_US_dict, kDictionaryEnglish);
    struct Case { const char* why; const char* text; std::vector<std::string> phonemes; std::uint32_t result; };
    const Case kCases[] = {
        {"capitals are spelled", "FBI", {"eh1 f b iy0 ay1"}, 0},
        {"as are those with a sign", "B&", {"b iy0"}, 0},
        {"one small letter makes a word", "FBi  hi", {"b ay1", "hh ay1"}, 0},
        {"phonemes are given", "x //  hh ay1", {"hh ay1"}, 0},
        {"without blanks around the mark", "hi//b", {"b"}, 0},
        {"no phonemes are given", "x // ", {}, frontend::kSentenceEmpty},
        {"only unknown ones", "// zz", {""}, 0},
        {"the mark holds for its sentence only", "hi", {"hh ay1"}, 0},
    };
    for (const Case& c : kCases)
    {
        EXPECT_EQ(speaker.Analyse(c.text), c.result) << c.why;
        EXPECT_EQ(speaker.Phonemes(), c.phonemes) << c.why;
    }
}

TEST(DictionaryEnglish, WritesItsOwnLabels)
{
    TestSpeaker speaker(LANGUAGE_en_US_dict, kDictionaryEnglish);
    EXPECT_THAT(speaker.Speak("hi B"),
                ElementsAre("x^x-pau+hh=ay1@x_x/A:x/B:x-x@x-x|x/C:x/E:x/F:x_x/G:x",
                            "x^pau-hh+ay1=b@1_2/A:0/B:1-2@1-1|ay1/C:0/E:2/F:1_2/G:0",
                            "pau^hh-ay1+b=iy0@2_1/A:0/B:1-2@1-1|ay1/C:0/E:2/F:2_1/G:1",
                            "hh^ay1-b+iy0=pau@1_2/A:1/B:0-2@1-1|iy0/C:0/E:2/F:1_2/G:0",
                            "ay1^b-iy0+pau=x@2_1/A:1/B:0-2@1-1|iy0/C:0/E:2/F:2_1/G:0",
                            "b^iy0-pau+x=x@x_x/A:x/B:x-x@x-x|x/C:x/E:x/F:x_x/G:x"));
}

TEST(DictionaryEnglish, SpeaksOnAfterAPause)
{
    TestSpeaker::Texts texts = kDictionaryEnglish;
    texts["patterns.txt"] = "[words]\nNONE = , {1}\n";
    TestSpeaker speaker(LANGUAGE_en_US_dict, texts);
    const std::vector<std::string> labels = speaker.Speak("hi hi");
    ASSERT_EQ(labels.size(), 7u);
    EXPECT_EQ(labels[3], "hh^ay1-sp+hh=ay1@0_0/A:0/B:0-0@0-0|no/C:0/E:0/F:0_0/G:0");
}
