#include "analyzer/test_language.h"
#include "config/property.h"
#include "config/switches.h"
#include "datakit/language.h"
#include "frontend/language_data.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <deque>
#include <filesystem>
#include <fstream>
#include <string>
#include <thread>
#include <vector>

namespace qlv::frontend {
namespace {

// Notes which of its steps run, and answers as a test wishes.
std::string g_steps;
std::uint32_t g_tagResult = 0;

struct NotingLanguage : CLanguageDependent
{
    using CLanguageDependent::CLanguageDependent;

    static std::uint32_t Note(const char* step, std::uint32_t result = 0) { return g_steps += step, result; }
    std::uint32_t Tokenize() override { return Note("tokenize "); }
    std::uint32_t Normalize() override
    {
        for (const char* text : {"a1b2", "ab", "12"})
            m_utterance.m_words.Append().m_text = text;
        return Note("normalize ");
    }
    std::uint32_t PoSTag() override { return Note("tag ", g_tagResult); }
    std::uint32_t G2P() override { return Note("pronounce "); }
    std::uint32_t GenerateLabel() override { return Note("label "); }
    std::uint32_t GeneratePhonemeLabel() override { return Note("line "); }
    std::uint32_t Phoneticize() override { return Note("transcribe "); }
    void Reset() override { Note("reset "); }
};

TEST(Language, RunsTheStepsThatAreWanted)
{
    struct Case { const char* why; std::uint32_t mode; int phonemeLine; std::uint32_t tagResult, result; const char* steps; };
    constexpr Case kCases[] = {
        {"speech", 1, 0, 0, 0, "tokenize normalize tag pronounce label reset "},
        {"transcription only", 2, 0, 0, 0, "tokenize normalize tag pronounce transcribe reset "},
        {"both", 3, 0, 0, 0, "tokenize normalize tag pronounce label transcribe reset "},
        {"a line of phonemes in place of labels", 1, 1, 0, 0, "tokenize normalize tag pronounce line reset "},
        {"a failure ends the sentence", 3, 0, 14001, 14001, "tokenize normalize tag reset "},
        {"nothing left is no failure", 3, 0, kUtteranceDone, 0, "tokenize normalize tag reset "},
        {"not handled: the generic step", 1, 0, kStepNotHandled, 0, "tokenize normalize tag pronounce label reset "},
    };
    for (const Case& c : kCases)
    {
        g_steps.clear();
        g_tagResult = c.tagResult;
        gCtrl_bGeneratePhonemeLabel = c.phonemeLine;
        TestFrontEnd<NotingLanguage> front("text");
        front.config.GetArbiter()->m_mode = c.mode;
        EXPECT_EQ(front.language.Process(), c.result) << c.why;
        front.language.Reset();
        EXPECT_EQ(g_steps, c.steps) << c.why;
    }
    gCtrl_bGeneratePhonemeLabel = 0;

    g_steps.clear();
    TestFrontEnd<NotingLanguage> front("text");
    EXPECT_EQ(front.language.SetLabelFormat("(P_curr.identity)"), 0u);
    EXPECT_EQ(front.language.Process(), 0u);
    EXPECT_EQ(g_steps, "tokenize normalize tag pronounce ") << "the voice's layout replaces the language's labels";

    EXPECT_EQ(ILanguage().Process(), kLanguageNotInitialized);
}

TEST(Language, WritesTheWordListOfAFailedSentenceToo)
{
    char* text = nullptr;
    std::size_t size = 0;
    gWordLabel_fp = open_memstream(&text, &size);
    gCtrl_bGenerateWordLabel = 1;
    g_tagResult = 14001;
    TestFrontEnd<NotingLanguage>("text").language.Process();
    std::fclose(gWordLabel_fp);
    gWordLabel_fp = nullptr;
    gCtrl_bGenerateWordLabel = 0;

    EXPECT_STREQ(text, "aone btwo ab one two \n");
    std::free(text);
}

TEST(Language, AsksForTheClassesOfPhonemes)
{
    TestFrontEnd front;
    const CLanguageDependent unset(front.language);
    CLanguageDependent language(front.language);
    language._SetPhonemeInfo();
    EXPECT_FALSE(unset.bVowel(0x8000));
    EXPECT_FALSE(unset.bR(0));

    EXPECT_TRUE(language.bVowel(0x9000) && language.bLongVowel(0x9000));
    EXPECT_FALSE(language.bLongVowel(0x8000));
    EXPECT_TRUE(language.bCoda(0x4100) && language.bConsonant(0x4100));
    EXPECT_FALSE(language.bConsonantNotCoda(0x4100));
    EXPECT_TRUE(language.bR(0x410C) && language.bNG(0x4114));
    EXPECT_FALSE(language.bNF(0) || language.bSchwa(0xFFFF));
    EXPECT_EQ(language.GetVowel_Stress(0x8300), 1);
    EXPECT_EQ(language.GetVowel_Stress(0x8200), 2);
    EXPECT_EQ(language.GetVowel_Stress(0x8000), 0);
}

TEST(Language, FactoryKnowsTheLocales)
{
    struct Case { _eTypeLanguage id; std::uint32_t result, lexerMode; };
    constexpr Case kCases[] = {
        {LANGUAGE_en_US, 0, 1},
        {LANGUAGE_ko_KR, 0, 0x40000001},
        {LANGUAGE_el_GR, 0, 0x80000001},
        {LANGUAGE_ro_RO, 0, 0},
        {LANGUAGE_zh_CN_classes, 0, 1},
        {LANGUAGE_zh_CN, kLanguageUnknown, 0},
        {LANGUAGE_none, kLanguageUnknown, 0},
    };
    ILanguage owner;
    for (const Case& c : kCases)
    {
        std::unique_ptr<ILanguageDependent> object;
        EXPECT_EQ(ILanguageDependent::Create(object, owner, c.id), c.result) << c.id;
        EXPECT_EQ(object != nullptr, c.result == 0) << c.id;
        EXPECT_EQ(object ? object->GetLexerMode() : 0, c.lexerMode) << c.id;
    }
}

// A folder with the data file "other.lng" and a damaged "bad.lng".
struct DataFolder
{
    DataFolder()
    {
        std::string name = (std::filesystem::temp_directory_path() / "languageXXXXXX").string();
        path = std::string(mkdtemp(name.data())) + "/";
        const datakit::Bytes bytes = datakit::WriteLanguage({{1, datakit::WritePhonemes({{"a", 0x8001}})},
                                                             {2, datakit::WriteLabels({{0x8001, "a"}})},
                                                             {3, datakit::WritePoSTags({{1, "x"}})},
                                                             {0xAB000200, datakit::WriteG2PLexicon({{"line", {0x8001}}})}});
        std::ofstream(path + "other.lng", std::ios::binary).write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
        std::ofstream(path + "bad.lng") << "bad";
    }
    ~DataFolder() { std::filesystem::remove_all(path); }

