/*
 * Checks how an engine turns language, country, letter and number into the files of a voice, and
 * what it keeps when that fails. Each test has its own folder of mostly empty files, so names and
 * presence decide, and only control files carry content. Tests call the engine and then read the
 * outcome from its model-file table and arbiter. Where a failure must change nothing, a working
 * voice is selected first, because the old state has to be seen to survive.
 */
#include "api/engine.h"
#include "config/switches.h"
#include "datakit/control_file.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <memory>
#include <string>

#include <sys/stat.h>
#include <unistd.h>

using namespace qlv;

namespace {

// A folder with voices, empty but for the ".cfg" files that tests write.
class VoiceSelection : public testing::Test
{
protected:
    // Write makes the parent folders, so an ".am" name with a path behind it becomes a directory,
    // while the other ".am" names are plain files.
    VoiceSelection()
    {
        for (const char* file : {"qlv_en_US.lng", "qlv_en_US_f00.dt", "qlv_en_US_f00.qs", "qlv_en_US_f00.am",
                                 "qlv_de_DE.lng", "qlv_de_DE_f00.dt", "qlv_de_DE_f00.qs", "qlv_de_DE_f00.am",
                                 "qlv_zh_CN_f00.dt", "qlv_zh_CN_f00.qs", "qlv_zh_CN_f00.am",  // without language data
                                 "qlv_ko_KR_x01.am/TTSDBJJ.dat", "qlv_en_US_M02.am/belib/lng",
                                 "qlv_en_US_M02.am/belib/data/voices/us_m2.vbk"})
            Write(file, {});
        // The inventory's file name comes from this property: us_m2 leads to
        // belib/data/voices/us_m2.vbk, one of the files made above.
        Write("qlv_en_US_M02.am/belib/cfg", datakit::WriteControlFile({.properties = {{"_DB_name", "us_m2"}}}));
    }
    ~VoiceSelection() override { std::filesystem::remove_all(m_folder); }

    void Write(const std::filesystem::path& name, const datakit::Bytes& bytes)
    {
        std::filesystem::create_directories((m_folder / name).parent_path());
        // Opening truncates, so a test may write the same name again with other content.
        std::ofstream out(m_folder / name, std::ios::binary);
        out.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    }

    // Cuts off the folder and the slash behind it. With a folder of 18 characters the name starts
    // at 19. An empty path is shorter than that, and the minimum then gives 0, because substr
    // throws for a start beyond the end.
    std::string NameOf(const std::string& path) const
    {
        return path.substr(std::min(path.size(), m_folder.string().size() + 1));
    }

    // The process id keeps test processes that run at the same time out of each other's folder.
    const std::filesystem::path m_folder =
        std::filesystem::temp_directory_path() / ("qlv-voices-" + std::to_string(getpid()));
    api::CEngine m_engine;
    // Both references point into m_engine and so must be declared after it. They show every later
    // selection without being fetched again.
    const _sTypeArbiter& m_arbiter = *m_engine.GetConfig().GetArbiter();
    const _sTypeModelFiles& m_files = *m_engine.GetConfig().GetModelFiles();
};

}

