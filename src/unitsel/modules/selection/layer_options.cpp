/*
 * Fills one layer of the unit search, and the options of the whole graph, from XML elements and
 * the request's parameters. The constructor picks the element at which parameters are looked up,
 * parseAttributes copies what the phones say into the target, and parseOptions then lays
 * parameters over the weights. That order matters, since parseOptions caps the alternative that
 * parseAttributes has read; it also needs the left phone's record and the instance count in the
 * target beforehand. One CExclusions passed to several layers parses the same list of excluded
 * units once.
 */
#include "unitsel/modules/attributes.h"
#include "unitsel/modules/selection/lattice.h"
#include "unitsel/service/port.h"

#include <algorithm>
#include <string_view>

namespace qlv::unitsel::UnitSel {
namespace {

using utils::xstring::compareIString;
using Weights = TDiphoneCostWeights;

// Far above the 1 that an unlisted domain costs at most, so by this cost an unwanted domain loses
// to an unlisted one.
constexpr float kUnwantedDomain = 100;

// Pairs a parameter's name with the weight it sets. The pointer to member lets one loop in
// parseOptions serve a whole table, so a further weight of the same type needs just one more row.
template<class T>
struct Option
{
    const char* name;
    T Weights::*field;
};
// "wDomain" stands here for its number; parseOptions reads the same parameter once more as text,
// to look for a closing "*".
constexpr Option<float> kFloats[] = {
    {"wJSpectral", &Weights::wJSpectral}, {"wJF0", &Weights::wJF0},           {"wTContext", &Weights::wTContext},
    {"wTDur", &Weights::wTDur},           {"wTPDur", &Weights::wTPDur},       {"wTPF0", &Weights::wTPF0},
    {"wTF0", &Weights::wTF0},             {"WTarget", &Weights::WTarget},     {"WJoin", &Weights::WJoin},
    {"wExternal", &Weights::wExternal},   {"externalJoinCostWeight", &Weights::externalJoinCostWeight},
    {"bPenalty", &Weights::bPenalty},     {"bvPenalty", &Weights::bvPenalty}, {"lvPenalty", &Weights::lvPenalty},
    {"bbPenalty", &Weights::bbPenalty},   {"wbPenalty", &Weights::wbPenalty}, {"nwbPenalty", &Weights::nwbPenalty},
    {"sbPenalty", &Weights::sbPenalty},   {"wDomain", &Weights::wDomain},     {"edi", &Weights::edi},
    {"wEmphasis", &Weights::wEmphasis},   {"wExclude", &Weights::wExclude},   {"wRand", &Weights::wRand},
};
constexpr Option<bool> kFlags[] = {
    {"includeDeprecated", &Weights::includeDeprecated},
    {"NormalizeTargetCost", &Weights::NormalizeTargetCost},
    {"xjc", &Weights::xjc},
};

std::uint32_t EmphasisOf(const INode& node)
{
    constexpr std::uint32_t kNone = 0, kReduced = 1, kModerate = 2, kStrong = 3;

    const INode* const emphasis = node.getAncestor("emphasis");
    if (!emphasis)
        return kNone;
    const char* const level = getAttribute(emphasis, "level");
    // A level that is none of the three named here counts as moderate, so it still differs from
    // having no emphasis.
    return compareIString(level, "none") == 0      ? kNone
           : compareIString(level, "reduced") == 0 ? kReduced
           : compareIString(level, "strong") == 0  ? kStrong
                                                   : kModerate;
}

}

// The diphone's element goes before the left phone's, and that one before the right phone's. With
// none of the three, node stays null and parseAttributes does nothing.
TGraphLayer::TGraphLayer(IPort* itsPort, IDiphoneDB* voice, INode* diphone, INode* left, INode* right)
    : port(itsPort), db(voice), delegator(voice ? voice->getInstanceDelegator() : nullptr), diphoneNode(diphone), leftPh(left),
      rightPh(right), node(diphone ? diphone : left ? left : right)
{
}

const CExclusions::Units& CExclusions::Read(const char* list)
{
    // Any digits are a unit's number, counted from 1 as the document names the units chosen.
    constexpr std::string_view kDigits = "0123456789";

    // A reference to the entry itself, so what is parsed below stays for the next call. An absent
    // list leaves its entry null, while a list without digits gives an empty set.
    Units& units = m_lists[list];
    if (!list || units)
        return units;
    std::set<std::uint32_t> numbers;
    // Each round skips to the next digit and ends when none is left. std::min turns npos into the
    // end of the view, which substr and remove_prefix accept.
    for (std::string_view rest = list; (rest = rest.substr(std::min(rest.find_first_of(kDigits), rest.size()))) != "";)
    {
        // "3, 7" gives the set {2, 6}, as units are counted from 0 inside. Parsing may start at
        // rest.data() because rest is a tail of the null-terminated list.
        numbers.insert(static_cast<std::uint32_t>(utils::xstring::parseSignedInt(rest.data())) - 1);
        rest.remove_prefix(std::min(rest.find_first_not_of(kDigits), rest.size()));
    }
    return units = std::make_shared<const std::set<std::uint32_t>>(std::move(numbers));
}

void TGraphLayer::parseAttributes(CExclusions& exclusions)
{
    if (!node)
        return;
    // Attributes that aren't there get neutral values from these helpers: kNoPhone, false or 0.
    const auto phone = [](const INode* ph, const char* name) { return static_cast<std::uint16_t>(getAttribute(ph, name, int{kNoPhone})); };
    const auto isSet = [](const INode* ph, const char* name) { return getAttribute(ph, name, false); };
    const auto predicted = [](const INode* ph, const char* name) { return getAttribute(ph, name, 0.0f); };
    // The target runs from the middle of the left phone to the middle of the right one. Where they
    // meet both have a prediction, so the mean is taken: an end of 5.0 and a start of 5.2 give
    // 5.1.
    const auto between = [&](const char* end, const char* start) { return (predicted(leftPh, end) + predicted(rightPh, start)) / 2; };

    target.leftPhone = phone(leftPh, "id");
    target.rightPhone = phone(rightPh, "id");
    target.leftContext = phone(leftPh, "l");
    target.leftLeftContext = phone(leftPh, "ll");
    target.rightContext = phone(rightPh, "r");
    target.rightRightContext = phone(rightPh, "rr");
    // Both sides must agree: the left phone ends a word and the right one begins one.
    target.wordBoundary = isSet(leftPh, "we") && isSet(rightPh, "ws");
    target.syllableBoundary = isSet(leftPh, "se") && isSet(rightPh, "ss");
    target.prosodic.Set(TProsodicInfo::kSp, isSet(leftPh, "sp"));

    target.leftDurMean = predicted(leftPh, "duration_mean");
    target.leftDurVari = predicted(leftPh, "duration_vari");
    target.rightDurMean = predicted(rightPh, "duration_mean");
    target.rightDurVari = predicted(rightPh, "duration_vari");
    target.lf0StartMean = predicted(leftPh, "lf0_mid_mean");
    target.lf0StartVari = predicted(leftPh, "lf0_mid_vari");
    target.lf0MidMean = between("lf0_end_mean", "lf0_start_mean");
    target.lf0MidVari = between("lf0_end_vari", "lf0_start_vari");
    target.lf0EndMean = predicted(rightPh, "lf0_mid_mean");
    target.lf0EndVari = predicted(rightPh, "lf0_mid_vari");

    // Any negative number is treated like an absent one and becomes kNoUnit.
    const int unit = getAttribute(diphoneNode, "unitid", -1);
    unitId = unit < 0 ? kNoUnit : static_cast<std::uint32_t>(unit);
    alternative = port->getIntParameter("alt", node, 0);
    target.emphasis = EmphasisOf(*node);
    excluded = exclusions.Read(port->getStringParameter("exclude", node, nullptr));
}

void TGraphLayer::parseOptions()
{
    Weights& weights = target.weights;
    // The present weight is the default, so a parameter that isn't given changes nothing.
    for (const auto& [name, field] : kFloats)
        weights.*field = port->getFloatParameter(name, node, weights.*field);
    for (const auto& [name, field] : kFlags)
        weights.*field = port->getBoolParameter(name, node, weights.*field);
    weights.ExpCosts = static_cast<std::uint32_t>(port->getIntParameter("ExpCosts", node, static_cast<int>(weights.ExpCosts)));
    // Empty text leaves domainStar as it was; "2*" sets it and "2" clears it.
    if (const std::string_view domain = port->getStringParameter("wDomain", node, ""); !domain.empty())
        weights.domainStar = domain.ends_with('*');
    // Must follow the loop over kFloats: that loop sets the general bPenalty, and the one named
    // after the left phone, such as "a_bPenalty" for "a", replaces it.
    weights.bPenalty = port->getFloatParameter((target.leftPhoneRec.name + "_bPenalty").c_str(), node, weights.bPenalty);

    // Once each unit was left out, further searches bring nothing new.
    alternative = static_cast<std::int32_t>(std::min<std::int64_t>(alternative, target.instanceCount));
}

void TGraphOptions::init(IPort* port, INode* node, IDiphoneDB* voice)
{
    constexpr int kDefaultPruning = 50, kNoPruning = 1'000'000;

    pruning = port->getIntParameter("pruning", node, pruning);
    // 0 and negative numbers give 50, and 2,000,000 gives 1,000,000.
    pruning = pruning <= 0 ? kDefaultPruning : std::min(pruning, kNoPruning);
    writeDebugXML = port->getBoolParameter("writeDebugXML", node, writeDebugXML);
    setDomain(port, node, voice);
}

void TGraphOptions::setDomain(IPort* port, INode* node, IDiphoneDB* voice)
{
    // No "domain" gives an empty text, which clears what an earlier list has set.
    const char* const list = port ? port->getStringParameter("domain", node, nullptr) : nullptr;
    setDomain(list ? list : "", voice);
}

void TGraphOptions::setDomain(const char* text, IDiphoneDB* voice)
{
    // The costs below depend on the text, so an equal text keeps those already worked out.
    if (domain == text)
        return;
    // The views below look into this member, so it is set before the loop and must not change
    // during it.
    domain = text;
    domainCosts.clear();
    defaultDomainCost = 0;
    // "news; -calls" makes news cost 0, calls 100 and other domains 1. "-calls" alone leaves the
    // others at 0, since only a wanted item raises the default. Text that isn't empty needs a
    // voice, which turns the names into ids.
    for (std::string_view rest = domain; !rest.empty();)
    {
        std::string_view item = rest.substr(0, rest.find(';'));
        // Takes the ";" along with the item; the last item has none, hence the limit.
        rest.remove_prefix(std::min(item.size() + 1, rest.size()));
        item.remove_prefix(std::min(item.find_first_not_of(" \t"), item.size()));
        if (item.starts_with('+'))
            item.remove_prefix(1);
        const bool isUnwanted = item.starts_with('-');
        if (isUnwanted)
            item.remove_prefix(1);
        else
            defaultDomainCost = 1;
        // A domain listed twice keeps the cost of its last item.
        domainCosts[voice->getDomainId(std::string(item))] = isUnwanted ? kUnwantedDomain : 0;
    }
}

}
