#include "lang/european/english.h"

#include "analyzer/test_speaker.h"
#include "config/property.h"
#include "config/switches.h"
#include "datakit/language.h"
#include "frontend/test_front_end.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>

using namespace qlv;
using namespace qlv::european;
using namespace qlv::frontend;
using analyzer::TestSpeaker;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

const TestSpeaker::Texts kEnglish = {
    {"phonemes.txt", "[phonemes]\n"
                     "ay1 = 8105\nah0 = 8006\niy0 = 8003\nah1 = 8106\ney1 = 810B\nuw1 = 810E\n"
                     "aa = 8002\nih = 800C\nah = 8036\n"
                     "hh = 4005\ndh = 4004\ng = 4007\nk = 4107\nn = 400A\ns = 400D\nt = 400E\nz = 4011\n"
                     "[pauses]\nsp = 0001\npau = 0002\n"},
    {"tags.txt", "[tags]\nany = 1\nNN = 16\nDT = 17\nVB = 30\n"},
    {"trees.txt", "[tree 0]\nfeatures = key 0 text, word 4 text, class 31 number\n"
                  "given key PoS\nword the, class 1 = 1\n"
                  "[tree 2]\nfeatures = first 0 text, second 1 text, third 2 text\n"
                  "first hi, second on = \"2  k aa#n aa\"\n"
                  "first hi, second two = \"3 k aa\"\n"
                  "first hi, second three = \"1 k # n # s # t\"\n"
                  "first hi, second six = \"2\"\n"
                  "first hi, second ten = \"17 k aa\"\n"
                  "first hi, second zero = \"0 k aa\"\n"
                  "first hi, second bad = \"2k aa\"\n"},
    {"questions.txt", "[tree 6]\nfeatures = key 0 text, before 3 text, word 4 text\ngiven key falls\nbefore \"\", word what = \"yes\"\n"},
    {"tables.txt", "[first 1]\na = ey1\n[stops 2 any case]\ndr = \"\"\n[initials 3]\nJ = \"\"\n[last 4]\nto = t uw1\nhim = hh\n[closing 7]\nInc = \"\"\n[openers 8]\nHe The Open\n[exclaimed 10]\nYahoo\n"},
    {"patterns.txt", "[words]\nLATIN ' LATIN(1-2 letters) = {1} '{3}\nLATIN = {1}\nHANGUL = {hangul 1}\n, = ,\n; = ;\n"},
    {"words.txt", "[words any case]\nhi = hh ay1\nthe = dh ah0\na = ah0\nto = t ah0\nis = ih z\nit = ih t\nhim = hh ih n\ncat = k ah1 t\n"},
};

TestSpeaker::Texts With(const std::string& file, const std::string& text)
{
    TestSpeaker::Texts texts = kEnglish;
    texts[file] = text;
    return texts;
}

}

