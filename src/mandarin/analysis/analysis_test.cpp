// The module as an engine drives it, with files of the voice.
#include "mandarin/analysis/analysis.h"

#include "config/config.h"
#include "datakit/automaton.h"
#include "datakit/language.h"
#include "datakit/letter_to_sound.h"
#include "datakit/mandarin/crf.h"
#include "datakit/test_folder.h"
#include "frontend/labels/label.h"

#include <gtest/gtest.h>

#include <cstring>

using namespace qlv;
using frontend::DataTag;

namespace {

// The phoneme table gives these ids their names, and the lexicon and letter readings of the
// English test refer to them, so both must use the same values.
constexpr std::uint16_t kB = 0x4001, kA = 0x8001;

class MandarinModule : public testing::Test
{
protected:
    // Only fills the function table. Starting the module is left to each test, which can first
    // change the language, the model files or the properties.
    MandarinModule()
    {
        config::SetArbiterConfig(&m_config);
        frontend::SetLabelStore(&m_labels);
        m_config.GetArbiter()->m_language = LANGUAGE_zh_CN;
        m_config.GetModelFiles()->m_lng = WriteFile("lng", datakit::WriteLanguage(m_chunks));
        CHINESE_SetAPIs(&m_module);
    }
    ~MandarinModule() override
    {
        // Runs even if the test has already finalized the module or its last start failed. It
        // comes before the global pointers are cleared, and these must be cleared because the
        // members they point to are destroyed next.
        m_module.m_finalize();
        frontend::SetLabelStore(nullptr);
        config::SetArbiterConfig(nullptr);
    }

    std::string WriteFile(const char* name, const datakit::Bytes& bytes)
    {
        const std::string path = m_folder.Path() / name;
        // The stream is a temporary, so it is closed at the end of this statement and the file is
        // complete before its path is handed out.
        std::ofstream(path, std::ios::binary).write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
        return path;
    }

    // The phones of all labels or, if the voice asks for them, how their phrases end; or the transcription.
    std::string Read(const char* text)
    {
        LinguisticAnalysis_InputText(text, static_cast<std::int32_t>(std::strlen(text)));
        std::string result;
        while (LinguisticAnalysis_SentenceBreak() == 0)
        {
            const std::uint32_t code = m_module.m_process();
            // The reset comes before the labels are read, so what the sentence wrote into the
            // store has to outlive it.
            m_module.m_reset();
            // A failing sentence leaves its code in the result, so a comparison with the expected
            // text fails visibly instead of passing over it.
            if (code != 0)
                result += std::to_string(code) + " ";
            m_labels.InitIterator();
            while (const char* label = m_labels.GetNext())
            {
                const std::string_view all = label, ending = "/E:";
                // With "/E:" only what follows it is kept, without a blank; otherwise everything
                // before the first '/', which is the five phones.
                result += all.find(ending) != all.npos ? all.substr(all.find(ending) + ending.size()) : std::string(all.substr(0, all.find('/'))) + " ";
            }
            if (const char* transcription = m_labels.GetPhoneticString())
                result += transcription;
            m_labels.Finalize();
        }
        return result;
    }

    datakit::Chunks m_chunks = {
        {static_cast<std::uint32_t>(DataTag::Phonemes), datakit::WritePhonemes({{"aa1", kA}, {"b", kB}})},
        {static_cast<std::uint32_t>(DataTag::Labels), datakit::WriteLabels({{kA, "aa"}})},
        {static_cast<std::uint32_t>(DataTag::PoSTags), datakit::WritePoSTags({{1, "0"}})},
    };
    datakit::TestFolder m_folder{{}};
    config::CProperty m_properties;
    // Declaration order matters here: the configuration takes the address of the properties, and
    // the label store that of the configuration.
    config::CConfig m_config{&m_properties};
    frontend::CLabel m_labels{&m_config};
    FrontEndTable m_module = {};
};

}

TEST_F(MandarinModule, StartsOnceForItsLanguages)
{
    // The fixture has filled the table but not started the module, so processing must fail.
    EXPECT_NE(m_module.m_process(), 0u);
    EXPECT_EQ(m_module.m_initialize(), 0u);
    EXPECT_EQ(m_module.m_initialize(), mandarin::kAlreadyInitialized);
    m_module.m_finalize();
    m_config.GetArbiter()->m_language = LANGUAGE_en_US;
    EXPECT_EQ(m_module.m_initialize(), mandarin::kWrongLanguage);

    // This language passes the check that has just refused English, so the error is now the
    // missing file name.
    m_config.GetArbiter()->m_language = LANGUAGE_zh_TW;
    m_config.GetModelFiles()->m_lng.clear();
    EXPECT_EQ(m_module.m_initialize(), frontend::kDataNotOpened);
}

