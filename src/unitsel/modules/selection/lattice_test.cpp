/*
 * Checks how a sentence becomes layers, which units the search keeps and chooses, and what is
 * written about them. Most tests put a fake voice with freely set unit costs behind the graph, so
 * that the expected numbers can be worked out by hand. One runs the whole module on a small voice
 * file instead. Both go through a job on a port, whose module calls back into the test; the graph
 * and the sentence live only during that call, so results are checked or copied there.
 */
#include "unitsel/modules/selection/lattice.h"

#include "unitsel/modules/modules.h"
#include "unitsel/service/request_port.h"
#include "unitsel/service/test_modules.h"
#include "unitsel/service/test_root.h"
#include "unitsel/service/test_voice.h"
#include "unitsel/service/voice_registry.h"
#include "unitsel/service/xml/node_walk.h"
#include "unitsel/service/xml/test_xml.h"

#include <gtest/gtest.h>

#include <limits>
#include <sstream>

using namespace qlv;
using namespace qlv::unitsel;
using UnitSel::TGraph;
using UnitSel::TGraphLayer;

namespace {

// Has all diphones but those in `missing`, which need a stand-in, and for each the same
// units. Phone 0 is silent.
struct FakeVoice final : IDiphoneDB, IInstanceDelegator
{
    struct Unit
    {
        std::uint32_t number;
        float cost;
    };

    std::uint32_t getId() override { return 1; }
    std::uint16_t getNumberOfPhones() override { return 0; }
    const TPhone* getPhones() override { return nullptr; }
    std::uint8_t* getFileData(const char*, unsigned long*) override { return nullptr; }
    std::uint16_t queryDiphone(TTargetData* target) override
    {
        // With one phone free the same pair is found again, so a missing diphone can be replaced
        // by two halves. The number 7 has no meaning, as the other methods ignore which diphone is
        // asked for.
        const bool isMissing = std::pair(target->leftPhone, target->rightPhone) == missing;
        return isMissing && !target->freeLeftPhone && !target->freeRightPhone ? kNoDiphone : std::uint16_t{7};
    }
    bool getDiphone(std::uint16_t, TTargetData& target) override
    {
        target.leftInfo.silence = target.leftPhone == 0;
        target.rightInfo.silence = target.rightPhone == 0;
        // Every diphone offers the whole list, so neighbouring layers can choose the same unit.
        target.instanceCount = static_cast<std::uint32_t>(units.size());
        return true;
    }
    // Not checked, as the search stays below instanceCount. The pointers lead into units, so a
    // test must set up the list before it searches and leave it alone meanwhile.
    void* getDiphoneInstance(std::uint16_t, std::uint32_t index) override { return &units[index]; }
    // Here the number comes from the document and may lie beyond the list. Null then makes the
    // layer search as if no unit had been given.
    void* getDiphoneInstance(std::uint32_t index) override { return index < units.size() ? &units[index] : nullptr; }
    float getTargetCost(void* unit, const TTargetData*, TCostComponents*) override { return static_cast<Unit*>(unit)->cost; }
    IInstanceDelegator* getInstanceDelegator() override { return this; }
    std::uint32_t getId2(void* unit) override { return static_cast<Unit*>(unit)->number; }

