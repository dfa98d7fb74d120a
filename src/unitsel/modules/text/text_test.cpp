// The modules between the words of a sentence and its phones in phrases.
#include "unitsel/modules/modules.h"

#include "unitsel/modules/units.h"
#include "unitsel/service/request_port.h"
#include "unitsel/service/test_root.h"
#include "unitsel/service/test_voice.h"
#include "unitsel/service/voice_registry.h"
#include "unitsel/service/xml/node_walk.h"
#include "unitsel/service/xml/test_xml.h"

#include <gtest/gtest.h>

#include <regex>

using namespace qlv;
using namespace qlv::unitsel;

namespace {

// With a voice of the phones "_" 0, "k" 1, "a" 2, "t" 3, "tS" 4.
struct Sentences : testing::Test
{
    // The voice is chosen on the port, so the XML of a test needn't name it.
    Sentences() { m_port.setStringParameter("Voice-Name", "v"); }
    // Runs before the members are destroyed, so the voices are unloaded while m_root still exists.
    ~Sentences() override { unloadAllDiphoneDB(); }

    std::string Run(std::initializer_list<IModule*> modulesToRun, const std::string& xml)
    {
        const auto sentence = Parse(xml.c_str());
        // The modules share one tree and each works on what those before it left, so their order
        // in the list matters.
        for (IModule* const module : modulesToRun)
            module->handle(sentence.get(), &m_port);
        return Print(*sentence);
    }

    // A phone as "name ws we ss se", "-" for what isn't there, "S" and "P" for silence and "sp".
    std::string Phones(const std::string& xml)
    {
        const auto sentence = Parse(xml.c_str());
        m_parser.handle(sentence.get(), &m_port);
        // "k101-" means that "k" begins a word, doesn't end one, begins a syllable and has no "se"
        // at all. So "-" tells an absent flag from a "0".
        std::string phones;
        for (INode* phone = Find("ph", sentence.get(), sentence.get()); phone; phone = Find("ph", Next(phone, sentence.get()), sentence.get()))
        {
            phones += phone->getAttribute("name", "");
            for (const char* flag : {"ws", "we", "ss", "se"})
                phones += phone->getAttribute(flag, "-");
            phones += phone->getAttribute("sil", nullptr) ? "S" : "";
            phones += phone->getAttribute("sp", nullptr) ? "P" : "";
            phones += ' ';
        }
        return phones + sentence->getAttribute("type", "");
    }

    // Declared first, so it exists before the port and outlives it. The order of the phones gives
    // the ids in the expected texts.
    TestRoot m_root{Files{{"data/voices/v.vbk", TestVoice({.name = "v", .phones = {{"_", datakit::kPhoneSilence}, {"k"}, {"a"}, {"t"}, {"tS"}}})}}};
    TPort m_port{AUDIO_custom, 16000};
    SSMLPhParser::TSSMLParser m_parser;
    Prosody::TProsody m_prosody;
    Chunking::TChunking m_chunking;
};

std::string Words(std::initializer_list<const char*> aliases, const std::string& attributes = "lang='en-us'")
{
    // The aliases go between single quotes and so must not hold one. Each gets a "div" of its own
    // and is thus a word.
    std::string xml = "<s " + attributes + ">";
    for (const char* alias : aliases)
        xml += std::string("<div><phoneme alphabet='custom' alias='") + alias + "'>text</phoneme></div>";
    return xml + "</s>";
}

}