TEST(English, WritesLabelsInTheLayoutOfTheCountry)
{
    TestSpeaker us(LANGUAGE_en_US, kEnglish);
    EXPECT_THAT(us.Speak("Hi."),
                ElementsAre("x^x-sp+hh=ay1@x_x/A:x_x/B:x-x-x@x-x|x/C:x+x/D:x/E:x+x@x+x/F:x/H:x/T:x",
                            "x^sp-hh+ay1=pau@1_2/A:0_0/B:1-0-2@1-1|ay1/C:0+0/D:x/E:NN+1@1+1/F:x/H:1/T:0",
                            "sp^hh-ay1+pau=x@2_1/A:0_0/B:1-0-2@1-1|ay1/C:0+0/D:x/E:NN+1@1+1/F:x/H:1/T:0",
                            "hh^ay1-pau+x=x@x_x/A:x_x/B:x-x-x@x-x|x/C:x+x/D:x/E:x+x@x+x/F:x/H:x/T:x"));
    EXPECT_THAT(us.Speak("the hi, a?"),
                ElementsAre("x^x-sp+dh=ah0@x_x/A:x_x/B:x-x-x@x-x|x/C:x+x/D:x/E:x+x@x+x/F:x/H:x/T:x",
                            "x^sp-dh+ah0=hh@1_2/A:0_0/B:0-0-2@1-1|ah0/C:1+0/D:x/E:DT+1@1+2/F:NN/H:2/T:0",
                            "sp^dh-ah0+hh=ay1@2_1/A:0_0/B:0-0-2@1-1|ah0/C:1+0/D:x/E:DT+1@1+2/F:NN/H:2/T:0",
                            "dh^ah0-hh+ay1=sp@1_2/A:0_0/B:1-0-2@1-1|ay1/C:0+0/D:DT/E:NN+1@2+1/F:NN/H:2/T:0",
                            "ah0^hh-ay1+sp=ah0@2_1/A:0_0/B:1-0-2@1-1|ay1/C:0+0/D:DT/E:NN+1@2+1/F:NN/H:2/T:0",
                            "hh^ay1-sp+ah0=pau@x_x/A:x_x/B:x-x-x@x-x|x/C:x+x/D:x/E:x+x@x+x/F:x/H:x/T:x",
                            "ay1^sp-ah0+pau=x@1_1/A:1_0/B:0-0-1@1-1|ah0/C:0+0/D:NN/E:NN+1@1+1/F:x/H:1/T:1",
                            "sp^ah0-pau+x=x@x_x/A:x_x/B:x-x-x@x-x|x/C:x+x/D:x/E:x+x@x+x/F:x/H:x/T:x"));

    TestSpeaker india(LANGUAGE_en_IN, kEnglish);
    EXPECT_EQ(india.Speak("a").at(0), "x^x-pau+ey1=pau@x_x/A:x_x/B:x-x-x@x-x|x/C:x+x/D:x/E:x+x@x+x/F:x/H:x/T:x");

    for (const _eTypeLanguage country : {LANGUAGE_en_GB, LANGUAGE_en_AU})
    {
        TestSpeaker speaker(country, kEnglish);
        EXPECT_THAT(speaker.Speak("hi a, a"),
                    ElementsAre("x^x-sp+hh=ay1@x_x/A:x_x/B:x-x@x-x|x/C:x+x/D:x/E:x+x@x+x/F:x/H:x@x=x/T:x",
                                "x^sp-hh+ay1=ah0@1_2/A:0_0/B:1-2@1-1|ay1/C:0+1/D:x/E:NN+1@1+3/F:NN/H:2/T:0",
                                "sp^hh-ay1+ah0=sp@2_1/A:0_0/B:1-2@1-1|ay1/C:0+1/D:x/E:NN+1@1+3/F:NN/H:2/T:0",
                                "hh^ay1-ah0+sp=ah0@1_1/A:1_2/B:0-1@1-1|ah0/C:0+1/D:NN/E:NN+1@2+1/F:NN/H:2/T:0",
                                "ay1^ah0-sp+ah0=sp@x_x/A:x_x/B:x-x@x-x|x/C:x+x/D:x/E:x+x@x+x/F:x/H:x/T:x",
                                "ah0^sp-ah0+sp=x@1_1/A:0_1/B:0-1@1-1|ah0/C:0+0/D:NN/E:NN+1@1+1/F:x/H:1/T:0",
                                "sp^ah0-sp+x=x@x_x/A:x_x/B:x-x@x-x|x/C:x+x/D:x/E:x+x@x+x/F:x/H:x/T:x"));
    }
}

