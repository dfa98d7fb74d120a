/*
 * Tests the front end from three sides: which steps Process runs and in what order, how Initialize
 * follows properties and copes with bad files, and how copies behave on other threads. The step
 * tests put in a language object that notes its calls in a global string, so they need no data
 * files. The others write a small data folder and run a real language on it. Switches, properties
 * and streams are global, so tests that change them put them back at the end.
 */
#include "analyzer/language.h"

#include "config/property.h"
#include "config/switches.h"
#include "config/test_config.h"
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

namespace qlv::analyzer {
namespace {

using namespace frontend;

// Notes which of its steps run, and answers as a test wishes.
std::string g_steps;
// Keeps its value from one test to the next, so a test that depends on it has to set it first.
std::uint32_t g_tagResult = 0;

// Steps overridden here answer 0 unless told otherwise, which keeps the generic ones from running.
// Steps that aren't overridden leave no note, so the expected strings list only some of what runs.
struct NotingLanguage : CLanguageDependent
{
    using CLanguageDependent::CLanguageDependent;

    static std::uint32_t Note(const char* step, std::uint32_t result = 0) { return g_steps += step, result; }
    std::uint32_t Tokenize() override { return Note("tokenize "); }
    std::uint32_t Normalize() override
    {
        // The words for the word list test: digits amid and at the end of letters, letters alone,
        // and digits alone.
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

struct NotingFrontEnd
{
    // Sets the object directly instead of calling Initialize, and stops after SentenceBreak, so
    // that a test can go straight to Process.
    NotingFrontEnd()
    {
        language.SetLanguageDependent(std::make_unique<NotingLanguage>(language.GetContext()));
        language.InputText("text", 4);
        language.SentenceBreak();
    }

    // The order matters: labels takes the address of config, and language that of labels, and they
    // end the other way round.
    config::TestConfig config;
    CLabel labels{&config};
    ILanguage language{&labels};
};

TEST(Language, RunsTheStepsThatAreWanted)
{
    // In mode, 1 asks for speech, 2 for a transcription and 3 for both. The tagger answers
    // tagResult, and Process is expected to return result. In the last case the tagger is noted
    // once and the generic one then does the work unnoted.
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
        NotingFrontEnd front;
        // Set only after the front end is built, which is early enough because Process reads the
        // options again at its start.
        front.config.GetArbiter()->m_mode = c.mode;
        EXPECT_EQ(front.language.Process(), c.result) << c.why;
        front.language.Reset();
        EXPECT_EQ(g_steps, c.steps) << c.why;
    }
    gCtrl_bGeneratePhonemeLabel = 0;

    g_steps.clear();
    // g_tagResult is still kStepNotHandled from the last case, so the run gets past the tagger. No
    // "label " is expected, since only the steps before and after GenerateLabel run, and no "reset
    // ", since Reset isn't called.
    NotingFrontEnd front;
    EXPECT_EQ(front.language.SetLabelFormat("(P_curr.identity)"), 0u);
    EXPECT_EQ(front.language.Process(), 0u);
    EXPECT_EQ(g_steps, "tokenize normalize tag pronounce ") << "the voice's layout replaces the language's labels";

    // A front end that was never given an object.
    EXPECT_EQ(ILanguage().Process(), kLanguageNotInitialized);
}

TEST(Language, WritesTheWordListOfAFailedSentenceToo)
{
    char* text = nullptr;
    std::size_t size = 0;
    gWordLabel_fp = open_memstream(&text, &size);
    gCtrl_bGenerateWordLabel = 1;
    // Fails after Normalize has added its words but before any sounds, so the list has something
    // to show although Process returns an error.
    g_tagResult = 14001;
    NotingFrontEnd().language.Process();
    // The buffer and its size are only dependable after a flush or a close, so this has to come
    // before text is read. The buffer then belongs to the test, which frees it.
    std::fclose(gWordLabel_fp);
    gWordLabel_fp = nullptr;
    gCtrl_bGenerateWordLabel = 0;

    // "a1b2" gives "aone btwo ", "ab" gives "ab " and "12" gives "one two ", all on one line.
    EXPECT_STREQ(text, "aone btwo ab one two \n");
    std::free(text);
}

// A folder with the data file "other.lng" and a damaged "bad.lng".
struct DataFolder
{
    DataFolder()
    {
        // mkdtemp writes the folder's real name over the X's, so it needs a string that can be
        // changed.
        std::string name = (std::filesystem::temp_directory_path() / "languageXXXXXX").string();
        path = std::string(mkdtemp(name.data())) + "/";
        // The parts fit together: the lexicon gives the word "line" the single phoneme 0x8001, and
        // the labels name that phoneme "a". The test of copies counts on this.
        const datakit::Bytes bytes = datakit::WriteLanguage({{1, datakit::WritePhonemes({{"a", 0x8001}})},
                                                             {2, datakit::WriteLabels({{0x8001, "a"}})},
                                                             {3, datakit::WritePoSTags({{1, "x"}})},
                                                             {0xAB000200, datakit::WriteG2PLexicon({{"line", {0x8001}}})}});
        // The stream is a temporary that closes at the end of the statement, so the file is
        // complete before a test opens it.
        std::ofstream(path + "other.lng", std::ios::binary).write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
        std::ofstream(path + "bad.lng") << "bad";
    }
    ~DataFolder() { std::filesystem::remove_all(path); }