    std::string path;
};

TEST(Language, SetsItselfUpByTheVoicesProperties)
{
    struct Case { const char* why; const char* file; const char* otherFile; const char* kind; const char* stress; bool xml, hasStress; std::uint32_t result; };
    constexpr Case kCases[] = {
        {"nothing special", "other.lng", nullptr, nullptr, nullptr, false, false, 0},
        {"another file beside it", "missing.lng", "other.lng", nullptr, nullptr, false, false, 0},
        {"a folder alone", "", "other.lng", nullptr, nullptr, false, false, 0},
        {"labels as XML", "other.lng", nullptr, "UC_T", "TRUE", true, true, 0},
        {"not this kind", "other.lng", nullptr, "uc_t", "yes", false, false, 0},
        {"no file", "missing.lng", nullptr, nullptr, nullptr, false, false, kDataNotOpened},
        {"a damaged file", "bad.lng", nullptr, nullptr, nullptr, false, false, kDataNoEnd},
    };
    const DataFolder folder;
    for (const Case& c : kCases)
    {
        const char* const keys[] = {"_synthesis_type", "language-data", "language_dependent_additional_stress"};
        const char* const values[] = {c.kind, c.otherFile, c.stress};
        config::CProperty properties;
        ASSERT_EQ(properties.SetProperties(3, keys, values), 0u);
        _sTypeModelFiles files;
        files.m_lng = folder.path + c.file;

        ILanguage language;
        EXPECT_EQ(language.Initialize(LANGUAGE_cs_CZ, files, properties), c.result) << c.why;
        EXPECT_EQ(language.GetCurrentLanguage(), c.result == 0 ? LANGUAGE_cs_CZ : LANGUAGE_none) << c.why;
        EXPECT_EQ(language.WritesXml(), c.xml) << c.why;
        EXPECT_EQ(language.HasAdditionalStress(), c.hasStress) << c.why;
        EXPECT_EQ(language.Initialize(LANGUAGE_zh_CN, files, properties), kLanguageUnknown) << c.why;
        EXPECT_EQ(language.GetCurrentLanguage(), LANGUAGE_none) << c.why;
    }
}

TEST(Language, CopiesOutliveTheirSource)
{
    const DataFolder folder;
    config::CConfig config(nullptr);
    config::CConfig* const former = config::SetArbiterConfig(&config);
    const char* const key = "label-format";
    const char* const format = "(P_curr.identity)";
    config::CProperty properties;
    ASSERT_EQ(properties.SetProperties(1, &key, &format), 0u);
    _sTypeModelFiles files;
    files.m_lng = folder.path + "other.lng";
    ILanguage source;
    ASSERT_EQ(source.Initialize(LANGUAGE_cs_CZ, files, properties), 0u);

    struct Worker
    {
        explicit Worker(const ILanguage& source, config::CConfig* config) : labels(config), language(source, &labels) {}
        void Run()
        {
            constexpr std::string_view kText = "line\nline line\n";
            for (int round = 0; round < 50; ++round)
            {
                language.InputText(kText.data(), kText.size());
                while (language.SentenceBreak() == 0 && language.Process() == 0)
                {
                    labels.InitIterator();
                    while (const char* label = labels.GetNext())
                        spoken += std::string_view(label) == "a";
                    labels.Finalize();
                    language.Reset();
                }
            }
        }

        CLabel labels;
        ILanguage language;
        int spoken = 0;
    };
    std::deque<Worker> workers;
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        workers.emplace_back(source, &config);
    for (Worker& worker : workers)
        threads.emplace_back(&Worker::Run, &worker);
    source.Finalize();
    for (std::thread& thread : threads)
        thread.join();
    for (const Worker& worker : workers)
        EXPECT_EQ(worker.spoken, 150);
    EXPECT_EQ(source.Process(), kLanguageNotInitialized);
    config::SetArbiterConfig(former);
}

}
}