TEST(English, PronouncesWordsByTheirPlace)
{
    TestSpeaker speaker(LANGUAGE_en_US, kEnglish);
    struct Case { const char* why; const char* text; std::vector<std::string> phonemes; };
    const Case kCases[] = {
        {"first and last words", "a cat a to to", {"ey1", "k ah1 t", "ah0", "t ah0", "t uw1"}},
        {"around a long pause", "the to; a cat", {"dh ah0", "t uw1", "ey1", "k ah1 t"}},
        {"no short one", "the to, a cat", {"dh ah0", "t ah0", "ah0", "k ah1 t"}},
        {"another length doesn't fit", "the him; cat", {"dh ah0", "hh ih n", "k ah1 t"}},
        {"a fixed phrase", "cat hi on hi", {"k ah1 t", "k aa", "n aa", "hh ay1"}},
        {"one that skips words", "hi two hi on cat", {"k aa", "", "hh ay1", "", "k ah1 t"}},
        {"more pronunciations than words", "hi three", {"k", "n"}},
        {"an empty pronunciation", "hi six cat", {"", "", "k ah1 t"}},
        {"\"the\" before a vowel", "The a the cat the it the", {"dh iy0", "ah0", "dh ah0", "k ah1 t", "dh iy0", "ih t", "dh ah0"}},
        {"an apostrophe as people type it", "cat’s it's", {"k ah1 t", "s", "ih t", "s"}},
        {"Hangul", "cat 강 hi", {"k ah1 t", "g aa n", "hh ay1"}},
    };
    for (const Case& c : kCases)
    {
        EXPECT_EQ(speaker.Analyse(c.text), 0u) << c.why;
        EXPECT_EQ(speaker.Phonemes(), c.phonemes) << c.why;
    }
    for (const char* const damaged : {"hi ten", "hi zero", "hi bad"})
        EXPECT_EQ(speaker.Analyse(damaged), kPhraseDamaged) << damaged;

    TestSpeaker british(LANGUAGE_en_GB, kEnglish);
    EXPECT_EQ(british.Analyse("The a the a"), 0u);
    EXPECT_THAT(british.Phonemes(), ElementsAre("dh ah0", "ah0", "dh iy0", "ah0"));
}

TEST(English, ReadsUnknownWordsByTheirParts)
{
    TestSpeaker::Texts texts = With("words.txt", "[words any case]\nhink = hh ah1 n k\nknees = n iy0 z\n"
                                                 "zink = z ah0 n . k ah0\nkanio = k ah0 . ah0 . n iy0 ah0\n");
    texts["phonemes.txt"].insert(11, ". = 1000\n");
    texts["tables.txt"] += "[endings 5]\ning = . ah0 n g\nun- = ah0 n .\n";
    TestSpeaker speaker(LANGUAGE_en_US, texts);
    struct Case { const char* why; const char* text; const char* phonemes; };
    constexpr Case kCases[] = {
        {"an ending", "hinking", "hh ah1 n k ah0 n g"},
        {"two words", "hinkknees", "hh ah1 n k n iy0 z"},
        {"a beginning", "unhink", "ah0 n hh ah1 n k"},
        {"both", "unhinking", "ah0 n hh ah1 n k ah0 n g"},
        {"no stress: on the last syllable but one", "zink", "z ah1 n k ah0"},
        {"... or before an i with a vowel behind it", "kanio", "k ah0 ah1 n iy0 ah0"},
        {"one syllable stays weak", "knees", "n iy0 z"},
    };
    for (const Case& c : kCases)
    {
        EXPECT_EQ(speaker.Analyse(c.text), 0u) << c.why;
        EXPECT_THAT(speaker.Phonemes(), ElementsAre(c.phonemes)) << c.why;
    }
}