    // A pair that no test uses as phones, so nothing is missing unless a test says so.
    std::pair<std::uint16_t, std::uint16_t> missing = {99, 99};
    std::vector<Unit> units;
};

// Two phones as "1-2", "." for none, with what the document or a missing diphone says of them.
std::string Describe(const TGraph& graph)
{
    std::string text;
    // Layer 0 is the root and has no phones to show.
    for (std::size_t i = 1; i < graph.layers.size(); ++i)
    {
        const TGraphLayer& layer = graph.layers[i];
        const auto name = [](std::uint16_t phone) { return phone == kNoPhone ? "." : std::to_string(phone); };
        text += (i > 1 ? " " : "") + name(layer.target.leftPhone) + "-" + name(layer.target.rightPhone);
        text += std::string(layer.diphoneNode ? "D" : "") + (layer.target.freeLeftPhone ? "l" : "") + (layer.target.freeRightPhone ? "r" : "");
    }
    return text;
}

// The nodes in their stored order as id2 and total cost, each followed by a blank, which the
// expected texts therefore have at their end too.
std::string Costs(const TGraphLayer& layer)
{
    std::ostringstream text;
    for (const UnitSel::TGraphNode& node : layer.nodes)
        text << node.id2 << ':' << node.cost << ' ';
    return text.str();
}

// Runs what a test says inside a job, where a port lets modules work.
struct Lattice : testing::Test
{
    // The module reads m_work when it is called, so it is registered once and each Run can put in
    // another handler.
    Lattice() { m_modules.Add("PSOLA", [this](INode& sentence, IPort& port) { m_work(sentence, port); }); }
    // Loaded voices are kept outside the fixture; without this the next test could meet a voice of
    // the same name from this one.
    ~Lattice() override { unloadAllDiphoneDB(); }

    void Run(const std::string& xml, const TestModules::Handle& work)
    {
        bool ran = false;
        TPort port("audio=custom\nsamplerate=16000\nPSOLA");
        port.setStringParameter("Voice-Name", "v");
        // Holds references to local variables, so it is valid just until Run returns. The job must
        // have ended by then, which the flag kJobWaits asks for.
        m_work = [&ran, &work](INode& sentence, IPort& itsPort) { ran = true, work(sentence, itsPort); };
        port.addJob(const_cast<char*>(xml.c_str()), kJobXml | kJobWaits);
        // If the module isn't reached, none of the checks inside the handler run, and the test
        // would pass without having tested anything.
        ASSERT_TRUE(ran) << xml;
    }

    // With the graph of the sentence.
    void Search(const std::string& xml, const std::function<void(TGraph&, IPort&)>& work)
    {
        Run(xml, [&](INode& sentence, IPort& port) {
            std::vector<INode*> elements;
            // Walks through nested elements as well, in document order, so a phone inside a word
            // or an emphasis is found like one directly below the sentence.
            for (INode* node = sentence.getFirstChild(); node; node = Next(node, &sentence))
                if (const std::string name = node->getName(); name == "ph" || name == "diphone" || name == "break")
                    elements.push_back(node);
            // The graph lives on the stack of the handler, so work must not keep references to it
            // or to its layers.
            TGraph graph;
            graph.init(elements, &port, &m_voice, PAUSE_question);
            work(graph, port);
        });
    }

    TestRoot m_root;
    TestModules m_modules;
    TestModules::Handle m_work;
    FakeVoice m_voice;
};

// The phones of a sentence, "/" for a break.
std::string Phones(std::string_view ids, const std::string& attributes = "")
{
    std::string xml = "<s lang='en-us' " + attributes + ">";
    // One character stands for one phone, so ids are limited to a single digit. Phone 0 is also
    // marked as silent in the document, to match the fake voice.
    for (const char id : ids)
        xml += id == '/' ? "<break/>" : std::string("<ph id='") + id + (id == '0' ? "' sil='1'/>" : "'/>");
    return xml + "</s>";
}

// Phones "_" 0, "k" 1, "a" 2, "t" 3. The end of "a" was recorded twice: at once, and later by
// a higher and slower voice.
std::string ToyVoice(bool hasStandIns = false)
{
    using datakit::Unit;
    datakit::UnitVoice voice{.name = "v",
                             .phones = {{"_", datakit::kPhoneSilence}, {"k"}, {"a", datakit::kPhoneVowel | datakit::kPhoneVoiced}, {"t"}},
                             .stores = {{datakit::Bytes(4000)}}};
    // Numbers that follow each other mean recorded in one piece: that holds for 0 and 1 alone. The
    // gaps between 5, 10, 12, 14 and 16 make each of the others a separate recording. In the
    // document they appear one higher, as 1, 2, 6, 11, 13, 15 and 17.
    voice.units = {Unit{.left = 0, .right = 2, .end = 100, .number = 0, .f0End = 100, .rightDuration = 30},
                   Unit{.left = 2, .right = 0, .end = 100, .number = 1, .f0Start = 100, .leftDuration = 30},
                   Unit{.left = 2, .right = 0, .end = 100, .number = 5, .f0Start = 200, .leftDuration = 60},
                   Unit{.left = 0, .right = 1, .end = 100, .number = 10},
                   Unit{.left = 1, .right = 2, .end = 100, .number = 12},
                   Unit{.left = 2, .right = 3, .end = 100, .number = 14},
                   Unit{.left = 3, .right = 0, .end = 100, .number = 16}};
    // Without this file the voice has nothing to replace a missing diphone with, and the layer
    // stays empty.
    if (hasStandIns)
    {
        const std::string_view text = "en-us custom 3 a sil sp 0 1 1 1 0 0 1 0 0 0 1 1 1 0 0 1 0 0 0 1 1 1 0 0 1 0 0";
        const auto bytes = std::as_bytes(std::span(text));
        voice.files = {{"phonedist", {bytes.begin(), bytes.end()}}};
    }
    return TestVoice(voice);
}

}

