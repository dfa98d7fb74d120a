// The units that could speak a sentence, and the search for those that fit best.
//
// Each layer stands for one diphone of the sentence and holds units that were recorded of
// it. A way through the layers costs what its units differ from what the sentence asks for,
// and what they differ from each other where they meet.
//
//     TGraph graph;
//     graph.init(elements, port, voice, PAUSE_affirmative);  // lattice_layers.cpp
//     if (graph.process(port))                               // lattice_search.cpp
//         graph.updateXML();                                 // lattice_results.cpp
//
// layer_options.cpp reads what the sentence and the request say about a layer.
#pragma once

#include "unitsel/modules/units.h"

#include <cstdint>
#include <iosfwd>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

namespace qlv::unitsel {

class IPort;

}

namespace qlv::unitsel::UnitSel {

constexpr std::uint32_t kNoUnit = 0xFFFFFFFF;

// A unit in its layer, with the best way that leads to it.
struct TGraphNode
{
    float cost = 0;              // of that way, this unit included
    std::int32_t bestPrev = 0;   // the unit before, by its place in that layer; -1 for none
    void* instance = nullptr;
    std::uint32_t id2 = 0;       // the unit recorded just behind it has the next one
    bool canBreakLeft = true;
    bool canBreakRight = true;
    float joinCost = 0;
    float targetCost = 0;
    std::int32_t joinCount = 0;  // joins of units that weren't recorded one after the other
    bool contiguous = false;     // with bestPrev there is no such join
};

struct TGraphOptions
{
    std::int32_t pruning = 10;   // units that a layer keeps
    bool writeDebugXML = false;  // tell in the document what was chosen, and why
    PauseType pauseType = PAUSE_affirmative;

    // What units of a domain cost more. Read from a list like "news;-sports"; without one
    // there are no costs.
    float defaultDomainCost = 0;
    std::string domain;
    std::map<std::uint16_t, float> domainCosts;

    void init(IPort* port, INode* node, IDiphoneDB* db);
    void setDomain(IPort* port, INode* node, IDiphoneDB* db);
    void setDomain(const char* text, IDiphoneDB* db);
};

// The lists of units that a request rules out ("exclude"). Each is read once: it may be long,
// and most layers have the same.
class CExclusions
{
public:
    using Units = std::shared_ptr<const std::set<std::uint32_t>>;  // by id2

    // The text must stay where it is.
    const Units& Read(const char* list);

private:
    std::map<const char*, Units> m_lists;
};

struct TGraphLayer
{
    // Each element may be null; the start layer has none.
    TGraphLayer(IPort* port, IDiphoneDB* db, INode* diphoneNode, INode* leftPh, INode* rightPh);

    void parseAttributes(CExclusions& exclusions);  // the target
    void parseOptions();     // weights, once the diphone is known

    // Fills the layer with the voice's units. Without a join search all of them follow the
    // best unit of `prev`.
    void process(TGraphLayer& prev, TGraphOptions& options, bool joinSearch);

    float calcTargetCost(TGraphNode& unit, const TGraphOptions& options) const;

    // Finds the best way to the unit. Joins that cost `bound` or more don't count.
    void calcBestJoinCost(const TGraphLayer& prev, TGraphNode& unit, float bound) const;
    std::uint32_t findBestNode() const;  // 0 in an empty layer

    void updateXML(std::uint32_t index, const TGraphOptions& options);

    IPort* port;
    IDiphoneDB* db;
    IInstanceDelegator* delegator;
    INode* diphoneNode;  // receives the choice
    INode* leftPh;
    INode* rightPh;
    INode* node;  // the first of these; options count for it

    std::uint16_t diphoneId = kNoDiphone;
    TTargetData target;
    std::vector<TGraphNode> nodes;  // the cheapest first
    bool isStart = false;
    std::uint32_t unitId = kNoUnit;            // the only one that the document allows
    CExclusions::Units excluded;               // null for none
    std::map<std::uint32_t, float> tried;      // what units of earlier searches cost more, by id2
    std::int32_t alternative = 0;              // how often to search again without the unit chosen
    PauseType pauseType = PAUSE_none;          // how the phrase ends that this diphone leads to
    std::map<std::uint32_t, std::int32_t> nodeIndexByInstance;  // the best nodes, by id2

private:
    bool BeginsInSilence() const { return target.leftInfo.silence; }
    TGraphNode MakeNode(void* instance) const;
    void AddUnits(const TGraphLayer& prev, const TGraphOptions& options, bool joinSearch);
    void Insert(const TGraphNode& unit, std::size_t limit);
    void IndexBestNodes();
    float PenaltyOfJoin(const TGraphLayer& prev, const TGraphNode& from, const TGraphNode& to) const;
};

struct TGraph
{
    // Makes the layers from the "ph", "diphone" and "break" elements of a sentence.
    void init(const std::vector<INode*>& elements, IPort* port, IDiphoneDB* db, PauseType type);

    // Searches them. False when the port was stopped: there is no result then.
    [[nodiscard]] bool process(IPort* port);

    // The same for some layers only; the first of them leads to the next one by its best unit.
    void processCluster(std::uint32_t first, std::uint32_t last);

    void updateXML();  // writes the units of the best way into the document

    // For whoever looks into the search.
    void writeXMLGraph(std::ostream& out) const;
    void writeXMLLayer(std::ostream& out, std::size_t layer) const;
    void writeXMLNode(std::ostream& out, std::size_t node, std::size_t layer) const;
    void writeDiphInstLog(IDiphoneDB* voice);

    std::vector<TGraphLayer> layers;  // the first one is the start and asks for nothing
    TGraphOptions options;
    IDiphoneDB* db = nullptr;
    PauseType pauseType = PAUSE_affirmative;

private:
    void SplitMissing();
    void CompleteContexts();
    void SetPhraseEnds();
    void Begin();
    std::vector<std::uint32_t> BestWay() const;  // the node of each layer
};

}