TEST(English, SaysSomeRsOnlyBeforeVowels)
{
    TestSpeaker::Texts texts = With("words.txt", "[words any case]\nr = r\ncar = k ah1 r\nparks = k ah1 r k s\nis = ih z\n");
    texts["phonemes.txt"].insert(11, "r = 430C\n");
    struct Case { const char* why; const char* text; std::vector<std::string> phonemes; };
    const Case kCases[] = {
        {"before a vowel of the next word", "car is", {"k ah1 r", "ih z"}},
        {"before a consonant", "car parks car", {"k ah1", "k ah1 k s", "k ah1"}},
        {"before a pause", "car, is; car; is", {"k ah1", "ih z", "k ah1", "ih z"}},
        {"nothing else in the word", "r is r car", {"r", "ih z", "", "k ah1"}},
    };
    for (const _eTypeLanguage country : {LANGUAGE_en_GB, LANGUAGE_en_AU})
    {
        TestSpeaker speaker(country, texts);
        for (const Case& c : kCases)
        {
            EXPECT_EQ(speaker.Analyse(c.text), 0u) << c.why;
            EXPECT_EQ(speaker.Phonemes(), c.phonemes) << c.why;
            speaker.Speak(c.text);  // its labels
        }
    }
    TestSpeaker india(LANGUAGE_en_IN, texts);
    EXPECT_EQ(india.Analyse("car parks"), 0u);
    EXPECT_THAT(india.Phonemes(), ElementsAre("k ah1 r", "k ah1 r k s"));
}

TEST(English, ReadsEndingsByTheSoundBefore)
{
    struct Case { const char* before; const char* ending; const char* names; const char* indian; };
    constexpr Case kCases[] = {
        {"k", "'s", "s", "s"}, {"f", "'S", "s", "s"}, {"zh", "'s", "ih0 s", "ih s"},
        {"z", "'s", "ih0 z", "ih zh"}, {"n", "'s", "z", "zh"}, {"", "'s", "z", "zh"},
        {"iy1", "'ll", "l", "l"}, {"aa0", "'ll", "ah0 l", "ah l"}, {"", "'ll", "ah0 l", "ah l"},
        {"d", "'ve", "ah0 v", "ah v"}, {"iy0", "'VE", "v", "v"},
        {"uw0", "'re", "r", "r"}, {"ay0", "'re", "er0", "er"}, {"ey0", "'re", "r", "r"}, {"ow1", "'re", "r", "r"},
        {"k", "'d", "", ""}, {"k", "'", "", ""}, {"k", "'sss", "", ""}, {"k", "'é", "", ""},
    };
    TestFrontEnd<CUSEnglish> front;
    front.data.m_phonemes.Load(datakit::WritePhonemes({
        {"d", 0x4001}, {"f", 0x4002}, {"k", 0x4003}, {"n", 0x4004}, {"z", 0x4005}, {"zh", 0x4006}, {"zj", 0x4006},
        {"aa0", 0x8001}, {"ay0", 0x8002}, {"ey0", 0x8003}, {"iy0", 0x8004}, {"iy1", 0x8104}, {"ow0", 0x8005}, {"ow1", 0x8105}, {"uw0", 0x8006}}));
    CUSEnglish us(front.context);
    CINEnglish india(front.context);
    for (CEnglish* const language : {static_cast<CEnglish*>(&us), static_cast<CEnglish*>(&india)})
    {
        language->_SetPhonemeInfo();
        EXPECT_EQ(language->_Load(), 0u);
    }
    for (const Case& c : kCases)
    {
        front.utterance.CleanSentence();
        CWord& word = front.AddWord("word", {front.data.m_phonemes.Find(c.before)});
        for (const auto& [language, expected] : {std::pair<CEnglish*, std::string>{&us, c.names}, {&india, c.indian}})
        {
            std::string names;
            EXPECT_EQ(language->G2P_ProcessApostrophe(word, c.ending, names), expected.empty() ? kStepNotHandled : 0u) << c.ending;
            EXPECT_EQ(names, expected) << c.ending << " after " << c.before;
        }
    }
}