TEST_F(Lattice, FollowsThePhones)
{
    const std::string given = "<s><ph id='1' partOfNextDiphone='0'/><diphone/><ph id='2' partOfPreviousDiphone='0'/><ph id='3'/></s>";
    // Just the cases with the phones 5 and 6 meet this pair. The voice has no units here, which
    // doesn't matter, as the graph is built but not searched.
    m_voice.missing = {5, 6};
    struct Case { const char* why; std::string xml; const char* layers; };
    // Two phones without pauses make three layers, because an open half remains at either end.
    // With pauses at the ends the layers lie between the phones only, so four phones make three as
    // well.
    for (const Case& c : {Case{"pauses around", Phones("0120"), "0-1 1-2 2-0"},
                          {"no pauses", Phones("12"), ".-1 1-2 2-."},
                          {"a break cuts", Phones("1/2"), ".-1 1-. .-2 2-."},
                          {"also behind a pause", Phones("0/"), "0-."},
                          {"sound cuts", "<s><ph id='1'/><audio><ph id='2'/></audio><ph id='3'/></s>", ".-1 1-. .-2 2-. .-3 3-."},
                          {"and hides pauses", "<s><ph id='0' sil='1'/><audio><ph id='2'/><break/></audio></s>", ".-2 2-."},
                          {"a diphone with its phones", given, ".-1 1-2D 2-3 3-."},
                          {"a diphone alone", "<s><ph id='1'/><diphone/><ph id='2'/></s>", ".-1 .-.D .-2 2-."},
                          {"stand-ins for a missing one", Phones("0560"), "0-5 5-6r 5-6l 6-0"},
                          {"none for a given unit", "<s><ph id='5' partOfNextDiphone='0'/><diphone unitid='1'/><ph id='6' partOfPreviousDiphone='0'/></s>", ".-5 6-."}})
        Search(c.xml, [&c](const TGraph& graph, IPort&) { EXPECT_EQ(Describe(graph), c.layers) << c.why; });
}

