/*
 * Feeds small requests through a port whose modules only record what they are given, and compares
 * that with the expected sentences, phrases and files. SentencesOf serves the tests of cutting: it
 * returns each sentence as the text its one module saw. Other tests add modules that note their
 * calls, read an inherited parameter or divide the sentence into phrases. The last test writes
 * real files below a temporary data root.
 */
#include "unitsel/service/xml/document_builder.h"

#include "unitsel/service/request_port.h"
#include "unitsel/service/test_modules.h"
#include "unitsel/service/test_root.h"
#include "unitsel/service/xml/test_xml.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <regex>

using namespace qlv::unitsel;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

std::string Without(const std::string& xml, const char* pattern)
{
    return std::regex_replace(xml, std::regex(pattern), "");
}

// What the one module of a port gets to see, the "markup" of the request left out.
std::vector<std::string> SentencesOf(const char* xml)
{
    const TestRoot root;
    std::vector<std::string> seen;
    TestModules testModules;
    // Prints the sentence at once, because its content is deleted as soon as the modules are done
    // with it.
    testModules.Add("PSOLA", [&seen](INode& node, IPort&) { seen.push_back(Without(Print(node), " markup=\"true\"")); });
    TPort port("PSOLA\naudio=custom");
    port.addJob(const_cast<char*>(xml), kJobXml | kJobWaits);
    return seen;
}

}

TEST(DocumentBuilder, CutsSentences)
{
    // Without "speak" the elements are taken as they stand; the blank between the words is
    // dropped.
    EXPECT_THAT(SentencesOf("<s><w>a</w> <w>b</w></s>"), ElementsAre("<s><w>a</w><w>b</w></s>")) << "as the front end writes it";
    EXPECT_THAT(SentencesOf("<speak><w>a</w><w>b</w></speak>"), ElementsAre("<s><w>a</w><w>b</w></s>"));
    EXPECT_THAT(SentencesOf("<speak><Sentence x='1'><w>a</w></Sentence><s><w>b</w></s></speak>"),
                ElementsAre("<s x=\"1\"><w>a</w></s>", "<s><w>b</w></s>"));
    EXPECT_THAT(SentencesOf("<speak><w>a</w><voice><w>b</w></voice></speak>"), ElementsAre("<s><w>a</w></s>", "<s><w>b</w></s>"))
        << "a block ends the sentence";
    EXPECT_THAT(SentencesOf("<speak><s><w>a</w><voice><w>b</w></voice></s></speak>"),
                ElementsAre("<s><w>a</w><voice><w>b</w></voice></s>"))
        << "but not one that the request marked";
    // The "?" only marks the sentence as complete. It is cut when the next element begins, here
    // the second word.
    EXPECT_THAT(SentencesOf("<speak><phoneme alias='a|?'/><w>b</w></speak>"),
                ElementsAre("<s><phoneme alias=\"a|?\"></phoneme></s>", "<s><w>b</w></s>"))
        << "so does the mark at the end of a phoneme";
    EXPECT_THAT(SentencesOf("<speak>plain text</speak>"), IsEmpty());
}

TEST(DocumentBuilder, CarriesMarkupOn)
{
    // The prosody itself opens a sentence, which the first "s" ends while it is still empty. That
    // "s" gets a copy of the prosody inside. When it closes, another copy goes on around the next
    // "s", so the third sentence shows none.
    EXPECT_THAT(SentencesOf("<speak><prosody rate='150'><s><w>a</w></s><s><w>b</w></s></prosody></speak>"),
                ElementsAre("<s><prosody rate=\"150\"></prosody></s>", "<s><prosody rate=\"150\"><w>a</w></prosody></s>",
                            "<s><w>b</w></s>"));
    // The full stop cuts inside the prosody, so b gets a copy of it. The c comes after its end and
    // joins b's sentence without the rate.
    EXPECT_THAT(SentencesOf("<speak><prosody rate='150'><phoneme alias='a|.'/><w>b</w></prosody><w>c</w></speak>"),
                ElementsAre("<s><prosody rate=\"150\"><phoneme alias=\"a|.\"></phoneme></prosody></s>",
                            "<s><prosody rate=\"150\"><w>b</w></prosody><w>c</w></s>"));

    EXPECT_THAT(SentencesOf("<speak><audio src='x'><s><w>a</w></s><s><w>b</w></s></audio></speak>"),
                ElementsAre("<s><audio src=\"x\"></audio></s>", "<s><audio continued=\"true\" src=\"x\"><w>a</w></audio></s>",
                            "<s><w>b</w></s>"))
        << "a sound is played once";

    // The last sentence stands in what goes on of the prosody.
    const TestRoot root;
    std::vector<int> rates;
    TestModules testModules;
    // Asks at the sentence itself, so markup around it counts, not markup in it: 100 twice, then
    // 150 from the prosody that encloses the third.
    testModules.Add("PSOLA", [&rates](INode& node, IPort& port) { rates.push_back(port.getIntParameter("rate", &node, 100)); });
    TPort port("PSOLA\naudio=custom");
    port.addJob(const_cast<char*>("<speak><prosody rate='150'><s><w>a</w></s><s><w>b</w></s></prosody></speak>"), 13);
    EXPECT_THAT(rates, ElementsAre(100, 100, 150));
}