TEST(English, KnowsWhichStopsEndASentence)
{
    TestSpeaker speaker(LANGUAGE_en_US, kEnglish);
    CUSEnglish english(speaker.front.GetContext());
    struct Case { const char* before; bool ends; };
    constexpr Case kCases[] = {{"I saw Dr", false}, {"dr", false}, {"J", false}, {"j", true}, {"A.J", false}, {"J. I", false}, {"It was. I", true}, {"Warren I", false}, {"It was I", true}, {"Paul and I", true}, {"cat", true}, {"", true}, {"é", true}};
    for (const Case& c : kCases)
        EXPECT_EQ(english.UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE(c.before, std::string_view(c.before).size()), c.ends) << c.before;
    EXPECT_FALSE(english.UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE("no. 4711", 2));
    EXPECT_TRUE(english.UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE("no. Go", 2));
    EXPECT_FALSE(english.UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE("I. A. Lee", 1));
    EXPECT_FALSE(english.UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE("mm. lenses", 2));
    EXPECT_TRUE(english.UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE("mm. Lenses", 2));
    EXPECT_TRUE(english.UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE("TV. it broke", 2));
    EXPECT_TRUE(english.UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE("é. then", 2));
    EXPECT_TRUE(english.UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE("p.m. He", 3));
    EXPECT_FALSE(english.UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE("p.m. Monday", 3));
    EXPECT_TRUE(english.UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE("p.m. Parking is free", 3));
    EXPECT_FALSE(english.UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE("A.M. To 5 P.M.", 3));
    EXPECT_FALSE(english.UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE("U.S. Open", 3));
    EXPECT_TRUE(english.UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE("U.S. Open the door", 3));
    EXPECT_FALSE(english.UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE("i.e. The", 3));
    EXPECT_TRUE(english.UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE("Inc. The", 3));
    EXPECT_FALSE(english.UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE("Inc. said", 3));
    EXPECT_FALSE(english.UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE("no. AB-4711", 2));
    EXPECT_TRUE(english.UtteranceBreak_GoesOnBehindMark("Yahoo! and", 5));
    EXPECT_FALSE(english.UtteranceBreak_GoesOnBehindMark("Yahoo! He", 5));
    EXPECT_FALSE(english.UtteranceBreak_GoesOnBehindMark("Yahoo!", 5));
    EXPECT_FALSE(english.UtteranceBreak_GoesOnBehindMark("Wow! and", 3));
}

TEST(English, ShortensLongLetters)
{
    TestSpeaker speaker(LANGUAGE_en_US, kEnglish);
    CUSEnglish english(speaker.front.GetContext());
    struct Case { const char* text; const char* said; };
    for (const Case& c : {Case{"hiii", "hi"}, Case{"hiiiii", "hi"}, Case{"www", "www"}, Case{"viii", "viii"}, Case{"XXXL", "XXXL"}, Case{"hi", "hi"}, Case{"kk", "kk"}})
    {
        EXPECT_EQ(WithoutDrawing(c.text, [&](const LetterRow& row) { return english.LettersSaid(row); }), c.said);
    }
}

TEST(English, LeavesKissesBehindSentencesSilent)
{
    TestSpeaker speaker(LANGUAGE_en_US, kEnglish);
    CUSEnglish english(speaker.front.GetContext());
    struct Case { const char* text; std::size_t skipped; };  // 0 leaves it to others
    for (const Case& c : {Case{" xx", 3}, Case{" x \nMum", 3}, Case{"x", 0}, Case{" x is 3", 0}, Case{" xylophone", 0}, Case{" ", 0}})
    {
        std::size_t skipped = 0;
        EXPECT_EQ(english.Sentence_Begin(c.text, skipped), c.skipped ? 0u : kStepNotHandled) << c.text;
        EXPECT_EQ(skipped, c.skipped) << c.text;
    }
}

