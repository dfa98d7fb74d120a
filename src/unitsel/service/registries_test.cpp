// The lists that all requests share: data root, languages, modules, configuration.
#include "unitsel/service/engine_config.h"
#include "unitsel/service/file_mapper.h"
#include "unitsel/service/languages.h"
#include "unitsel/service/module_registry.h"
#include "unitsel/service/test_root.h"

#include "datakit/byte_writer.h"
#include "datakit/hostile.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <fcntl.h>
#include <unistd.h>

using namespace qlv;
using namespace qlv::unitsel;

namespace {

std::string Text(std::span<const std::byte> bytes)
{
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

// Two entries, the second one scrambled.
datakit::Bytes MakeLanguageFile()
{
    datakit::CByteWriter out;
    const auto entry = [&out](std::uint32_t offset, std::uint32_t size, std::uint32_t flags) {
        for (const std::uint32_t word : {offset, 0u, size, 0u, flags, 0u})
            out.U32(word);
    };
    out.U32(4);
    out.U32(0);
    out.Text("KEY!");
    entry(60, 3, 0);
    entry(63, 6, 1);
    out.Text("one");
    for (std::size_t i = 0; i < 6; ++i)
        out.U8(static_cast<std::uint8_t>("second"[i] ^ "KEY!"[i % 4]));
    return out.Take();
}

std::string LanguageEntry(std::uint8_t index)
{
    unsigned long size = 0;
    std::uint8_t* const data = getLangFileData("xx", index, &size);
    const std::string text = data ? std::string(reinterpret_cast<char*>(data), size + 1) : "none";
    releaseFileData(data);
    return text;
}

}

TEST(DataRoot, IsAFolder)
{
    struct Case { const char* path; const char* root; };
    constexpr Case kCases[] = {
        {"/data/tts", "/data/tts/"}, {"/data/tts//", "/data/tts/"}, {"  /x/ ", "/x/"}, {"<C:\\voices\\>", "C:\\voices/"},
        {" \"", "C:\\voices/"},      {"a/", ""},                    {"ab", "ab/"},     {"/", ""},
    };
    for (const Case& c : kCases)
    {
        setRootPath(c.path, false);
        EXPECT_STREQ(getRootPath(), c.root) << c.path;
    }
    setRootPath("data", true);
    EXPECT_STREQ(getRootPath(), "data/");
    setRootPath(std::string(5000, 'x').c_str(), false);
    EXPECT_STREQ(getRootPath(), "data/") << "what doesn't fit changes nothing";
}

TEST(DataRoot, ListsFilesByExtension)
{
    const TestRoot root({{"a.vbk", ""}, {"b.VBK.vbk", ""}, {"a.VBK", ""}, {"vbk", ""}, {"a.vbk.bak", ""}});
    std::vector<std::string> names = {"first"};
    ListFilesX(root.Path(), "vbk", names);
    ListFilesX(root.Path("nowhere"), "vbk", names);
    EXPECT_THAT(names, testing::UnorderedElementsAre("first", "a.vbk", "b.VBK.vbk"));
}

TEST(Languages, HaveIds)
{
    struct Case { const char* code; int id; };
    constexpr Case kCases[] = {
        {"EN-GB", 6}, {"en-us", 7}, {"US", 7},      {"fr-ca", 4}, {"de-CH", 5}, {"pt-BR", 161}, {"zh-yue", 62}, {"ra", 92},
        {"ba", 47},   {"ur", 12},   {"en-old", 2}, {"EN-AU", 6}, {"xx-yy", 13}, {"eng", 13},    {"", 13},       {nullptr, 13},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(languageIDFromString(c.code), c.id) << c.code;

    struct Back { int id; const char* code; int properties; };
    constexpr Back kBack[] = {{2, "en-old", 0}, {4, "fr", 3}, {6, "en-uk", 1}, {12, "ur", 3}, {32, "ab", 0}, {41, "as", 2},
                              {48, "ba", 0},    {73, "en", 0}, {92, "hi", 3}, {216, "zu", 0}};
    for (const Back& c : kBack)
    {
        EXPECT_STREQ(languageIDToString(c.id), c.code) << c.id;
        EXPECT_EQ(languageProperties(c.id), c.properties) << c.id;
    }
    for (const int id : {0, 13, 20, 217, 255})
        EXPECT_EQ(languageIDToString(id), nullptr) << id;
    EXPECT_EQ(languageProperties(kNoLanguage), kLettersToPhones);

    EXPECT_EQ(alphabetIDFromString("X-IPA"), 4);
    EXPECT_EQ(alphabetIDFromString("custom"), kNoAlphabet);
    EXPECT_STREQ(alphabetIDToString(1), "x-kyro-sampa");
    EXPECT_EQ(alphabetIDToString(kNoAlphabet), nullptr);
}

TEST(Languages, ReadTheirFiles)
{
    const datakit::Bytes file = MakeLanguageFile();
    {
        const TestRoot root(Files{{"data/langs/xx.lang", Text(file)}});
        EXPECT_EQ(LanguageEntry(0), std::string("one\0", 4));
        EXPECT_EQ(LanguageEntry(1), std::string("second\0", 7));
        EXPECT_EQ(LanguageEntry(2), "none");
        EXPECT_EQ(getLangFileData("", 0, nullptr), nullptr);
        EXPECT_EQ(getLangFileData("missing", 0, nullptr), nullptr);
    }
    int number = 0;  // files stay mapped, so each gets a name of its own
    datakit::AttackLoader(file, [&number](std::span<const std::byte> damaged) {
        const std::string name = "damaged" + std::to_string(number++);
        const TestRoot root(Files{{"data/langs/" + name + ".lang", Text(damaged)}});
        for (const std::uint8_t index : {0, 1, 255})
            releaseFileData(getLangFileData(name.c_str(), index, nullptr));
    });
}

TEST(FileMapper, MapsFilesOrTheRegionOfTheHost)
{
    TestRoot root({{"a", std::string(5000, '-') + "region" + std::string(94, '+') + "rest"}, {"empty", ""}});
    EXPECT_EQ(utils::FileMapper(root.Path("a").c_str()).Bytes().size(), 5104u);
    for (const std::string& path : {root.Path("empty"), root.Path("missing"), root.Path()})
        EXPECT_TRUE(utils::FileMapper(path.c_str()).Bytes().empty()) << path;

    const int descriptor = open(root.Path("a").c_str(), O_RDONLY);
    root.GiveRegion(descriptor, 5000, 100);
    {
        const utils::FileMapper mapper("ignored");
        EXPECT_EQ(Text(mapper.Bytes()), "region" + std::string(94, '+'));
        EXPECT_EQ(getLangFileMap("xx"), nullptr) << "there are no other files";
    }
    root.GiveRegion(descriptor, 5000, 1 << 20);
    EXPECT_EQ(utils::FileMapper("").Bytes().size(), 104u) << "a region ends with its file";
    root.GiveRegion(descriptor, 1 << 20, 100);
    EXPECT_TRUE(utils::FileMapper("").Bytes().empty());
    EXPECT_EQ(close(descriptor), 0) << "it stayed the host's";
}

TEST(Modules, AreListedInAFile)
{
    const TestRoot root({{"some.txt", "prosody unitsel PSOLA\nChunkingX ssmlparser psola nonsense"}, {"empty.txt", " \n"}});
    TModules some;
    some.initialize(root.Path("some.txt").c_str());
    for (const char* name : {"Prosody", "UnitSel", "PSOLA", "SSMLParser"})
        ASSERT_TRUE(some.getModule(name)) << name;
    EXPECT_STREQ(some.getModule("SSMLParser")->name(), "SSMLParser");
    EXPECT_FALSE(some.getModule("Chunking"));
    EXPECT_FALSE(some.getModule("prosody"));

    for (const char* file : {"empty.txt", "missing.txt"})
    {
        TModules all;
        all.initialize(root.Path(file).c_str());
        EXPECT_TRUE(all.getModule("Chunking")) << file;
    }
}

TEST(EngineConfig, SetsRootAndParameters)
{
    const TestRoot root({{"a/TessarineTtS.cfg", "<c><rootpath relative='yes'>/one/</rootpath><rootpath>/two/</rootpath>"
                                                "<parameter name='v'>1</parameter><x><parameter name='v'> 2</parameter></x>"
                                                "<parameter>3</parameter><parameter name='empty'/></c>"},
                         {"b/TessarineTtS.cfg", "<parameter name='v'>4</parameter><broken"}});
    loadConfigFile(root.Path("a/").c_str());
    EXPECT_STREQ(getRootPath(), "/one/");
    loadConfigFile(root.Path("b/").c_str());
    EXPECT_THAT(globalconfigs, testing::ElementsAre(testing::Pair("empty", ""), testing::Pair("v", " 2")))
        << "a file that is no XML changes nothing";
    globalconfigs.clear();

    // Relative to a folder that only the host names.
    for (const char* relative : {"TRUE", "1abc"})
    {
        const TestRoot other(Files{{"TessarineTtS.cfg", std::string("<rootpath relative='") + relative + "'>data</rootpath>"}});
        other.Path().copy(getBinPath(), 100);
        loadConfigFile(nullptr);
        EXPECT_EQ(getRootPath(), other.Path("data/")) << relative;
        std::fill_n(getBinPath(), 100, '\0');
    }
}