// Asks for each voice twice: CheckVoiceAvailable judges the very voice that is named, while
// SetVoice may settle for a related one.
TEST_F(VoiceSelection, FindsAVoiceOrARelatedOne)
{
    struct Case
    {
        const char* why;
        std::uint32_t mode;
        const char *language, *country, *voice;
        std::uint32_t number;
        std::uint32_t available, set;  // what CheckVoiceAvailable and SetVoice answer
        // Stays empty in the failing cases, where no voice may be in use.
        const char* am = "";           // the voice that is in use then
    };
    // The two answers differ in three rows. English for CA or AU has no voice of its own here, so
    // the check gives 10 or 11, yet SetVoice succeeds with qlv_en_US_f00.am. The reserved number 3
    // gives 12 when checked and 11 when set.
    constexpr Case kCases[] = {
        {"installed", 0, "English", "usa", "f", 0, 0, 0, "qlv_en_US_f00.am"},
        {"a locale that no voice has", 0, "en", "CA", "m", 2, 10, 0, "qlv_en_US_f00.am"},
        {"a related locale", 0, "en", "AU", "f", 0, 11, 0, "qlv_en_US_f00.am"},
        {"nothing related", 0, "ja", "JP", "f", 0, 11, 11},
        {"unknown language", 0, "xx", "US", "f", 0, 10, 10},
        {"reserved", 0, "en", "US", "m", 3, 12, 11},
        {"retired", 0, "de", "DE", "f", 1, 13, 13},
        {"beyond the last number", 0, "ko", "KR", "f", 4, 10, 10},
        {"any number of the third letter", 0, "ko", "KR", "p", 77, 11, 11},
        {"without language data", 0, "zh", "CN", "f", 0, 11, 11},
        {"dictionary voice", 1, "en", "US", "f", 1, 11, 11},
        {"the one dictionary voice", 1, "en", "US", "m", 1, 13, 13},
        {"unknown mode", 2, "en", "CA", "f", 0, 10, 10},
        {"Korean engine", 0, "ko", "KR", "x", 1, 0, 0, "qlv_ko_KR_x01.am"},
        {"Korean engine, other voice", 0, "ko", "KR", "y", 1, 11, 11},
        {"Korean engine, other language", 0, "de", "DE", "x", 1, 10, 10},
        {"units", 0, "en", "US", "M", 2, 0, 0, "qlv_en_US_M02.am"},
        {"no such units", 0, "ko", "KR", "F", 0, 13, 13},
        {"units, other language", 0, "de", "DE", "F", 1, 10, 10},
        {"unknown letter", 0, "en", "CA", "g", 0, 10, 10},
        {"two letters", 0, "en", "CA", "ff", 0, 10, 10},
    };
    for (const Case& c : kCases)
    {
        // A new engine for each case, as m_am of an earlier success would otherwise still be there
        // after a failure.
        api::CEngine engine;
        EXPECT_EQ(engine.CheckVoiceAvailable(c.mode, m_folder.c_str(), '/', c.language, c.country, c.voice, c.number),
                  c.available) << c.why;
        EXPECT_EQ(engine.SetVoice(c.mode, m_folder.c_str(), '/', c.language, c.country, c.voice, c.number), c.set) << c.why;
        EXPECT_EQ(NameOf(engine.GetConfig().GetModelFiles()->m_am), c.am) << c.why;
        // A new engine starts with ENGINE_none, so this holds only if success sets the back end
        // and failure leaves it alone.
        EXPECT_EQ(engine.GetConfig().GetArbiter()->m_engine == ENGINE_none, c.set != 0) << c.why;
    }
}

TEST_F(VoiceSelection, FailureKeepsTheVoiceInUse)
{
    ASSERT_EQ(m_engine.SetVoice(0, m_folder.c_str(), '/', "en", "US", "M", 2), 0u);
    const auto expectUnitVoice = [&] {
        EXPECT_EQ(NameOf(m_files.m_dt), "qlv_en_US_M02.am/belib/data/voices/us_m2.vbk");
        EXPECT_EQ(NameOf(m_files.m_lng), "qlv_en_US_M02.am/belib/lng");
        EXPECT_EQ(m_arbiter.m_language, LANGUAGE_en_US);
        EXPECT_EQ(m_arbiter.m_engine, ENGINE_unit_selection);
    };
    // Runs before the failures too, so that the second call compares with a state that was really
    // reached.
    expectUnitVoice();
    // No related voice gives 11. A null folder gives 10, and so does a null table, even though its
    // count says 1.
    EXPECT_EQ(m_engine.SetVoice(0, m_folder.c_str(), '/', "ja", "JP", "f", 0), 11u);
    EXPECT_EQ(m_engine.SetVoice(0, nullptr, '/', "en", "US", "f", 0), 10u);
    EXPECT_EQ(m_engine.SetVoiceWithFD(0, nullptr, 1, "en", "US", "f", 0), 10u);
    expectUnitVoice();
}