TEST(English, PausesWhereTheTreesWish)
{
    const auto trees = With("trees.txt", "[tree 0]\nfeatures = key 0 text, class 31 number\nkey LPB, class 1 = 1\n");
    struct Case { const char* setting; std::vector<std::uint32_t> pauses; };  // behind which words
    for (const Case& c : {Case{"false", {4, 8}}, Case{"TRUE", {}}})
    {
        TestSpeaker speaker(LANGUAGE_en_US, trees, {{"language_dependent_do_not_predict_phrase_break", c.setting}});
        EXPECT_EQ(speaker.Analyse("hi hi hi hi hi hi hi hi hi hi"), 0u);
        std::vector<std::uint32_t> pauses;
        for (const CWord* word = speaker.utterance.m_words.m_first; word->m_next; word = word->m_next)
            if (word->m_last_phoneme->m_next->m_id == kPauseMajor)
                pauses.push_back(static_cast<std::uint32_t>(word->m_index) + 1);
        EXPECT_EQ(pauses, c.pauses) << c.setting;
        EXPECT_EQ(speaker.utterance.m_phonemes.m_count, 20u);
    }
}

TEST(English, WritesXmlForUnitSelection)
{
    const TestSpeaker::Texts texts = With("phonemes.txt", "[phonemes]\nA1 = 8101 A\nA = 8001\nV2 = 8202 V\nay1 = 8105\nhh = 4005 _hh\ng = 4007\nN = 4114\n"
                                                          "dh = 4004\nah0 = 8006\nt = 400E\nuw1 = 810E\nih = 800C\nz = 4011\nn = 400A\nk = 4107\nah1 = 8106\ney1 = 810B\n"
                                                          "[pauses]\nsp = 0001\npau = 0002\n");
    TestSpeaker speaker(LANGUAGE_en_US, texts, {{"_synthesis_type", "UC_T"}});
    const char* const keys[] = {"_XML_Set_HTS_wTPDur", "_XML_Set_HTS_wTPF0"};
    const char* const values[] = {"0.5", "2"};
    ASSERT_EQ(PROPERTY_Set(2, keys, values), 0u);
    EXPECT_THAT(speaker.Speak("hi, 강?"), ElementsAre(R"(<s wTPDur="0.5" wTPF0="2">
 <div text="hi">
  <phoneme alias="hh|ay1|," alphabet="custom">hi</phoneme>
 </div>
 <div text="g A N ">
  <phoneme alias="g|A|N|?" alphabet="custom">g A N </phoneme>
 </div>
</s>
)"));
    PROPERTY_Set(0, nullptr, nullptr);

    struct Case { const char* text; const char* end; };
    for (const Case& c : {Case{"is it?", "t|?"}, Case{"what is it?", "t|."}, Case{"hi, what is it?", "t|."}, Case{"hi what is it?", "t|?"}})
        EXPECT_THAT(speaker.Speak(c.text).at(0), HasSubstr(std::string(c.end) + '"')) << c.text;

    char* line = nullptr;
    std::size_t size = 0;
    gPhonemeLabel_fp = open_memstream(&line, &size);
    EXPECT_EQ(speaker.Analyse("cat, hi"), 0u);
    speaker.front.GetUtterance().m_phonemes.m_first->m_id = 0x8202;
    CUSEnglish(speaker.front.GetContext()).GeneratePhonemeLabel();
    std::fclose(gPhonemeLabel_fp);
    gPhonemeLabel_fp = nullptr;
    EXPECT_STREQ(line, "V2 ah1 t , _ hh ay1 .\n");
    std::free(line);
}

TEST(English, SurvivesAnyWords)
{
    TestSpeaker speaker(LANGUAGE_en_US, kEnglish);
    std::string manyWords;
    for (int i = 0; i < 2000; ++i)
        manyWords += "the hi ";
    for (const std::string& text : {std::string("zzz"), std::string("the zzz a"), std::string("'s"), std::string("' ' 's"), std::string("\xFF\xFE"),
                                    std::string("강 \xEA\xB0"), std::string("hi on"), std::string(5000, 'a'), std::string("<speak><break/>the</speak>"), manyWords})
    {
        const std::vector<std::string> labels = speaker.Speak(text + ". hi.");
        EXPECT_FALSE(labels.empty()) << "the next sentence is spoken: " << text.substr(0, 20);
        for (const std::string& label : labels)
            EXPECT_FALSE(label.starts_with("error")) << label << " " << text.substr(0, 20);
    }
}