TEST_F(Sentences, BecomePhones)
{
    struct Case { const char* why; std::initializer_list<const char*> aliases; const char* phones; };
    // In the first case the opening pause has no "ws", since Parse inserts it without Append. The
    // first "a" gets "we" and "se" from the pause after it; the last "a" lacks "se", since the
    // closing pause in Parse sets only "we".
    const Case cases[] = {
        {"pauses around, and what a word and a syllable are", {"k|a|,", "t|a|?"},
         "_-1--S k101- a01-1 _11--S t101- a01-- _10--S question"},
        {"two pauses are one", {",,", "_", "k|,", ","}, "_-1--S k1111 _10--S comma"},
        {"the longest name counts", {"tSta"}, "_-1--S tS101- t00-- a01-- _10--S affirmative"},
        {"syllables and words in an alias", {"k|.a:t+k a"}, "_-1--S k1011 a0011 t0111 k1111 a111- _10--S affirmative"},
        {"a short pause after a phone", {"sp|k|sp|a", "sp"}, "_-1--SP k101-P a01--P _10--S affirmative"},
        {"a comma at the end", {"k|a|?|,"}, "_-1--S k101- a01-1 _10--S comma"},
        {"a call", {"k|!"}, "_-1--S k111- _10--S exclamation"},
        {"unknown phones are left out", {"k|x|\u00E4"}, "_-1--S k111- _10--S affirmative"},
        {"nothing to say", {""}, "_----S affirmative"},
        {"no words", {}, "affirmative"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(Phones(Words(c.aliases)), c.phones) << c.why;
}

TEST_F(Sentences, ReadOtherLanguagesAndGivenPhones)
{
    const auto type = [this](const char* language) {
        // Cuts the printed sentence down to its type; the phones have no attribute of that name.
        return std::regex_replace(Run({&m_parser}, Words({"k|;|k|-"}, std::string("lang='") + language + "'")), std::regex(".* type=\"([a-z]+).*"), "$1");
    };
    // In English ";" only starts a syllable and "-" is a phone unknown to the voice, so the
    // sentence ends as affirmative.
    EXPECT_EQ(type("en"), "affirmative");
    // In Arabic the "-" at the end is a pause, hence the comma.
    EXPECT_EQ(type("ar"), "comma");
    // "tS" gets its id 4 from the voice, the given 9 stays although the voice has "k" as 1, and
    // "?" is no phone of the voice and gets no id. The given type stays as well.
    EXPECT_EQ(Run({&m_parser}, "<s lang='en-us' type='x'><ph name='tS'/><ph name='k' id='9'/><ph name='?'/></s>"),
              "<s lang=\"en-us\" type=\"x\"><ph id=\"4\" name=\"tS\"></ph><ph id=\"9\" name=\"k\"></ph><ph name=\"?\"></ph></s>");
    m_port.setStringParameter("Voice-Name", "nobody");
    // Without a voice both modules return at once, and the "phoneme" element is still there.
    EXPECT_EQ(Run({&m_parser, &m_prosody}, "<s><phoneme alias=\"k\"></phoneme></s>"), "<s><phoneme alias=\"k\"></phoneme></s>");
}

TEST_F(Sentences, ChooseADomain)
{
    // Set on the port, so both hold for each sentence of this test.
    m_port.setStringParameter("domain_affirmative", "news");
    m_port.setStringParameter("domain_exclamation", "calls");
    const auto domain = [this](const char* attributes, const char* alias) {
        const auto sentence = Parse(Words({alias}, std::string("lang='en' ") + attributes).c_str());
        m_parser.handle(sentence.get(), &m_port);
        return std::string(sentence->getAttribute("domain", "none"));
    };
    EXPECT_EQ(domain("", "k"), "news");
    EXPECT_EQ(domain("", "k|!"), "calls");
    EXPECT_EQ(domain("", "k|?"), "none") << "the host named none for questions";
    // A domain on the sentence itself ends SetDomain before "calls" is looked up.
    EXPECT_EQ(domain("domain='own'", "k|!"), "own");
}

TEST_F(Sentences, AreOfferedAsTokens)
{
    const auto tokens = [this](const std::string& xml) {
        const auto sentence = Parse(xml.c_str());
        m_parser.handle(sentence.get(), &m_port);
        return std::string(sentence->getAttribute("neural_tokens", "none"));
    };
    // Offering is off by default, so no tokens are written.
    EXPECT_EQ(tokens(Words({"k|a"})), "none");
    // The comma of the first word stays inside the text, and the empty alias is passed over. The
    // last alias has no closing sign and gets the "."; the blank before its "t" comes from the
    // leading "|".
    EXPECT_EQ(tokens(Words({"k|a|.t|,", "", "|t+|a|"}, "neural='1'")), "{k a t}, { t a}.");
    // The given type replaces the "?" of the alias.
    EXPECT_EQ(tokens(Words({"k|?"}, "neural='1' type='exclamation'")), "{k}!");
    // Without words only the added "." is there, which the type turns into ",".
    EXPECT_EQ(tokens(Words({}, "neural='1' type='comma'")), ",");
}

TEST_F(Sentences, AreDividedAtPauses)
{
    const auto chunks = [this](const std::string& xml) {
        // Strips names, flags and word elements, so that phrases, ids and neighbours remain to
        // compare.
        return std::regex_replace(Run({&m_parser, &m_prosody, &m_chunking}, xml),
                                  std::regex(" (alphabet|lang|name|full|ws|we|ss|se|sil|text)=\"[^\"]*\"|</?div>|</ph>"), "");
    };
    // The pause at the cut stands in both phrases. In the first it looks ahead to 3 and 2; its
    // copy also looks back to 2 and 1. The silence is 200 at the cut and 200 + 200 = 400 at the
    // end of the sentence.
    EXPECT_EQ(chunks(Words({"k|a|,", "t|a|?"})),
              "<s type=\"question\">"
              "<phrase SentenceBoundary=\"0\" sent_end_silence=\"200\" sent_start_silence=\"0\" type=\"comma\">"
              "<ph id=\"0\"><ph id=\"1\"><ph id=\"2\"><ph id=\"0\" r=\"3\" rr=\"2\"></phrase>"
              "<phrase sent_end_silence=\"400\" sent_start_silence=\"0\" type=\"question\">"
              "<ph id=\"0\" l=\"2\" ll=\"1\" r=\"3\" rr=\"2\"><ph id=\"3\"><ph id=\"2\"><ph id=\"0\"></phrase></s>");
    // -1 falls back on 200 at the cut, while 0 + 0 at the end writes no silence. The word behind
    // the cut has one phone, so "rr" names the closing pause, 0.
    EXPECT_EQ(chunks(Words({"k|,", "t"}, "lang='en' max_sil_duartion='-1' sent_end_silence='0' sent_start_silence='0' type='x'")),
              "<s max_sil_duartion=\"-1\" sent_end_silence=\"0\" sent_start_silence=\"0\" type=\"x\">"
              "<phrase SentenceBoundary=\"0\" sent_end_silence=\"200\" sent_start_silence=\"0\" type=\"comma\">"
              "<ph id=\"0\"><ph id=\"1\"><ph id=\"0\" r=\"3\" rr=\"0\"></phrase>"
              "<phrase sent_start_silence=\"0\" type=\"x\"><ph id=\"0\" l=\"1\" ll=\"0\" r=\"3\" rr=\"0\"><ph id=\"3\"><ph id=\"0\"></phrase></s>");
    // -50 at the end and the default 200 at the start make 150.
    EXPECT_NE(chunks(Words({"k"}, "lang='en' sent_end_silence='-50'")).find("<phrase sent_end_silence=\"150\""), std::string::npos);
    // The parser still sets the type; only the division into phrases is turned off.
    EXPECT_EQ(chunks("<s chunking='0'><w/></s>"), "<s chunking=\"0\" type=\"affirmative\"><w></w></s>");
    // A phrase at any depth keeps the sentence from being divided.
    EXPECT_EQ(chunks("<s><w><phrase/></w></s>"), "<s type=\"affirmative\"><w><phrase></phrase></w></s>");

    // An element between the words hides neither the pause nor the next word.
    const std::string marked = std::regex_replace(Words({"k|,", "t"}), std::regex("</div><div>"), "</div><mark/>between<div>");
    // The phone ahead lies behind "mark", the next child, so handle climbs up to the sentence. The
    // copied pause goes in right before "t", and its "l" is 1 for "k".
    EXPECT_NE(chunks(marked).find("<mark></mark>between<ph id=\"0\" l=\"1\""), std::string::npos) << chunks(marked);
}
