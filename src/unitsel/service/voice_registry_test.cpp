#include "unitsel/service/voice_registry.h"

#include "unitsel/service/languages.h"
#include "unitsel/service/test_root.h"
#include "unitsel/service/test_voice.h"

#include <gtest/gtest.h>

#include <algorithm>

#include <fcntl.h>
#include <unistd.h>

using namespace qlv;
using namespace qlv::unitsel;

namespace {

const voice_info* Installed(const std::string& name)
{
    const auto found = std::ranges::find(voice_infos, name, &voice_info::name);
    return found == voice_infos.end() ? nullptr : &*found;
}

}

TEST(VoiceRegistry, ScansVoiceFiles)
{
    std::string nameless = TestVoice({.name = "x"});
    nameless[offsetof(TBinVoiceHeader, voiceName)] = 0;
    const TestRoot root({{"data/voices/Anna.vbk", TestVoice({.name = "anna", .id = 7})},
                         {"data/voices/MyBen.vbk", TestVoice({.name = "Ben", .language = 20, .isMale = true})},
                         {"data/voices/Cleo2.vbk", TestVoice({.name = "Cleo"})},
                         {"data/voices/.vbk", nameless},
                         {"data/voices/Short.vbk", TestVoice({.name = "Short"}).substr(0, 207)},
                         {"data/voices/Dora.voice", TestVoice({.name = "Dora"})}});
    initializeDBServices();
    ASSERT_EQ(voice_infos.size(), 2u);
    const voice_info* const anna = Installed("anna");
    ASSERT_TRUE(anna);
    EXPECT_EQ(anna->language, "en-us");
    EXPECT_EQ(anna->gender, "Female");
    EXPECT_EQ(anna->sampleRate, 16000u);
    EXPECT_EQ(anna->id, 7u);
    const voice_info* const ben = Installed("Ben");
    ASSERT_TRUE(ben);
    EXPECT_EQ(ben->language, "");
    EXPECT_EQ(ben->gender, "Male");
}

TEST(VoiceRegistry, ChoosesByNameOrLanguage)
{
    const TestRoot root({{"data/voices/a.vbk", TestVoice({.name = "a", .id = 7})},
                         {"data/voices/b.vbk", TestVoice({.name = "b", .language = 9})},
                         {"data/voices/c.vbk", TestVoice({.name = "c"})}});
    initializeDBServices();
    ASSERT_EQ(voice_infos.size(), 3u);
    std::ranges::sort(voice_infos, {}, &voice_info::name);
    EXPECT_EQ(getDiphoneDB(7), nullptr) << "nothing is loaded yet";

    struct Case { const char* language; const char* name; const char* variant; const char* chosen; };
    constexpr Case kCases[] = {
        {"en-us", "", "2", "c"},   {"en-us", "", "5", "c"},    {"en-us", "", "0", "a"},          {"en-us", "", "-2147483648", "a"},
        {"en-us", "", "x", "a"},   {"EN", nullptr, nullptr, "a"}, {"ru", nullptr, "7", "b"},     {"ko", "", "1", nullptr},
        {nullptr, "", "1", nullptr}, {"en-us", "b", "1", "b"}, {nullptr, "nobody", "1", nullptr},
    };
    for (const Case& c : kCases)
    {
        IDiphoneDB* const voice = getDiphoneDBByAttr(c.language, c.name, c.variant, nullptr, nullptr);
        EXPECT_STREQ(voice ? voice->getName() : nullptr, c.chosen) << c.language << " " << c.name << " " << c.variant;
    }
    IDiphoneDB* const a = getDiphoneDBByAttr(nullptr, "a", nullptr, nullptr, nullptr);
    EXPECT_EQ(a, getDiphoneDBByAttr("ru", "a", "3", nullptr, nullptr)) << "each is loaded once";
    EXPECT_EQ(getDiphoneDB(static_cast<int>(a->getId())), a);
    EXPECT_EQ(unloadDiphoneDB("nobody"), -1);
    EXPECT_EQ(unloadDiphoneDB("a"), 0);
    EXPECT_EQ(unloadDiphoneDB("a"), -1);
    EXPECT_EQ(unloadDiphoneDB(""), 0);
    EXPECT_EQ(unloadDiphoneDB("b"), -1);
}

TEST(VoiceRegistry, TakesTheVoiceOfTheHost)
{
    TestRoot root({{"pack", std::string(5000, '-') + TestVoice({.name = "host"}) + "rest"}});
    const int descriptor = open(root.Path("pack").c_str(), O_RDONLY);
    root.GiveRegion(descriptor, 5000, 208);
    initializeDBServices();
    close(descriptor);
    ASSERT_EQ(voice_infos.size(), 1u);
    EXPECT_EQ(voice_infos[0].name, "host");
    root.GiveRegion(descriptor, 5000, 208);
    initializeDBServices();
    EXPECT_TRUE(voice_infos.empty()) << "the descriptor is closed";
}

TEST(VoiceRegistry, RefusesOtherFormats)
{
    std::string file = TestVoice({.name = "old"});
    file[3] = 5;
    const TestRoot root(Files{{"data/voices/old.vbk", file}});
    EXPECT_THROW(getDiphoneDBByAttr(nullptr, "old", nullptr, nullptr, nullptr), std::string);
    EXPECT_EQ(unloadDiphoneDB("old"), -1);
}
