// Tells which units were chosen: the sentence document for whoever speaks it, and a graph of
// the whole search for whoever looks into it.
#include "unitsel/modules/attributes.h"
#include "unitsel/modules/selection/lattice.h"
#include "unitsel/service/languages.h"
#include "util/numbers.h"

#include <ostream>
#include <string>

namespace qlv::unitsel::UnitSel {
namespace {

// An unknown phone becomes an empty string, since building a std::string from a null pointer is
// undefined and the callers here join names or take c_str() of them.
std::string NameOf(IDiphoneDB& voice, std::uint16_t phone)
{
    const char* const name = voice.getPhoneName(phone);
    return name ? name : "";
}

// The text returned may lie in the local buffer, so it is copied into a string before the buffer
// goes out of scope. Null becomes empty text.
std::string DebugInfoOf(IInstanceDelegator& units, void* instance)
{
    char buffer[IInstanceDelegator::kDebugInfoSize] = "";
    const char* const info = units.debugInfo(instance, buffer);
    return info ? info : "";
}

// The place for a diphone that the document doesn't hold yet: between its phones.
INode* AddDiphone(INode* left, INode* right)
{
    // The right phone is preferred as the anchor, with the new element put before it; at an open
    // end on the right it goes behind the left phone. With neither phone, or a phone without
    // parent, there is no place and the caller gets null.
    INode* const phone = right ? right : left;
    INode* const parent = phone ? phone->getParent() : nullptr;
    if (!parent)
        return nullptr;
    INode* const diphone = parent->createNode("diphone");
    return right ? parent->insertBefore(diphone, right) : parent->insertAfter(diphone, left);
}

// Enough for text between double quotes, where XML lets an apostrophe or a greater-than sign stand
// as it is. Other bytes pass through unchanged, without any conversion of their encoding.
std::string Escaped(const std::string& text)
{
    std::string escaped;
    for (const char c : text)
        switch (c)
        {
        case '"': escaped += "&quot;"; break;
        case '&': escaped += "&amp;"; break;
        case '<': escaped += "&lt;"; break;
        default: escaped += c;
        }
    return escaped;
}

}

void TGraphLayer::updateXML(std::uint32_t index, const TGraphOptions& options)
{
    // The element is remembered in the layer, so a second update writes to the same one and
    // doesn't add another.
    if (!diphoneNode)
        diphoneNode = AddDiphone(leftPh, rightPh);
    // The index check also covers a layer without units, for which BestWay gives 0.
    if (!diphoneNode || index >= nodes.size())
        return;
    const TGraphNode& unit = nodes[index];
    INode* const out = diphoneNode;
    setAttribute(out, "unitid", delegator->getId(unit.instance));
    // Unit numbers in the document count from one more than id2, the same way the exclude
    // attribute is read. The unit with id2 5 is written as 6, and exclude='6' then means that
    // unit.
    setAttribute(out, "unitid2", unit.id2 + 1);
    if (target.freeLeftPhone)
        setAttribute(out, "trim_left", true);
    if (target.freeRightPhone)
        setAttribute(out, "trim_right", true);
    if (!options.writeDebugXML)
        return;

    constexpr const char* kColours[] = {"red", "green", "blue"};  // another one behind each join
    const std::string left = target.leftPhoneRec.name, right = target.rightPhoneRec.name;
    const std::uint16_t domain = delegator->getDomainId(unit.instance);
    setAttribute(out, "lph", left.c_str());
    setAttribute(out, "rph", right.c_str());
    setAttribute(out, "left_alphabet", alphabetIDToString(target.leftPhoneRec.alphabet));
    setAttribute(out, "right_alphabet", alphabetIDToString(target.rightPhoneRec.alphabet));
    // A half that is cut off isn't named: with the phones "_" and "a" a whole unit gives "_a", one
    // with a free right phone "_", one with a free left phone "a".
    setAttribute(out, "phonemes", (target.freeRightPhone ? left : target.freeLeftPhone ? right : left + right).c_str());
    setAttribute(out, "li", index);
    // nl counts the units that were kept, ni those the voice has for this diphone. They differ
    // when the search pruned units or passed over unusable ones.
    setAttribute(out, "nl", nodes.size());
    setAttribute(out, "ni", target.instanceCount);
    setAttribute(out, "db", delegator->getStorageId(unit.instance));
    setAttribute(out, "dm", domain);
    if (const char* const name = db->getDomainName(domain))
        setAttribute(out, "domain", name);
    // joinCount grows by one at each cut along the way, so units recorded in one piece share a
    // colour: 0 is red, 1 green, 2 blue, and 3 red again.
    setAttribute(out, "color", kColours[unit.joinCount % 3]);
    setAttribute(out, "tg", delegator->getSentenceId(unit.instance));
    TInstanceData data;
    if (db->getInstance(unit.instance, data))
    {
        // These are the phones around the unit in its recording, not those the sentence asks for.
        // On a side that is trimmed they would tell nothing about the sound that is used, so they
        // are left out.
        if (!target.freeLeftPhone)
            setAttribute(out, "lc", NameOf(*db, data.leftContext).c_str());
        if (!target.freeRightPhone)
            setAttribute(out, "rc", NameOf(*db, data.rightContext).c_str());
        if (!target.freeLeftPhone)
            setAttribute(out, "llc", NameOf(*db, data.leftLeftContext).c_str());
        if (!target.freeRightPhone)
            setAttribute(out, "rrc", NameOf(*db, data.rightRightContext).c_str());
    }
    setAttribute(out, "debugInfo", DebugInfoOf(*delegator, unit.instance).c_str());
    setAttribute(out, "cost", unit.cost, 3);
    setAttribute(out, "costJoin", unit.joinCost, 3);
    setAttribute(out, "costTarget", unit.targetCost, 3);
}

// Needs a finished search, since BestWay reads the nodes and their links. Layer 0 is the root and
// has no element; with three layers the loop takes 2, then 1.
void TGraph::updateXML()
{
    const std::vector<std::uint32_t> way = BestWay();
    for (std::size_t i = layers.size(); i-- > 1;)
        layers[i].updateXML(way[i], options);
}

// Shows the units that were kept in each layer, chosen or not. The root layer is passed over, so
// the first layer written has no predecessors to name.
void TGraph::writeXMLGraph(std::ostream& out) const
{
    out << "<?xml version=\"1.0\" encoding=\"WINDOWS-1253\"?>" << std::endl << "<graph>" << std::endl;
    for (std::size_t i = 1; i < layers.size(); ++i)
        writeXMLLayer(out, i);
    out << "</graph>" << std::endl;
}

void TGraph::writeXMLLayer(std::ostream& out, std::size_t layer) const
{
    const TTargetData& target = layers[layer].target;
    const auto name = [this](std::uint16_t phone) { return Escaped(NameOf(*db, phone)); };
    // The contexts written here are those the sentence asks for; those of the nodes come from the
    // recordings. Comparing both shows why a unit fits well or badly.
    if (layers[layer].isStart)
        out << "<layer diphone = \"root\">" << std::endl;
    else
        out << "<layer diphone = \"" << name(target.leftPhone) << name(target.rightPhone) << "\" lc=\"" << name(target.leftContext)
            << "\" rc=\"" << name(target.rightContext) << "\" llc=\"" << name(target.leftLeftContext) << "\" rrc=\""
            << name(target.rightRightContext) << "\" size=\"" << layers[layer].nodes.size() << "\">" << std::endl;
    for (std::size_t i = 0; i < layers[layer].nodes.size(); ++i)
        writeXMLNode(out, i, layer);
    out << "</layer>" << std::endl;
}

void TGraph::writeXMLNode(std::ostream& out, std::size_t index, std::size_t layer) const
{
    const TGraphNode& node = layers[layer].nodes[index];
    const auto number = [](float value) { return util::WriteShort(value); };
    out << "<node";
    // This is id2 as it stands, one less than unitid2 in the sentence document: a unit shown here
    // as 4 is 5 there.
    if (node.instance)
        out << " instance = \"" << node.id2 << '"';
    // bestPrev is a position in the nodes of the layer before, so it can be read just as long as
    // that layer keeps its order. The blank node of the root has no instance and isn't named.
    if (layer > 0 && node.bestPrev >= 0)
        if (const TGraphNode& before = layers[layer - 1].nodes[static_cast<std::size_t>(node.bestPrev)]; before.instance)
            out << " best_prev_instance = \"" << before.id2 << '"';
    out << " cost = \"" << number(node.cost) << '"';
    if (node.instance)
    {
        IInstanceDelegator& units = *db->getInstanceDelegator();
        out << " db = \"" << units.getStorageId(node.instance) << "\" debugInfo = \"" << Escaped(DebugInfoOf(units, node.instance)) << '"';
        const auto name = [this](std::uint16_t phone) { return Escaped(NameOf(*db, phone)); };
        // If the voice can't describe the unit, its contexts are left out but the costs still
        // follow.
        if (TInstanceData data; db->getInstance(node.instance, data))
            out << " lc=\"" << name(data.leftContext) << "\" rc=\"" << name(data.rightContext) << "\" llc=\"" << name(data.leftLeftContext)
                << "\" rrc=\"" << name(data.rightRightContext) << '"';
        out << " costJoin = \"" << number(node.joinCost) << "\" costTarget = \"" << number(node.targetCost) << '"';
    }
    out << " />" << std::endl;
}

// Hands over the target with the kept units as one array and its length, for every layer but the
// root, which stands for no diphone.
void TGraph::writeDiphInstLog(IDiphoneDB* voice)
{
    for (std::size_t i = 1; i < layers.size(); ++i)
        voice->log(&layers[i].target, layers[i].nodes.data(), static_cast<std::uint32_t>(layers[i].nodes.size()), 0);
}

}
