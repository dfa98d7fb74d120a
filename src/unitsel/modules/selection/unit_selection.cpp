/*
 * Runs the unit search over one sentence. It gathers the elements that the graph is built from in
 * document order, sets up the graph with the voice and the kind of sentence, and writes the result
 * back only when the search succeeded.
 */
#include "unitsel/modules/modules.h"

#include "unitsel/modules/attributes.h"
#include "unitsel/modules/selection/lattice.h"
#include "unitsel/service/xml/node_walk.h"

#include <algorithm>

namespace qlv::unitsel::UnitSel {
namespace {

// An unknown type counts as affirmative.
PauseType TypeOf(const INode& sentence)
{
    constexpr std::pair<const char*, PauseType> kTypes[] = {
        {"exclamation", PAUSE_exclamation}, {"comma", PAUSE_comma}, {"question", PAUSE_question}, {"whquestion", PAUSE_whquestion}};
    const char* const type = getAttribute(&sentence, "type");
    const auto* const known = std::ranges::find_if(kTypes, [type](const auto& t) { return utils::xstring::compareIString(type, t.first) == 0; });
    return known == std::end(kTypes) ? PAUSE_affirmative : known->second;
}

}

void TUnitSel::handle(INode* sentence, IPort* port)
{
    std::vector<INode*> elements;
    for (INode* node = sentence; node; node = Next(node, sentence))
        for (const char* name : {"diphone", "ph", "break"})
            if (utils::xstring::equals(node->getName(), name))
                elements.push_back(node);
    IDiphoneDB* const voice = elements.empty() ? nullptr : port->getDiphoneDB(sentence);
    if (!voice)
        return;
    TGraph graph;
    graph.init(elements, port, voice, TypeOf(*sentence));
    // The port is asked after the search; if it refuses by then, the XML stays as it was.
    if (graph.process(port) && port->canProcess(nullptr))
        graph.updateXML();
}

}