// With the limit on, number 1 of the German f voices is refused with 13, as in the table of cases.
// With it off the request gets as far as the files, and as there is no qlv_de_DE_f01 the answer is
// 11.
TEST_F(VoiceSelection, HostMayLiftTheLimitOfNumbers)
{
    // The switch is global, so it must be set back for the tests that follow. EXPECT instead of
    // ASSERT in between makes sure that the restoring line is reached.
    gCtrl_bLimit_ValidVoices = 0;
    EXPECT_EQ(m_engine.CheckVoiceAvailable(0, m_folder.c_str(), '/', "de", "DE", "f", 1), 11u);
    gCtrl_bLimit_ValidVoices = 1;
}

TEST_F(VoiceSelection, VoiceNamesOnlyFilesOfItsFolder)
{
    struct Case { const char* name; std::uint32_t result; };
    // Opening a FIFO for reading normally blocks until a writer comes, and none does here, so
    // treating it like a regular file could hang the test.
    ASSERT_EQ(mkfifo((m_folder / "pipe").c_str(), 0600), 0);
    // The valid name has to come first: the refusals behind it are expected to leave qlv_de_DE.lng
    // in use.
    for (const Case& c : {Case{"qlv_de_DE.lng", 0}, {"missing.lng", 11}, {"../qlv_de_DE.lng", 11}, {"..", 11},
                          {"a\\b", 11}, {"", 11}, {"pipe", 11}})
    {
        // The property takes precedence over the voice's locale: qlv_en_US.lng exists too, yet the
        // German file is taken.
        Write("qlv_en_US_f00.cfg", datakit::WriteControlFile({.properties = {{"language-data", c.name}}}));
        EXPECT_EQ(m_engine.SetVoice(0, m_folder.c_str(), '/', "en", "US", "f", 0), c.result) << c.name;
        EXPECT_EQ(NameOf(m_files.m_lng), "qlv_de_DE.lng") << c.name;
    }
    // Seen from belib/data/voices this name would lead back to the existing inventory, so the 11
    // comes from the form of the name and not from a missing file.
    Write("qlv_en_US_M02.am/belib/cfg", datakit::WriteControlFile({.properties = {{"_DB_name", "../voices/us_m2"}}}));
    EXPECT_EQ(m_engine.CheckVoiceAvailable(0, m_folder.c_str(), '/', "en", "US", "M", 2), 11u);
}

TEST_F(VoiceSelection, ByDescriptorNothingIsChecked)
{
    // Types 3 and 5 belong in slots 2 and 4. Types 12 and 0 lie outside 1 to kFileTypes and must
    // not make the call fail. The test opens none of these descriptors, so success shows that they
    // aren't tried.
    const _VoiceDataFdInfo files[] = {{"a", 3, 30, 100, 200}, {"b", 5, 50, 0, 1}, {"c", 12, 1, 1, 1}, {"d", 0, 1, 1, 1}};
    // Fills the paths first, so that the switch to descriptors has something to clear.
    ASSERT_EQ(m_engine.SetVoice(0, m_folder.c_str(), '/', "en", "US", "f", 0), 0u);
    ASSERT_EQ(m_engine.SetVoiceWithFD(0, files, 4, "fr", "CA", "m", 9), 0u);
    EXPECT_EQ(m_arbiter.m_language, LANGUAGE_fr_CA);
    EXPECT_EQ(m_arbiter.m_engine, ENGINE_statistical);
    EXPECT_EQ(m_files.m_by_descriptor, 1u);
    EXPECT_EQ(m_files.m_am + m_files.m_lng + m_files.m_directory, "");
    EXPECT_EQ(m_files.m_descriptors[2].offset, 100u);
    EXPECT_EQ(m_files.m_descriptors[4].fd, 50);
    EXPECT_EQ(m_files.m_descriptors[0].type, 0u);
    // The shorter table has no type 5, so slot 4 must be emptied; otherwise Open would serve the
    // former voice's file.
    ASSERT_EQ(m_engine.SetVoiceWithFD(0, files, 1, "fr", "CA", "m", 9), 0u);
    EXPECT_EQ(m_files.m_descriptors[4].type, 0u) << "of the voice before";

    EXPECT_EQ(m_engine.SetVoice(0, m_folder.c_str(), '/', "en", "US", "f", 0), 0u);
    EXPECT_EQ(m_files.m_by_descriptor, 0u);
}

