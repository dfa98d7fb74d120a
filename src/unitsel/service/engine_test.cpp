// The engine as its callers see it: voices, and ports that speak.
#include "unitsel/service/engine.h"

#include "analyzer/test_speaker.h"
#include "inventory/inventory.h"
#include "unitsel/modules/diphone_db.h"
#include "unitsel/service/engine_config.h"
#include "unitsel/service/request_port.h"
#include "unitsel/service/test_modules.h"
#include "unitsel/service/test_root.h"
#include "unitsel/service/test_voice.h"
#include "unitsel/service/xml/test_xml.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <fstream>
#include <iterator>
#include <random>

using namespace qlv;
using namespace qlv::unitsel;
using testing::ElementsAre;

namespace {

std::string Read(const std::string& path)
{
    std::ifstream file(path);
    return {std::istreambuf_iterator(file), {}};
}

// A port whose one module notes the sentences, or does what the test says.
struct Engine : testing::Test
{
    void Hear(TestModules::Handle handle) { modules = {}, m_modules.Add("PSOLA", std::move(handle)); }

    TestRoot m_root;
    TestModules m_modules;
    std::vector<std::string> m_sentences;
    TestModules::Handle m_note = [this](INode& node, IPort&) { m_sentences.push_back(Print(node)); };
};

std::unique_ptr<IPort, void (*)(IPort*)> Open(const char* initText = "audio=custom\nsamplerate=16000")
{
    return {openPort(initText), closePort};
}

}

TEST_F(Engine, FindsVoices)
{
    const TestRoot root({{"data/voices/Anna.vbk", TestVoice({.name = "Anna"})},
                         {"modules.txt", "PSOLA"}});
    initialize("host");
    initialize("other");
    EXPECT_TRUE(initialized);
    EXPECT_STREQ(appname, "host");
    EXPECT_TRUE(modules.getModule("PSOLA"));
    EXPECT_FALSE(modules.getModule("UnitSel"));

    ASSERT_EQ(getNumberOfVoices(), 1u);
    EXPECT_STREQ(getVoiceName(0), "Anna");
    EXPECT_EQ(getVoiceName(-1), nullptr);
    EXPECT_EQ(getVoiceNameX(1), nullptr);
    EXPECT_STREQ(getVoiceGender("ANNA"), "Female");
    EXPECT_STREQ(getVoiceLanguageX("anna"), "en-us");
    EXPECT_EQ(getVoiceSRate("Anna"), 16000u);
    EXPECT_EQ(getVoiceLanguage("Ben"), nullptr);

    EXPECT_EQ(loadVoice("Anna"), -1);
    EXPECT_EQ(loadVoice("Ben"), 0);
    EXPECT_EQ(loadVoice(nullptr), 0);
    EXPECT_EQ(unloadVoice("Anna"), 0);
    std::string other = TestVoice({.name = "Old"});
    other[3] = 5;
    std::ofstream(root.Path("data/voices/Old.vbk")) << other;
    EXPECT_EQ(loadVoice("Old"), 0) << "of another format";

    terminateService();
    EXPECT_FALSE(initialized);
    initialize(nullptr);
    EXPECT_EQ(getNumberOfVoices(), 2u) << "found anew";
    EXPECT_STREQ(appname, "host") << "nobody else gave a name";
    terminateService();
    for (int type = -1; type < 10; ++type)
        EXPECT_EQ(supportsAudioType(type), std::string("023478").find(std::to_string(type)) != std::string::npos) << type;
}