TEST_F(Lattice, ReadsWhatIsAskedFor)
{
    const std::string xml =
        "<s wDomain='0.3*' exclude='3, 7;x12' alt='9' pruning='-3' domain='a;; +-b' type='comma'>"
        "<ph id='70004' we='True' lf0_end_mean='5.0' l='8' sil='0' sp='1'/><emphasis level='Strong'><ph id='-1' ws='1' se='1'/></emphasis>"
        "<w type='x'><ph id=' 5' wJF0='2' sil='1'/></w><ph id='0' sil='1'/></s>";
    // Four units for each diphone, which is the figure that alt='9' is cut down to below.
    m_voice.units.resize(4);
    Search(xml, [](const TGraph& graph, IPort&) {
        // Four phones give the root and four layers: an open start, and one for each pair. The
        // test stops here if that fails, since the lines below reach into the layers by position.
        ASSERT_EQ(graph.layers.size(), 5u);
        const TGraphLayer &first = graph.layers[1], &second = graph.layers[2], &third = graph.layers[3];
        // 70004 doesn't fit into 16 bits, and what remains is 70004 - 65536 = 4468.
        EXPECT_EQ(second.target.leftPhone, 4468) << "16 bits";
        EXPECT_EQ(second.target.rightPhone, kNoPhone);
        EXPECT_EQ(third.target.rightPhone, 0) << "blanks aren't skipped";
        EXPECT_EQ(second.target.leftContext, 8);
        EXPECT_EQ(first.target.rightRightContext, 0);
        EXPECT_TRUE(second.target.wordBoundary);
        EXPECT_FALSE(second.target.syllableBoundary);
        EXPECT_TRUE(second.target.prosodic[TProsodicInfo::kSp]);
        EXPECT_EQ(second.target.lf0MidMean, 2.5f);
        EXPECT_EQ(third.target.emphasis, 3u);
        EXPECT_TRUE(third.target.emphasisChanged);
        EXPECT_FALSE(second.target.emphasisChanged);
        EXPECT_TRUE(second.target.weights.domainStar);
        EXPECT_EQ(second.target.weights.wDomain, 0.3f);
        // The weight stands at the third phone and reaches the layer that begins with it. The
        // layer that ends with it keeps the default, as the next line shows.
        EXPECT_EQ(graph.layers[4].target.weights.wJF0, 2);
        EXPECT_EQ(third.target.weights.wJF0, 0.6f);
        // Checked first because the next line reads through it.
        ASSERT_TRUE(second.excluded);
        // The numbers are each one less than in the document, 3, 7 and 12, and the letter before
        // 12 is passed over.
        EXPECT_EQ(*second.excluded, (std::set<std::uint32_t>{2, 6, 11}));
        EXPECT_EQ(second.excluded, third.excluded) << "a long list is kept once";
        EXPECT_EQ(second.alternative, 4) << "there are no more units";
        EXPECT_EQ(third.pauseType, PAUSE_none) << "nothing is known of the phrase";
        EXPECT_EQ(graph.layers[4].pauseType, PAUSE_question) << "the type of the sentence element doesn't count";
        // A negative limit isn't taken over; 50 is used in its place.
        EXPECT_EQ(graph.options.pruning, 50);
        EXPECT_EQ(graph.options.domainCosts, (std::map<std::uint16_t, float>{{0, 100.0f}})) << "the last item counts";
        EXPECT_EQ(graph.options.defaultDomainCost, 1);
    });
}

// One layer of units by their costs. They count half.
TEST_F(Lattice, KeepsTheBestUnits)
{
    struct Case { const char* why; std::vector<FakeVoice::Unit> units; const char* phones; const char* options; const char* kept; };
    // The layer looked at follows the root, so no way before it adds to the costs and the total is
    // half the unit's own cost. Units of 6, 2, 4 and 10 become 3, 1, 2 and 5, and with a limit of
    // 2 those of 1 and 2 stay. Odd numbers keep units from following each other in the recording.
    // The excluded unit gets 1e10 on top, half of which is 5e+09.
    for (const Case& c : {Case{"the cheapest first", {{1, 6}, {3, 2}, {5, 4}, {7, 10}}, "1", "pruning='2'", "3:1 5:2 "},
                          {"four times as many at a pause", {{1, 6}, {3, 2}, {5, 4}, {7, 10}, {9, 12}}, "01", "pruning='1'", "3:1 5:2 1:3 7:5 "},
                          {"of equal ones the later first", {{1, 2}, {3, 2}, {5, 2}}, "1", "pruning='2'", "5:1 3:1 "},
                          {"all that cost nothing", {{1, 0}, {3, 0}, {5, 0}}, "1", "pruning='1'", "5:0 3:0 1:0 "},
                          {"normalised", {{1, 4}, {3, 8}}, "1", "NormalizeTargetCost='1'", "1:0.25 3:0.75 "},
                          {"normalised from less", {{1, 1}, {3, 3}}, "1", "NormalizeTargetCost='1'", "1:0 3:0.5 "},
                          {"excluded", {{1, 4}, {3, 8}}, "1", "exclude='2'", "3:4 1:5e+09 "}})
    {
        m_voice.units = c.units;
        // The attributes are set on the sentence and the options are read when the graph is built,
        // so each case needs a graph of its own.
        Search(Phones(c.phones, c.options), [&c](TGraph& graph, IPort& port) {
            // Stops the case if the search was broken off, since the layer might then be empty.
            ASSERT_TRUE(graph.process(&port));
            EXPECT_EQ(Costs(graph.layers[1]), c.kept) << c.why;
        });
    }
}