    std::string path;
};

TEST(Language, SetsItselfUpByTheVoicesProperties)
{
    struct Case { const char* why; const char* file; const char* otherFile; const char* kind; const char* noBreaks; bool xml, predicts; std::uint32_t result; };
    // "missing.lng" with "other.lng" loads the second from the folder of the first. "TRUE" turns
    // phrase breaks off because case is ignored there, while "uc_t" isn't "UC_T" and "yes" isn't
    // "true", so neither has an effect.
    constexpr Case kCases[] = {
        {"nothing special", "other.lng", nullptr, nullptr, nullptr, false, true, 0},
        {"another file beside it", "missing.lng", "other.lng", nullptr, nullptr, false, true, 0},
        {"a folder alone", "", "other.lng", nullptr, nullptr, false, true, 0},
        {"labels as XML", "other.lng", nullptr, "UC_T", "TRUE", true, false, 0},
        {"not this kind", "other.lng", nullptr, "uc_t", "yes", false, true, 0},
        {"no file", "missing.lng", nullptr, nullptr, nullptr, false, true, kDataNotOpened},
        {"a damaged file", "bad.lng", nullptr, nullptr, nullptr, false, true, kDataNoEnd},
    };
    const DataFolder folder;
    const config::TestConfig config;
    for (const Case& c : kCases)
    {
        const char* const keys[] = {"_synthesis_type", "language-data", "language_dependent_do_not_predict_phrase_break"};
        const char* const values[] = {c.kind, c.otherFile, c.noBreaks};
        config::CProperty properties;
        ASSERT_EQ(properties.SetProperties(3, keys, values), 0u);
        _sTypeModelFiles files;
        files.m_lng = folder.path + c.file;

        ILanguage language;
        EXPECT_EQ(language.Initialize(LANGUAGE_cs_CZ, files, properties), c.result) << c.why;
        EXPECT_EQ(language.GetContext().language, c.result == 0 ? LANGUAGE_cs_CZ : LANGUAGE_none) << c.why;
        // Checked for the failing files too: options are set before the data are loaded, and
        // Finalize leaves them alone.
        EXPECT_EQ(language.GetContext().options.writes_xml, c.xml) << c.why;
        EXPECT_EQ(language.GetContext().options.predicts_phrase_breaks, c.predicts) << c.why;
        // A second Initialize that fails in the factory must not leave the first language in
        // place.
        EXPECT_EQ(language.Initialize(LANGUAGE_zh_CN, files, properties), kLanguageUnknown) << c.why;
        EXPECT_EQ(language.GetContext().language, LANGUAGE_none) << c.why;
    }
}

TEST(Language, CopiesOutliveTheirSource)
{
    const DataFolder folder;
    config::TestConfig config;
    const char* const key = "label-format";
    const char* const format = "(P_curr.identity)";
    config::CProperty properties;
    ASSERT_EQ(properties.SetProperties(1, &key, &format), 0u);
    _sTypeModelFiles files;
    files.m_lng = folder.path + "other.lng";
    ILanguage source;
    ASSERT_EQ(source.Initialize(LANGUAGE_cs_CZ, files, properties), 0u);

    // One thread's front end with its own label store. Only the language data are shared with the
    // source.
    struct Worker
    {
        explicit Worker(const ILanguage& source, config::CConfig* config) : labels(config), language(source, &labels) {}
        void Run()
        {
            constexpr std::string_view kText = "line\nline line\n";
            for (int round = 0; round < 50; ++round)
            {
                language.InputText(kText.data(), kText.size());
                // Ends when SentenceBreak has no more sentences. A failure ends it as well, and
                // then shows as a count that is too low.
                while (language.SentenceBreak() == 0 && language.Process() == 0)
                {
                    labels.InitIterator();
                    // The label format writes just the current phoneme, so a spoken "line" appears
                    // as the label "a". Other labels aren't counted.
                    while (const char* label = labels.GetNext())
                        spoken += std::string_view(label) == "a";
                    labels.Finalize();
                    language.Reset();
                }
            }
        }

        // Has to be declared before language, which is built with its address.
        CLabel labels;
        ILanguage language;
        int spoken = 0;
    };
    // A deque never moves its elements when it grows at the end. A Worker can't be moved: its
    // language points to its labels.
    std::deque<Worker> workers;
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        workers.emplace_back(source, &config);
    for (Worker& worker : workers)
        threads.emplace_back(&Worker::Run, &worker);
    // Takes the source's language away while the threads may still be running. The copies hold the
    // data through their own shared pointers.
    source.Finalize();
    for (std::thread& thread : threads)
        thread.join();
    for (const Worker& worker : workers)
        EXPECT_EQ(worker.spoken, 150);
    EXPECT_EQ(source.Process(), kLanguageNotInitialized);
}

// Earns its keep in the builds with sanitizers.
TEST(Language, CopiesIgnoreWhatTheHostChanges)
{
    const DataFolder folder;
    config::TestConfig config;
    const char* const keys[] = {"_DB_domain", "_synthesis_type"};
    const char* const values[] = {"domain=\"news\"", "UC_T"};
    // Set globally, because Initialize with a path reads the global properties.
    ASSERT_EQ(PROPERTY_Set(2, keys, values), 0u);
    ILanguage source;
    ASSERT_EQ(source.Initialize(LANGUAGE_cs_CZ, (folder.path + "other.lng").c_str()), 0u);

    CLabel labels(&config);
    // Made before the host starts to change things, so it holds the options as they are now.
    ILanguage copy(source, &labels);
    std::thread worker([&] {
        for (int round = 0; round < 200; ++round)
        {
            copy.InputText("line", 4);
            EXPECT_EQ(copy.SentenceBreak(), 0u);
            EXPECT_EQ(copy.Process(), 0u);
            labels.InitIterator();
            const char* const document = labels.GetNext();
            // The start shows both options at once: the output is still XML, and the domain is
            // still the one from the time of copying.
            EXPECT_TRUE(document && std::string_view(document).starts_with("<s domain=\"news\">"));
            labels.Finalize();
            copy.Reset();
        }
    });
    // Even rounds clear the properties, turn speech off and set a stream for XML; odd ones undo
    // that. Were the copy to read these settings again, its checks could fail or a sanitizer could
    // report a race.
    for (int round = 0; round < 200; ++round)
    {
        PROPERTY_Set(round % 2 ? 2 : 0, keys, values);
        round % 2 ? ARBITER_Enable_TTS() : ARBITER_Disable_TTS();
        gXML_fp = round % 2 ? nullptr : stdout;
    }
    worker.join();
    gXML_fp = nullptr;
    // The last round, 199, is odd and leaves the properties set, so they are cleared here for
    // later tests.
    PROPERTY_Set(0, nullptr, nullptr);
}

}
}