TEST_F(Engine, OpensPortsAsDescribed)
{
    std::string calls;
    const auto note = [&calls](const char* name) { return [&calls, name](INode&, IPort&) { calls += name; }; };
    m_modules.Add("SSMLParser", note("1")).Add("Prosody", note("2")).Add("Chunking", note("3")).Add("UnitSel", note("4"));
    m_modules.Add("PSOLA", note("5"));
    const TestRoot root(Files{{"init", "Prosody\r\naudio=custom samplerate=8000\r\n"}});
    const std::string file = root.Path("init");
    const std::string longLine = "PSOLA\n" + std::string(2048, 'x') + "\nProsody";

    struct Case { const char* text; const char* calls; float rate; const char* audio; };
    const Case cases[] = {
        {"SSMLParser\nPSOLA\naudio=custom samplerate=16000", "15", 44100, "Custom"},
        {"audio=custom", "12345", 44100, "Custom"},
        {"All\nAll\naudio=null\nsamplerate=abc", "1234512345", 44100, "null"},
        {"PSOLA\naudio=null\nsamplerate=22050", "5", 22050, "null"},
        {"PSOLA\naudio=null\nsamplerate=-1", "5", 24000, "null"},
        {"audio=wavs", "12345", 44100, "null"},
        {file.c_str(), "2", 44100, "Custom"},
        {longLine.c_str(), "5", 44100, "null"},
        {nullptr, "12345", 44100, "null"},
    };
    for (const Case& c : cases)
    {
        calls.clear();
        const auto port = Open(c.text);
        portSendXml(port.get(), "<s/>", 0);
        EXPECT_EQ(calls, c.calls) << c.text;
        EXPECT_EQ(port->getAudioDestination()->getFormat()->sampleRate, c.rate) << c.text;
        EXPECT_STREQ(port->getAudioDestination()->getDescription(), c.audio) << c.text;
    }
}

TEST_F(Engine, StepsThroughXml)
{
    std::vector<bool> done;
    Hear(m_note);
    const auto port = Open();
    portSendContent(port.get(), "<s>x<b></b>y</s>", 0, kJobXml | kJobSteps);
    while (done.empty() || !done.back())
    {
        EXPECT_TRUE(m_sentences.empty());
        done.push_back(portProcessDone(port.get()));
    }
    EXPECT_THAT(done, ElementsAre(false, false, false, true));
    EXPECT_THAT(m_sentences, ElementsAre("<s markup=\"true\">x<b markup=\"true\"></b>y</s>"));

    // Stopped, thrown away, or with flags that promise no steps.
    portSendContent(port.get(), "<s>x<b></b>y</s>", 0, kJobXml | kJobSteps);
    EXPECT_FALSE(portProcessDone(port.get()));
    portStop(port.get());
    EXPECT_TRUE(portProcessDone(port.get()));
    portSendContent(port.get(), "<s>x</s>", 0, kJobXml | kJobSteps);
    portReset(port.get());
    EXPECT_TRUE(portProcessDone(port.get()));
    EXPECT_EQ(m_sentences.size(), 1u);
    EXPECT_EQ(portProxy(port.get(), 2, const_cast<char*>("<s>z</s>"), kJobXml | kJobWaits), 0);
    EXPECT_EQ(m_sentences.size(), 2u);
    portSendXml(port.get(), "", 0);
    EXPECT_TRUE(portProcessDone(port.get()));

    const TestRoot root(Files{{"request", "<s>file</s>"}});
    portSendXmlFile(port.get(), root.Path("request").c_str());
    portSendXmlFile(port.get(), root.Path("missing").c_str());
    EXPECT_EQ(m_sentences.size(), 3u);
}

TEST_F(Engine, TellsWhyAJobFailed)
{
    Hear([](INode& node, IPort&) {
        if (node.getAttribute("message", nullptr))
            throw std::string("a module gave up");
        if (node.getAttribute("other", nullptr))
            throw 1;
    });
    const auto port = Open();
    struct Case { const char* xml; int duration; };
    constexpr Case kCases[] = {{"<s", -12}, {"no markup", -12}, {"<a>", -12}, {"<s message=''/>", -21}, {"<s other=''/>", -22}, {"<s/>", 0}};
    for (const Case& c : kCases)
    {
        portSendXml(port.get(), c.xml, 0);
        EXPECT_TRUE(portProcessDone(port.get()));
        EXPECT_EQ(portGetAudioDuration(port.get()), c.duration) << c.xml;
    }
}