// Tags that no markup language allows: whatever they mean, nothing is lost after them.
TEST(DocumentBuilder, GoesOnAfterStrangeNesting)
{
    for (const char* xml : {"<speak><s><s/></s><w>last</w></speak>", "<s><b><speak><w>last</w></speak></b></s>",
                            "<s><speak/><w/><w>last</w></s>", "<a><s><b><speak><s><w>last</w></s></speak></b></s></a>",
                            "<speak><p><s><p><s/></p></s></p><speak><w>last</w></speak></speak>"})
    {
        const std::vector<std::string> sentences = SentencesOf(xml);
        EXPECT_TRUE(std::ranges::any_of(sentences, [](const std::string& s) { return s.find("last") != s.npos; })) << xml;
    }
}

TEST(DocumentBuilder, RunsModulesPhraseByPhrase)
{
    const TestRoot root;
    std::string calls;
    const auto note = [&calls](const char* module) {
        return [&calls, module](INode& node, IPort&) {
            // An entry is the module with the phrase's number, or with "S" for a whole sentence,
            // as in "select1" and "parseS".
            calls += std::string(module) + (node.getAttribute("n", nullptr) ? node.getAttribute("n", "") : "S") + " ";
        };
    };
    TestModules testModules;
    testModules.Add("SSMLParser", note("parse")).Add("Prosody", note("prosody")).Add("UnitSel", note("select")).Add("PSOLA", note("join"));
    testModules.Add("Chunking", [&](INode& node, IPort& port) {
        note("chunk")(node, port);
        for (const char* n : {"1", "2"})
            node.appendChild(node.createNode("phrase"))->setAttribute("n", n);
        // Takes the word away. The search for the first phrase goes down through first children,
        // so it would descend into the word and find none.
        node.removeChild(node.getFirstChild());
    });

    struct Case { const char* sentence; const char* calls; };
    // The first enabled module that meets a phrase starts the loop over phrases, and the switches
    // of those after it are not asked: PSOLA='false' still gives join1. With UnitSel off, PSOLA is
    // that first module. With Chunking off there are no phrases, so the sentence goes on whole.
    constexpr Case kCases[] = {
        {"<s>", "parseS prosodyS chunkS select1 join1 select2 join2 "},
        {"<s PSOLA='false'>", "parseS prosodyS chunkS select1 join1 select2 join2 "},
        {"<s UnitSel='false'>", "parseS prosodyS chunkS join1 join2 "},
        {"<s Chunking='false' Prosody='0'>", "parseS selectS joinS "},
    };
    for (const Case& c : kCases)
    {
        calls.clear();
        TPort port("audio=custom");
        port.addJob(("<speak>" + std::string(c.sentence) + "<w>a</w></s></speak>").data(), 13);
        EXPECT_EQ(calls, c.calls) << c.sentence;
    }
}

// A request may write files, but only beside the engine's own data.
TEST(DocumentBuilder, WritesFilesBelowTheDataRoot)
{
    // "words" and "units" have five bytes each, so a size of 5 below shows that nothing was
    // written over them. The file notes/x is there for its folder.
    const TestRoot root({{"lng", "words"}, {"data/voices/a.vbk", "units"}, {"notes/x", ""}});
    const TestRoot elsewhere;
    setRootPath(root.Path().c_str(), false);
    TestModules testModules;
    testModules.Add("PSOLA", [](INode&, IPort&) {});
    const auto speak = [](TPort& port, const std::string& attributes) {
        port.addJob(("<speak " + attributes + "><w>a</w></speak>").data(), 13);
    };
    const auto isThere = [](const std::string& path) { return std::filesystem::exists(path); };

    const std::string outside = elsewhere.Path("out.xml");
    {
        TPort port("audio=custom");
        speak(port, "writeDebugXML='1'");
        // Of these names only "marks" may be written. The last one goes through ".." to reach the
        // folder of voices.
        for (const char* marks : {"marks", "lng", "modules.txt", "data/voices/a.vbk", "notes/../data/voices/b.vbk"})
            speak(port, std::string("writeDebugXML='true' writeDebugXMLFile='notes/debug' writeMarksTo='") + marks + "'");
        speak(port, "writeDebugXML='1' writeDebugXMLFile='" + outside + "' writeMarksTo='" + outside + "'");
        // The same target as a relative path: one folder up, then the last part of the other
        // root's path.
        speak(port, "writeMarksTo='../" + elsewhere.Path().substr(elsewhere.Path().rfind('/') + 1) + "/out.xml'");
    }
    EXPECT_TRUE(isThere(root.Path("debug.xml")));
    EXPECT_TRUE(isThere(root.Path("notes/debug")));
    EXPECT_TRUE(isThere(root.Path("marks")));
    EXPECT_FALSE(isThere(outside));
    for (const char* name : {"lng", "data/voices/a.vbk"})
        EXPECT_EQ(std::filesystem::file_size(root.Path(name)), 5u) << name;
    for (const char* name : {"modules.txt", "data/voices/b.vbk"})
        EXPECT_FALSE(isThere(root.Path(name))) << name;

    TPort port("audio=custom");
    // Set on the port and not in the request, so the limit to the data root doesn't apply.
    port.setStringParameter("writeMarksTo", outside.c_str());
    speak(port, "");
    EXPECT_TRUE(isThere(outside)) << "the host writes where it wants";

    XNode document(nullptr);
    document.readXML(root.Path("notes/debug").c_str());
    EXPECT_EQ(Without(Print(document), " [a-zA-Z]+=\"[^\"]*\""), "<speak><p><s><w>a</w></s></p></speak>")
        << "with the sentences still in it";
}