// Set_Language composes paths from built-in folders. The test writes nothing there, so only the
// names are judged.
TEST_F(VoiceSelection, FixedNames)
{
    // Voice 101 becomes m01 and voice 0 becomes f00. The last argument picks the folder: 1 the SD
    // card, 0 the system's.
    m_engine.Set_Language(LANGUAGE_en_US, 101, 1);
    EXPECT_EQ(m_files.m_am, "/mnt/sdcard/QLV/qlv_en_US_m01.am");
    m_engine.Set_Language(LANGUAGE_zh_CN, 0, 0);
    EXPECT_EQ(m_files.m_pb, "/system/tts/lang_QLV/qlv_zh_CN.pb");
    EXPECT_EQ(m_files.m_cfg, "/system/tts/lang_QLV/qlv_zh_CN_f00.cfg");
    m_engine.Set_Language(LANGUAGE_fr_FR, 5, 0);
    EXPECT_EQ(m_files.m_dic, "/system/tts/lang_QLV/qlv_fr_FR.dic");
    // The Mandarin path set two calls earlier must not outlive the change to French.
    EXPECT_EQ(m_files.m_pb, "");
    m_engine.Set_Language(LANGUAGE_fr_CA, 0, 0);
    EXPECT_EQ(m_files.m_lng, "/system/tts/lang_QLV/qlv_ko_KR.lng");
    EXPECT_EQ(m_arbiter.m_engine, ENGINE_none);
}

TEST_F(VoiceSelection, LoadsSinglePropertiesOfAnyVoice)
{
    Write("qlv_en_US_f01.cfg", datakit::WriteControlFile({.properties = {{"a", "1"}, {"b", std::nullopt}}}));
    Write("qlv_en_US_dict_f02.cfg", datakit::WriteControlFile({.properties = {{"a", "2"}}}));
    Write("qlv_en_US_f03.cfg", datakit::WriteControlFile({}));
    Write("qlv_en_US_f04.cfg", datakit::Bytes(100));
    struct Case
    {
        const char *key, *country, *voice;
        std::uint32_t number, result;
        const char* value = nullptr;
    };
    // A missing value is no error: a key without value, an unknown key, a file without properties
    // and one too short for a header all give 0 and a null value. Letter d with number 2 reads the
    // file named dict_f02.
    constexpr Case kCases[] = {
        {"a", "US", "f", 1, 0, "1"},
        {"a", "US", "d", 2, 0, "2"},
        {"_DB_name", "US", "M", 2, 0, "us_m2"},
        {"b", "US", "f", 1, 0},
        {"c", "US", "f", 1, 0},
        {"a", "US", "f", 3, 0},
        {"a", "US", "f", 4, 0},
        {"a", "US", "f", 5, 1001029},
        {nullptr, "US", "f", 1, 1001025},
        {"a", "US", "g", 1, 1001026},
        {"a", "nowhere", "f", 1, 1001027},
    };
    for (const Case& c : kCases)
    {
        // Starts as a non-null pointer to show that LoadProperty sets it to null when there is no
        // value. If it didn't, the owner below would free an address on the stack.
        char dummy = 0, *value = &dummy;
        EXPECT_EQ(api::CEngine::LoadProperty(&value, c.key, m_folder.c_str(), '/', "en", c.country, c.voice, c.number),
                  c.result);
        const std::unique_ptr<char, decltype(&std::free)> owner(value, std::free);
        EXPECT_STREQ(value, c.value) << (c.key ? c.key : "null") << c.voice << c.number;
    }
    char* value = nullptr;
    EXPECT_EQ(api::CEngine::LoadProperty(nullptr, "a", "", '/', "en", "US", "f", 1), 1001024u);
    EXPECT_EQ(api::CEngine::LoadProperty(&value, "a", "", '/', "en", "US", "f", 1), 0u);
    // This variant takes the finished file name in place of the parts of a voice.
    EXPECT_EQ(api::CEngine::LoadProperty_1(&value, "a", m_folder.c_str(), "qlv_en_US_f01.cfg"), 0u);
    EXPECT_STREQ(value, "1");
    std::free(value);
}