TEST_F(MandarinModule, WritesLabelsAndTranscriptions)
{
    ASSERT_EQ(m_module.m_initialize(), 0u);
    // Each sentence gives four labels: pause, "q", "vv", pause. The window of five phones starts
    // again with "x" at the second sentence, and the doubled full stop adds no labels of its own.
    EXPECT_EQ(Read("去。。你"), "x^x-sp+q=vv x^sp-q+vv=sp sp^q-vv+sp=x q^vv-sp+x=x x^x-sp+n=ii x^sp-n+ii=sp sp^n-ii+sp=x n^ii-sp+x=x ");
    EXPECT_EQ(Read("（"), "");
    m_config.EnableOnly(config::Output::PhoneticText);
    EXPECT_EQ(Read("你好！ 真的？"), "nǐhǎo！zhēnde？");
    // The break turns into a comma, the ampersand leaves no trace, and a sentence without a
    // closing mark ends in a line break.
    EXPECT_EQ(Read("<speak>你好<break time=\"500ms\"/>世界 &amp; 我</speak>"), "nǐhǎo, shìjiè wǒ\r\n");
}

TEST_F(MandarinModule, TellsHowPhrasesEnd)
{
    const char* const key = "label-endings";
    const char* const value = "true";
    ASSERT_EQ(m_properties.SetProperties(1, &key, &value), 0u);
    ASSERT_EQ(m_module.m_initialize(), 0u);
    struct Case { const char* text; const char* endings; };  // of each label, pauses included
    // One syllable has two phones and a pause on each side, hence four letters. In the last case
    // neighbouring phrases share the pause between them, which counts for the former: 4 + 3 + 3.
    for (const Case& c : {Case{"去。", "SSSS"}, {"去？", "QQQQ"}, {"去！", "EEEE"}, {"去，去；去。", "CCCCDDDSSS"}})
        EXPECT_EQ(Read(c.text), c.endings) << c.text;
}

TEST_F(MandarinModule, PausesByItsModel)
{
    // The only weight speaks for "3" at elements with the feature "cn". The text has no
    // punctuation, so the comma expected after the first word comes from this model.
    m_config.GetModelFiles()->m_pb = WriteFile("pb", datakit::WriteCrf({"1", "3"}, {{"cn", {{"3", 1}}}, {"x", {}}}));
    m_config.EnableOnly(config::Output::PhoneticText);
    ASSERT_EQ(m_module.m_initialize(), 0u);
    EXPECT_EQ(Read("学生去"), "xuésheng, qù\r\n");
}

TEST_F(MandarinModule, ReadsEnglishWords)
{
    m_config.EnableOnly(config::Output::PhoneticText);
    ASSERT_EQ(m_module.m_initialize(), 0u);
    EXPECT_EQ(Read("用X"), "yòng ēksi\r\n");  // without English sounds, in Chinese ones
    // The module has to be stopped before it can start again with the other language file.
    m_module.m_finalize();

    // "a" is spoken "aa1", all other letters are silent.
    const datakit::LetterTrees trees{.letters = {"a", "b"}, .phonemes = {"-", "aa1", "~"}, .roots = {0, 1}, .nodes = {{.phoneme = 2}, {.phoneme = 1}}};
    m_chunks[static_cast<std::uint32_t>(DataTag::LetterToSound)] = datakit::WriteLetterTrees(trees, false);
    m_chunks[static_cast<std::uint32_t>(DataTag::G2PLexicon)] = datakit::WriteG2PLexicon({{.word = "bb", .phonemes = {kB, kA}}}, false);
    m_chunks[static_cast<std::uint32_t>(DataTag::G2PReadings)] = datakit::WriteG2PReadings({{"T", {kB}}, {"V", {kA}}});
    m_config.GetModelFiles()->m_lng = WriteFile("english", datakit::WriteLanguage(m_chunks));
    ASSERT_EQ(m_module.m_initialize(), 0u);
    // Each word needs another table: "BB" is in the lexicon, "TV" is put together from the
    // readings of its letters, and "ab" goes through the trees, where "b" is silent. The stress
    // digit of "aa1" is gone in all of them.
    EXPECT_EQ(Read("用BB"), "yòng  EB  EAA \r\n");
    EXPECT_EQ(Read("用TV"), "yòng  EB  EAA \r\n");
    EXPECT_EQ(Read("用ab"), "yòng  EAA \r\n");
}