TEST_F(Engine, FindsParameters)
{
    const auto port = Open();
    const auto node = Parse("<s volume='+6dB' pitch='x' rate=' 50' a='1' f='0.5x'><w volume='x-soft'/></s>");
    INode* const w = node->getFirstChild();
    const auto ofText = [&](const char* name, const char* text, int otherwise) {
        XNode element("w");
        element.setAttribute(name, text);
        return port->getIntParameter(name, &element, otherwise);
    };
    struct Case { const char* name; const char* text; int otherwise, value; };
    constexpr Case kCases[] = {
        {"volume", "+6dB", 100, 134},   {"volume", "-6dB", 100, 74}, {"volume", "x-soft", 100, 25}, {"volume", "medium", 100, 100},
        {"volume", " 50", 100, 50},     {"volume", "+20Hz", 100, 100}, {"volume", "+20%", 100, 20}, {"pitch", "-10", 0, -10},
        {"pitch", "x-high", 0, 200},    {"rate", "x-high", 7, 7},    {"volume", "1e9dB", 100, 1'000'000'000}, {"volume", "", 5, 5},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(ofText(c.name, c.text, c.otherwise), c.value) << c.text;

    // The markup, then the port, then the engine's configuration.
    EXPECT_EQ(port->getIntParameter("volume", w, 100), 25);
    EXPECT_TRUE(port->getBoolParameter("a", w, false));
    EXPECT_EQ(port->getFloatParameter("f", w, 0), 0.5f);
    globalconfigs["volume"] = "loud";
    EXPECT_EQ(portGetIntParameter(port.get(), "volume", 100), 125);
    EXPECT_EQ(portSetParameter(port.get(), "volume", "soft"), 0);
    EXPECT_EQ(portGetIntParameter(port.get(), "volume", 100), 50);
    EXPECT_EQ(portSetIntParameter(port.get(), "volume", 60), 0);
    EXPECT_EQ(portGetIntParameter(port.get(), "volume", 100), 60);
    EXPECT_EQ(port->getIntParameter("volume", w, 100), 25);
    EXPECT_STREQ(port->getStringParameter("volume", nullptr, ""), "soft");
    globalconfigs.clear();

    const char* const saved = portGetParameter(port.get(), "volume", nullptr);
    portSetParameter(port.get(), "volume", "loud");
    EXPECT_STREQ(saved, "soft") << "lasts as long as the port";
    EXPECT_EQ(portGetParameter(port.get(), "other", saved), saved);
    portSetBoolParameter(port.get(), "b", true);
    portSetFloatParameter(port.get(), "f", 0.25f);
    EXPECT_TRUE(portGetBoolParameter(port.get(), "b", false));
    EXPECT_EQ(portGetFloatParameter(port.get(), "f", 0), 0.25f);
    EXPECT_EQ(portSetParameter(port.get(), nullptr, ""), kPortRefused);
    EXPECT_EQ(portSetEncoding(nullptr, ""), kPortRefused);
}

TEST_F(Engine, ChoosesVoiceAndLanguage)
{
    const TestRoot root({{"data/voices/a.vbk", TestVoice({.name = "a"})}, {"data/voices/b.vbk", TestVoice({.name = "b", .language = 9})}});
    initialize(nullptr);
    const auto port = Open();
    const auto check = [&](const char* xml, const char* voice, const char* language) {
        const auto document = Parse(xml);
        INode* node = document.get();
        while (node->getFirstChild())
            node = node->getFirstChild();
        IDiphoneDB* const found = port->getDiphoneDB(node);
        EXPECT_STREQ(found ? found->getName() : nullptr, voice) << xml;
        EXPECT_STREQ(port->getLanguage(node), language) << xml;
    };
    check("<s/>", nullptr, nullptr);
    check("<s lang='ru'/>", "b", "ru");
    check("<voice vbk='' name='a'><s/></voice>", "a", "en-us");
    check("<voice vbk='b' name='a'><s/></voice>", "b", "ru");
    check(("<voice name='" + root.Path("data/voices/a.vbk") + "'><s/></voice>").c_str(), nullptr, nullptr);
    port->setStringParameter("Voice-Name", "b");
    check("<s/>", "b", "ru");
    check("<s lang='en'/>", "b", "en");
    terminateService();
}

TEST_F(Engine, WritesMarks)
{
    Hear([](INode& node, IPort& port) {
        IAudioDestination& audio = *port.getAudioDestination();
        char word[] = "a";
        VisemeEvent viseme = {3, 1, 0, 0.25f, 0.5f, "ah"};
        audio.writeEvent(EVENT_word, word, 0);
        audio.writeEvent(EVENT_viseme, &viseme, 33);
        audio.writeEvent(EVENT_mark, nullptr, 1500);
        audio.writeEvent(EVENT_rename, word, 1);
        audio.writeEvent(EVENT_sentence, nullptr, node.getAttribute("n", nullptr) ? 1234567890 : 2000);
    });
    const std::string path = m_root.Path("marks");
    for (const char* audio : {"audio=custom", "audio=null"})
    {
        const auto port = Open(audio);
        portSetParameter(port.get(), "writeMarksTo", path.c_str());
        portSendXml(port.get(), "<s/>", 0);
        portSetParameter(port.get(), "writeMarksTo", path.c_str());
        portSendXml(port.get(), "<s n='2'/>", 0);
        portSetParameter(port.get(), "writeMarksTo", m_root.Path("other").c_str());
        portSendXml(port.get(), "<s/>", 0);
        const std::string words = "<w name=\"a\" time=\"0\" />\n"
                                  "<viseme id=\"3\" start=\"0.25\" duration=\"0.5\" flags=\"1\" time=\"0.033\" phoneme=\"ah\" />\n"
                                  "<mark name=\"\" time=\"1.5\" />\n";
        EXPECT_EQ(Read(path), "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<marks>\n" + words + "<s time=\"2\"/>\n" + words +
                                  "<s time=\"1.23457e+06\"/>\n</marks>\n")
            << audio << ": one writer a file, until another takes its place";
    }
}

TEST_F(Engine, SpeaksPlainTextThroughTheFrontEnd)
{
    Hear(m_note);
    const auto port = Open();
    portSetParameter(port.get(), "writeMarksTo", m_root.Path("marks").c_str());
    portSendText(port.get(), "Hi. Ho!", 0);
    EXPECT_TRUE(m_sentences.empty()) << "no inventory is loaded";

    analyzer::TestSpeaker speaker(LANGUAGE_en_US,
                                  {{"phonemes.txt", "[phonemes]\nh = 4005\nay1 = 8105\now1 = 8106\n[pauses]\nsp = 0001\npau = 0002\n"},
                                   {"tags.txt", "[tags]\nany = 1\nNN = 16\n"},
                                   {"trees.txt", "[tree 0]\nfeatures = key 0 text, word 4 text\ngiven key PoS\nword hi = 16\n"},
                                   {"patterns.txt", "[words]\nLATIN = {1}\n"},
                                   {"words.txt", "[words any case]\nhi = h ay1\nho = h ow1\n"}},
                                  {{"_synthesis_type", "UC_T"}});
    g_TTS_Inventory.front_end = &speaker.front;
    portSendText(port.get(), "Hi. Ho!", 7);
    g_TTS_Inventory.front_end = nullptr;
    EXPECT_EQ(portGetIntParameter(port.get(), "Content-Length", 0), 7);
    ASSERT_EQ(m_sentences.size(), 2u);
    EXPECT_THAT(m_sentences[0], testing::HasSubstr("alias=\"h|ay1|."));
    EXPECT_THAT(m_sentences[1], testing::HasSubstr("alias=\"h|ow1|!"));
}

TEST_F(Engine, KeepsLexiconsAndAcronyms)
{
    const auto port = Open();
    for (const char* id : {"A", "B", "A"})
        portAddLexicon(port.get(), id, nullptr);
    EXPECT_EQ(port->getNumOfLexiconIds(), 2);
    EXPECT_STREQ(port->getLexiconId(0), "B");
    EXPECT_EQ(port->getLexiconId(2), nullptr);
    EXPECT_EQ(port->getLexiconId(-1), nullptr);
    for (int i = 0; i < 3; ++i)
        port->popLexiconId();
    EXPECT_EQ(port->getNumOfLexiconIds(), 0);

    port->addAcronym("UN", nullptr, "united nations");
    port->addAcronym("UN", "fr", "onu");
    port->addAcronym("UK", "en", "united kingdom");
    EXPECT_STREQ(port->getAcronym("UN", ""), "united nations");
    EXPECT_STREQ(port->getAcronym("UN", "fr"), "onu");
    EXPECT_EQ(port->getAcronym("UK", nullptr), nullptr);
}

TEST_F(Engine, HasADoorForOthers)
{
    struct Host
    {
        std::uint32_t bytes = 0;
        float rate = 0;
    } host;
    CustomAudioPlugin plugin = {[](void* user, const void*, std::uint32_t bytes, const AudioFormat* format) {
                                    static_cast<Host*>(user)->bytes += bytes;
                                    static_cast<Host*>(user)->rate = format->sampleRate;
                                    return bytes;
                                },
                                nullptr, nullptr};
    IPort* const port = openTtSPort(kCustomAudio, nullptr, 24000, 0);
    EXPECT_EQ(portProxy(port, 5, &plugin, reinterpret_cast<unsigned long>(&host)), 0);
    std::vector<std::int16_t> samples(4800);
    pelmora_audio_callback(port, samples.data(), samples.size());
    EXPECT_EQ(host.rate, 24000);
    EXPECT_NEAR(host.bytes, 9600, 600);
    EXPECT_TRUE(pelmora_is_stopping_callback(port));
    EXPECT_FALSE(pelmora_is_stopping_callback(nullptr));
    pelmora_audio_callback(nullptr, samples.data(), 1);

    EXPECT_EQ(portProxy(port, 3, nullptr, 0), 1);
    EXPECT_EQ(portProxy(port, 4, nullptr, 0), 0);
    EXPECT_EQ(portProxy(port, 6, nullptr, 0), kPortRefused);
    EXPECT_EQ(portProxy(nullptr, 1, nullptr, 0), kPortRefused);
    EXPECT_EQ(portProxy(port, 1, nullptr, 0), 0);

    tessa_log(0, 2, "hello");
    const std::string log = m_root.Path("TessarineTtS.4294967295.log");
    EXPECT_THAT(Read(log), testing::MatchesRegex("\\[[0-9]+\\.[0-9]+\\] 2 hello\n"));
    tessa_log(0, 2, "closePort");
    EXPECT_FALSE(std::filesystem::exists(log));
}

// Requests come from anybody: whatever they hold, the port comes back and speaks the next one.
TEST_F(Engine, SurvivesHostileMarkup)
{
    m_modules.Add("Chunking", [](INode& node, IPort&) { node.appendChild(node.createNode("phrase")); });
    m_modules.Add("PSOLA", m_note);
    const char* const pieces[] = {"<s>", "</s>", "<speak>", "</speak>", "<speak writeDebugXML='1'>", "<p>", "</p>", "<prosody rate='9'>",
                                  "</prosody>", "<voice name='x'>", "</voice>", "<phoneme alias='a|.'/>", "<phoneme alias='b|?'>", "</phoneme>",
                                  "<phrase/>", "<phrase>", "</phrase>", "<sub alias=''/>", "text", "<w/>", "<s PSOLA='false'>", "&#0;", "<"};
    std::mt19937 random(1);
    const auto port = Open();
    for (int i = 0; i < 20'000; ++i)
    {
        std::string xml = random() % 2 ? "<speak>" : "";
        for (std::size_t k = random() % 16; k > 0; --k)
            xml += pieces[random() % std::size(pieces)];
        m_sentences.clear();
        portSendXml(port.get(), xml.c_str(), 0);
    }
    m_sentences.clear();
    portSendXml(port.get(), "<speak><w>still here</w></speak>", 0);
    EXPECT_EQ(m_sentences.size(), 1u);

    std::string nested = "<speak>";
    for (int i = 0; i < 900; ++i)
        nested += "<prosody>";
    for (int i = 0; i < 2000; ++i)
        nested += "<phoneme alias='.'/>";
    portSendXml(port.get(), nested.c_str(), 0);
}