TEST_F(Lattice, FindsAWayWhateverItCosts)
{
    // Gives the chosen numbers, one for each layer. Five phones with open ends make six layers,
    // and a digit and a blank for each make 12 characters, the length checked below where just the
    // existence of a way matters.
    const auto way = [this](const std::string& options) {
        std::string numbers;
        Search(Phones("12121", options), [&](TGraph& graph, IPort& port) {
            ASSERT_TRUE(graph.process(&port));
            graph.updateXML();
            for (std::size_t i = 1; i < graph.layers.size(); ++i)
                numbers += graph.layers[i].diphoneNode->getAttribute("unitid2", "-") + std::string(" ");
        });
        return numbers;
    };
    // No number follows another, so every step needs a cut and none gets an advantage from the
    // recording.
    m_voice.units = {{4, 1}, {6, 2}, {8, 1.5}};
    // The unit with number 4 is the cheapest everywhere and is written as 5.
    EXPECT_EQ(way(""), "5 5 5 5 5 5 ");
    // All three units are excluded, yet that only makes them dear, so a way still comes out.
    EXPECT_EQ(way("exclude='5 7 9'").size(), 12u) << "no unit is left";
    // After one round the unit numbered 4 costs more by wExclude, and the next cheapest is 8 with
    // 1.5 against 2, written as 9.
    EXPECT_EQ(way("alt='1'"), "9 9 9 9 9 9 ");
    // The wish is cut down to what the voice has, or the search would be repeated a billion times.
    EXPECT_EQ(way("alt='1000000000'").size(), 12u);
    // Values that would overflow, turn the order round or make comparisons fail. Just the length
    // counts, as the choice has no meaning with such weights.
    for (const char* weight : {"WTarget", "WJoin", "bPenalty", "wExclude"})
        for (const char* value : {"1e38", "-1e38", "nan", "inf"})
            EXPECT_EQ(way(std::string("alt='1' exclude='5' ") + weight + "='" + value + "'").size(), 12u) << weight << value;
    // Bad costs from the voice itself: both end up as the highest cost, so the units are equally
    // bad but still usable.
    m_voice.units = {{4, std::numeric_limits<float>::quiet_NaN()}, {6, std::numeric_limits<float>::infinity()}};
    EXPECT_EQ(way("").size(), 12u);
    m_voice.units.clear();
    // Each layer is dropped for want of units, so nothing is written and the search must still end
    // properly.
    EXPECT_EQ(way(""), "");
}

