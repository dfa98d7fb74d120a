#include "frontend/labels/label.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

using namespace qlv;

namespace {

struct Store
{
    explicit Store(std::uint32_t language, std::initializer_list<const char*> labels)
    {
        config.GetArbiter()->m_language = static_cast<_eTypeLanguage>(language);
        for (const char* label : labels)
            label_.Add(label);
    }

    config::CConfig config{nullptr};
    frontend::CLabel label_{&config};
};

}

TEST(Label, StepsClassifyAndRepeatPauses)
{
    // Each step: class, "f" when a chunk ends here, "c" when the pause comes again.
    struct Case { const char* why; std::uint32_t language; std::vector<const char*> phonemes; const char* steps; };
    const Case cases[] = {
        {"one label is the first", LANGUAGE_en_US, {"a"}, "5"},
        {"two labels", LANGUAGE_en_US, {"a", "b"}, "54"},
        {"a pause opens the next chunk too", LANGUAGE_en_US, {"a", "sp", "b"}, "51f1c4"},
        {"a name may go on behind the mark", LANGUAGE_es_ES, {"a", "pause", "b"}, "51f1c4"},
        {"British pauses", LANGUAGE_en_GB, {"a", "sp", "lp", "b"}, "511f1c4"},
        {"no rule", LANGUAGE_en_GB | 0x0F, {"a", "pau", "b"}, "514"},
        {"Korean pauses", LANGUAGE_ko_KR, {"a", "#s", "#l", "b"}, "523f3c4"},
    };
    for (const Case& c : cases)
    {
        Store store(c.language, {});
        for (const char* phoneme : c.phonemes)
            store.label_.Add(("x-" + std::string(phoneme) + "+x").c_str());
        std::string steps;
        std::uint32_t result = 0;
        while ((result = store.label_.Step()) == 0)
        {
            steps += std::to_string(static_cast<int>(store.label_.Class()));
            steps += store.label_.PauseFollows() ? "f" : store.label_.PauseContinues() ? "c" : "";
        }
        EXPECT_EQ(steps, c.steps) << c.why;
        EXPECT_EQ(result, frontend::kLabelsDone);
    }
}

TEST(Label, AnyPauseEndsAVeryLongChunk)
{
    Store store(LANGUAGE_pl_PL, {});
    for (int i = 0; i < 1000; ++i)
        store.label_.Add(i % 10 ? "x-a+x" : "x-sp+x");
    std::vector<int> ends;
    for (int i = 0; store.label_.Step() == 0; i += !store.label_.PauseContinues())
        if (store.label_.PauseFollows())
            ends.push_back(i);
    EXPECT_EQ(ends, (std::vector{300, 610, 920}));
}

TEST(Label, DictionaryVoiceCutsItsLabels)
{
    Store store(LANGUAGE_en_US_dict, {"x-a+b/B:1-0/G:2_1", "x-a+b/G:2"});
    store.label_.Step();
    EXPECT_STREQ(store.label_.Text(), "x-a+b/B:1-0");
    EXPECT_EQ(store.label_.DigitB(), 1);
    EXPECT_EQ(store.label_.DigitG(), 2);
    store.label_.Step();
    EXPECT_STREQ(store.label_.Text(), "x-a+b/G:2");
    EXPECT_EQ(store.label_.DigitG(), 0);
}

TEST(Label, OneSentenceAtATime)
{
    Store store(LANGUAGE_en_US, {});
    frontend::CLabel& label = store.label_;
    EXPECT_EQ(label.Initialize(), 0u);
    EXPECT_EQ(label.Add(""), frontend::kLabelNoText);
    label.SetPhoneticString("a");
    EXPECT_EQ(label.Initialize(), frontend::kLabelNotEmpty);
    label.Finalize();
    EXPECT_EQ(label.Initialize(), 0u);

    label.Add("a");
    label.Add("b");
    label.InitIterator();
    EXPECT_STREQ(label.GetNext(), "a");
    EXPECT_STREQ(label.GetNext(), "b");
    EXPECT_EQ(label.GetNext(), nullptr);

    char text[] = " a-b\t\r\nc  ";
    char* cursor = text;
    EXPECT_STREQ(frontend::CLabel::_GetToken(&cursor), "a-b");
    EXPECT_STREQ(frontend::CLabel::_GetToken(&cursor), "c");
    EXPECT_EQ(frontend::CLabel::_GetToken(&cursor), nullptr);
}