TEST_F(Lattice, ChoosesUnitsOfAVoice)
{
    // The path carries the name that Run sets as the voice of the port, so that the module finds
    // this file.
    const TestRoot root({{"data/voices/v.vbk", ToyVoice()}});
    UnitSel::TUnitSel module;
    const auto choose = [&](const std::string& xml, std::initializer_list<const char*> attributes) {
        std::string text;
        Run(xml, [&](INode& sentence, IPort& port) {
            module.handle(&sentence, &port);
            // Collects the attributes from the document itself, after the module has written them.
            // A missing attribute shows as "-", and a bar ends each unit.
            for (INode* unit = Find("diphone", &sentence, &sentence); unit; unit = Find("diphone", Next(unit, &sentence), &sentence))
            {
                for (const char* name : attributes)
                    text += (text.empty() || text.back() == '|' ? "" : " ") + std::string(unit->getAttribute(name, "-"));
                text += '|';
            }
        });
        return text;
    };
    const std::string debug = "writeDebugXML='1' ";
    // One unit for two layers: the voice has none for the open end behind the last phone, so that
    // layer is dropped.
    EXPECT_EQ(choose(Phones("02", debug), {"unitid2", "phonemes", "costTarget", "left_alphabet"}), "1 _a 0.291 -|");
    // The units numbered 0 and 1 were recorded in one piece, so the join is free and both have the
    // same colour.
    EXPECT_EQ(choose(Phones("020", debug), {"unitid2", "costJoin", "color"}), "1 0.000 red|2 0.000 red|") << "recorded together";
    // Excluding 2 rules out the natural continuation, and 6 is taken across a cut: a join cost
    // appears and the colour changes. nl is still 2, because the excluded unit stays in the list,
    // merely behind the other one.
    EXPECT_EQ(choose(Phones("020", debug + "exclude='2'"), {"unitid2", "costJoin", "color", "li", "nl", "ni"}),
              "1 0.000 red 0 1 1|6 0.779 green 0 2 2|")
        << "pitch and pace differ";
    // The same change of unit, this time because the phone asks for an alternative: 2 is found
    // first and then made dearer.
    EXPECT_EQ(choose("<s lang='en'><ph id='0' sil='1'/><ph id='2' alt='1'/><ph id='0' sil='1'/></s>", {"unitid2"}), "1|6|");
    EXPECT_EQ(choose("<s lang='en'><ph id='0' sil='1' partOfNextDiphone='0'/><diphone unitid='4'/><ph id='2' partOfPreviousDiphone='0'/></s>",
                     {"unitid", "unitid2"}),
              "4 6|")
        << "the document's own choice";
    // The voice has a single recording for each of these diphones, so excluding them changes
    // nothing.
    EXPECT_EQ(choose(Phones("01230", "exclude='11 13 15 17'"), {"unitid2"}), "11|13|15|17|");
    EXPECT_EQ(choose("<s lang='en'></s>", {"unitid"}), "");

    // Beside a break half a phone is left, for which a similar diphone is cut.
    EXPECT_EQ(choose(Phones("02/20"), {"unitid2"}), "1|2|") << "the voice knows none";
    // The second voice has the same name and path, so the first must be unloaded or it would be
    // used again.
    unloadAllDiphoneDB();
    const TestRoot other({{"data/voices/v.vbk", ToyVoice(true)}});
    // Now the two halves beside the break are filled too. The second unit loses its right part and
    // the third its left part, while the outer ones are used whole.
    EXPECT_EQ(choose(Phones("02/20"), {"unitid2", "trim_left", "trim_right"}), "1 - -|2 - 1|1 1 -|2 - -|");
}

TEST_F(Lattice, ShowsTheSearch)
{
    m_voice.units = {{4, 2}};
    // One phone without pauses gives two layers, before and behind it. Each unit costs half of 2,
    // and as no pause sets the sum back, the second node stands at 2.
    Search(Phones("1"), [](TGraph& graph, IPort& port) {
        ASSERT_TRUE(graph.process(&port));
        std::ostringstream text;
        graph.writeXMLGraph(text);
        // The phones have no names in the fake voice, so the names are empty. The first node has
        // no best_prev_instance, because only the blank root lies before it.
        EXPECT_EQ(text.str(), "<?xml version=\"1.0\" encoding=\"WINDOWS-1253\"?>\n<graph>\n"
                              "<layer diphone = \"\" lc=\"\" rc=\"\" llc=\"\" rrc=\"\" size=\"1\">\n"
                              "<node instance = \"4\" cost = \"1\" db = \"0\" debugInfo = \"\" costJoin = \"0\" costTarget = \"1\" />\n"
                              "</layer>\n<layer diphone = \"\" lc=\"\" rc=\"\" llc=\"\" rrc=\"\" size=\"1\">\n"
                              "<node instance = \"4\" best_prev_instance = \"4\" cost = \"2\" db = \"0\" debugInfo = \"\" costJoin = \"0\" costTarget = \"1\" />\n"
                              "</layer>\n</graph>\n");
    });
}
