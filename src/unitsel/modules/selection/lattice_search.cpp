/*
 * Finds the cheapest chain of recorded units through the layers of a sentence, one unit for each
 * layer. Layers are worked off from front to back, because the cost of a node holds that of the
 * best way leading to it, and bestPrev points at a position in the layer before. Each layer weighs
 * its units against the target, joins them to the nodes before, keeps the cheapest within a limit
 * and then indexes the best ones for the next layer. BestWay follows the links from the end. When
 * a layer asks for an alternative, the unit found is made dearer and the search runs again from
 * there.
 */
#include "unitsel/modules/selection/lattice.h"
#include "unitsel/service/port.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace qlv::unitsel::UnitSel {
namespace {

constexpr float kUnreachable = 1e10f;
constexpr float kSameCost = 1e-10f;
constexpr float kExcluded = 1e10f;  // beyond all costs of units that fit badly
constexpr std::size_t kNoLimit = 0xEFFFFF;

// Beyond this a sum of costs could become infinite, and infinite costs can't be compared.
constexpr float kHighestCost = 1e30f;

// NaN is made the highest cost, since comparisons with it are false and would upset the order of
// the nodes. Two bounded costs add up to 2e30 at most, still far below the largest float.
float Bounded(float cost)
{
    return std::isnan(cost) ? kHighestCost : std::clamp(cost, -kHighestCost, kHighestCost);
}

// How the target costs of all units of a layer spread.
class CSpread
{
public:
    void Add(float cost)
    {
        // m_least starts at 1, so costs that all lie above 1 are measured from 1 and not from
        // their own minimum. For 2 and 4 it stays 1; for 0.5 and 1.5 it becomes 0.5.
        m_least = std::min(m_least, cost);
        // Running means, so no list of costs is needed. After 2 and 4 the mean is 3 and the mean
        // of squares 10, which gives a variance of 1.
        m_mean = (m_count * m_mean + cost) / (m_count + 1);
        m_meanSquare = (m_count * m_meanSquare + cost * cost) / (m_count + 1);
        ++m_count;
    }

    // So that layers count alike, however their costs differ.
    void Normalise(std::vector<TGraphNode>& nodes) const
    {
        const float variance = m_meanSquare - m_mean * m_mean;
        // A single unit or equal costs have no variance to divide by. Written as a negation, the
        // test also catches NaN, which arises when the squares of huge costs become infinite and
        // are subtracted.
        if (!(variance > 0))
            return;
        for (TGraphNode& node : nodes)
        {
            // Four standard deviations count as 1. With costs 2 and 4, the least at 1 and a
            // deviation of 1, the results are 0.25 and 0.75.
            const float cost = std::max((node.targetCost - m_least) / (4 * std::sqrt(variance)), 0.0f);
            // The total already contains the old target cost, so just the difference is added and
            // the share of the way before stays as it was.
            node.cost += cost - node.targetCost;
            node.targetCost = cost;
        }
    }

private:
    float m_least = 1, m_mean = 0, m_meanSquare = 0, m_count = 0;
};

}

float TGraphLayer::calcTargetCost(TGraphNode& unit, const TGraphOptions& options) const
{
    const TDiphoneCostWeights& weights = target.weights;
    const auto again = tried.find(unit.id2);
    // A unit that was already tried takes the cost noted for it, even if it is also excluded.
    // Excluding doesn't forbid a unit but makes it very dear, so it can still be taken when
    // nothing else is there.
    float cost = again != tried.end() ? again->second : excluded && excluded->contains(unit.id2) ? kExcluded : 0;
    float domainCost = 0;
    if (!options.domainCosts.empty())
    {
        const auto known = options.domainCosts.find(delegator->getDomainId(unit.instance));
        domainCost = known == options.domainCosts.end() ? options.defaultDomainCost : known->second;
    }
    // With the star the domain scales the cost so far, and a unit that is neither tried nor
    // excluded stays at 0 whatever its domain. Without it the domain is added: a weight of 0.3 and
    // a domain cost of 100 give 30.
    cost = weights.domainStar ? cost * (weights.wDomain + domainCost) : cost + weights.wDomain * domainCost;
    unit.targetCost = Bounded((cost + db->getTargetCost(unit.instance, &target, nullptr)) * weights.WTarget);
    return unit.targetCost;
}

// Of two units that weren't recorded one after the other.
float TGraphLayer::PenaltyOfJoin(const TGraphLayer& prev, const TGraphNode& from, const TGraphNode& to) const
{
    constexpr float kUnbreakable = 100, kBesideHalf = 1;

    const TDiphoneCostWeights& weights = target.weights;
    // The parts add up, and bvPenalty can come in twice, here for the left phone or silence and
    // again for the vowel before a pause.
    float penalty = weights.bPenalty;
    if (!to.canBreakLeft || !from.canBreakRight)
        penalty += kUnbreakable;
    if ((weights.bvPenalty > 0 && target.leftInfo.vowel) || BeginsInSilence())
        penalty += weights.bvPenalty;
    if (target.freeRightPhone || prev.target.freeLeftPhone)
        penalty += kBesideHalf;
    if (target.prosodic[TProsodicInfo::kLeftVowel] && target.prosodic[TProsodicInfo::kVowelsToPause] == 0)
        penalty += weights.bvPenalty;
    // prev is finished by now, so it is known whether from follows its own predecessor in the
    // recording. If not, to would leave it standing alone between two cuts, which costs extra with
    // a positive weight.
    if (!from.contiguous)
        penalty += weights.bbPenalty;
    return penalty;
}

// Sets the best predecessor and the cost of the way up to this unit, without its target cost,
// which the caller adds. bound is what a join may cost before the unit is sure to miss the list.
void TGraphLayer::calcBestJoinCost(const TGraphLayer& prev, TGraphNode& unit, float bound) const
{
    if (prev.isStart)
    {
        unit.bestPrev = 0;
        unit.cost = 0;
        return;
    }
    // Speech goes on after a pause without regard to what was before.
    const auto totalOf = [this](float total) { return BeginsInSilence() ? 0 : total; };
    // The index holds just the cheapest nodes of prev. If the unit recorded right before this one
    // is among them, going on from it needs no cut, so the other predecessors aren't looked at.
    const auto recordedBefore = prev.nodeIndexByInstance.find(unit.id2 - 1);
    if (recordedBefore != prev.nodeIndexByInstance.end() && static_cast<std::size_t>(recordedBefore->second) < prev.nodes.size())
    {
        const TGraphNode& from = prev.nodes[static_cast<std::size_t>(recordedBefore->second)];
        unit.contiguous = true;
        unit.joinCount = from.joinCount;
        unit.bestPrev = recordedBefore->second;
        unit.cost = totalOf(from.cost);
        return;
    }

    const TDiphoneCostWeights& weights = target.weights;
    const bool withinPhone = target.freeLeftPhone;
    // However bad all of them are, there is a way: else the words before would be lost.
    unit.bestPrev = -1;
    float best = kUnreachable;
    const auto soundCost = [&](const TGraphNode& from) {
        // Stops asking the voice for further costs once the join can't win. The large amount added
        // makes such a join lose, yet it remains a finite number, so that the first predecessor
        // can be taken even then.
        const auto isTooMuch = [&](float cost) { return cost >= bound || (unit.bestPrev >= 0 && from.cost + cost >= best); };
        float cost = db->getF0Cost(from.instance, unit.instance, withinPhone) * (weights.WJoin * weights.wJF0);
        if (isTooMuch(cost))
            return cost + kUnreachable;
        cost += db->getRateCost(from.instance, unit.instance, withinPhone) * (weights.WJoin * weights.wTDur);
        if (isTooMuch(cost))
            return cost + kUnreachable;
        return cost + db->getSpectralCost(from.instance, unit.instance, withinPhone) * (weights.WJoin * weights.wJSpectral);
    };
    for (std::size_t i = 0; i < prev.nodes.size(); ++i)
    {
        const TGraphNode& from = prev.nodes[i];
        // Counts on prev.nodes standing by ascending cost and on joins that aren't negative: then
        // no later predecessor can come below the best total.
        if (unit.bestPrev >= 0 && best < from.cost)
            break;
        // A recorded neighbour can still turn up here if it was too dear for the index. It bears
        // its sound cost but no penalty, and doesn't raise joinCount.
        const bool isContiguous = from.id2 + 1 == unit.id2;
        float join = BeginsInSilence() ? 0 : soundCost(from);
        if (!isContiguous)
            join += PenaltyOfJoin(prev, from, unit);
        join = Bounded(join);
        // The first predecessor is taken at any cost, later ones only if they are really cheaper,
        // so a tie stays with the earlier one.
        if (const float total = Bounded(from.cost + join); unit.bestPrev < 0 || total < best)
        {
            best = total;
            unit.joinCount = from.joinCount + !isContiguous;
            unit.bestPrev = static_cast<std::int32_t>(i);
            unit.contiguous = isContiguous;
            unit.joinCost = join;
        }
    }
    unit.cost = totalOf(best);
}

std::uint32_t TGraphLayer::findBestNode() const
{
    // Looks at all nodes and not just the first, because normalising changes costs after the nodes
    // were put in order. An empty layer gives 0, so callers must check before using it as an
    // index.
    return nodes.empty() ? 0 : static_cast<std::uint32_t>(std::ranges::min_element(nodes, {}, &TGraphNode::cost) - nodes.begin());
}

TGraphNode TGraphLayer::MakeNode(void* instance) const
{
    return {.cost = kUnreachable,
            .instance = instance,
            .id2 = delegator->getId2(instance),
            .canBreakLeft = delegator->canBreakLeft(instance),
            .canBreakRight = delegator->canBreakRight(instance)};
}

// Before units of the same cost. Units that cost nothing stay even beyond the limit.
void TGraphLayer::Insert(const TGraphNode& unit, std::size_t limit)
{
    // A unit as dear as the last one still gets in and pushes that one out, which is why later
    // units win among equals.
    if (nodes.size() >= limit && nodes.back().cost < unit.cost)
        return;
    std::ptrdiff_t place = 0;
    // Both ends of the range are inclusive. Among costs 1, 3, 5 a unit of 4 first meets 3, then
    // stops at 5 and goes before it. With no nodes high is -1 and place comes out as 0.
    for (std::ptrdiff_t low = 0, high = std::ssize(nodes) - 1; place = (low + high) / 2, low < high;)
    {
        const float cost = nodes[static_cast<std::size_t>(place)].cost;
        if (cost < unit.cost)
            low = place + 1;
        else if (cost > unit.cost)
            high = place - 1;
        else
            break;
    }
    if (!nodes.empty() && nodes[static_cast<std::size_t>(place)].cost < unit.cost)
        ++place;
    nodes.insert(nodes.begin() + place, unit);
    if (nodes.size() > limit && nodes.back().cost > kSameCost)
        nodes.pop_back();
}

void TGraphLayer::IndexBestNodes()
{
    // Runs when the nodes are final, since inserting shifts positions and normalising changes
    // costs. At costs around 1 the tolerance is finer than a float can show, so it matters near
    // zero.
    for (std::size_t i = 0; i < nodes.size() && nodes[i].cost <= nodes[0].cost + kSameCost; ++i)
        nodeIndexByInstance[nodes[i].id2] = static_cast<std::int32_t>(i);
}

void TGraphLayer::AddUnits(const TGraphLayer& prev, const TGraphOptions& options, bool joinSearch)
{
    constexpr std::size_t kMoreAtPause = 4;

    // Behind a pause four times as many units are kept. A limit of 0 or less turns pruning off.
    const auto beam = static_cast<std::size_t>(std::max(options.pruning, 0)) * (BeginsInSilence() ? kMoreAtPause : 1);
    const std::size_t limit = beam > 0 ? beam : kNoLimit;
    const bool prunesEarly = joinSearch && beam > 0 && target.instanceCount > beam;
    const float prevBest = BeginsInSilence() || prev.nodes.empty() ? 0 : prev.nodes[0].cost;
    const std::uint32_t bestPrev = joinSearch ? 0 : prev.findBestNode();
    std::optional<CSpread> spread;
    if (target.weights.NormalizeTargetCost)
        spread.emplace();

    // One more than the limit, because Insert puts a unit in before it drops the last one.
    nodes.reserve(beam > 0 ? std::min<std::size_t>(target.instanceCount, beam + 1) : target.instanceCount);
    for (std::uint32_t i = 0; i < target.instanceCount; ++i)
    {
        void* const instance = db->getDiphoneInstance(diphoneId, i);
        if (!instance || !delegator || !delegator->isGood(instance))
            continue;
        TGraphNode unit = MakeNode(instance);
        const float cost = calcTargetCost(unit, options);
        float bound = kUnreachable;
        if (prunesEarly && nodes.size() >= beam)
        {
            const float worst = nodes.back().cost;
            // Even if joining cost nothing, the unit would end up behind the worst one kept, so no
            // join is computed for it.
            if (worst < prevBest + cost)
                continue;
            // What is left for the join: with a worst total of 10, a cheapest way of 3 and a
            // target cost of 2, that is 5.
            bound = worst + kSameCost - prevBest - cost;
        }
        if (joinSearch)
            calcBestJoinCost(prev, unit, bound);
        else
        {
            // Without a join search all units hang on the cheapest node before and no join is paid
            // for.
            unit.bestPrev = static_cast<std::int32_t>(bestPrev);
            unit.cost = prev.isStart || prev.nodes.empty() ? 0 : prev.nodes[bestPrev].cost;
        }
        unit.cost = Bounded(unit.cost + cost);
        // Counted before Insert, so units that are turned away there still shape the spread. Those
        // skipped early do not.
        if (spread)
            spread->Add(cost);
        Insert(unit, limit);
    }
    if (spread)
        spread->Normalise(nodes);
}

void TGraphLayer::process(TGraphLayer& prev, TGraphOptions& options, bool joinSearch)
{
    // options is shared by the layers, so the domain is set anew for this node before
    // calcTargetCost reads the domain costs.
    options.setDomain(port, node, db);
    void* const given = unitId == kNoUnit ? nullptr : db->getDiphoneInstance(unitId);
    // A unit named by the document becomes the sole candidate: no target cost is added, and
    // exclusions don't apply. If the voice doesn't have it or it isn't usable, the normal search
    // takes over.
    if (given && delegator && delegator->isGood(given))
    {
        nodes.push_back(MakeNode(given));
        calcBestJoinCost(prev, nodes.back(), kUnreachable);
    }
    else
        AddUnits(prev, options, joinSearch);
    IndexBestNodes();
}

void TGraph::Begin()
{
    // The root holds one blank node, so that the first real layer has something to point back to.
    layers[0].nodes.assign(1, {});
}

std::vector<std::uint32_t> TGraph::BestWay() const
{
    std::vector<std::uint32_t> way(layers.size());
    std::int32_t next = -1;
    for (std::size_t i = layers.size(); i-- > 0;)
    {
        // The last layer takes its cheapest node, the others what their successor points to. Where
        // a link is missing, the way starts afresh with the cheapest node of that layer.
        way[i] = next < 0 ? layers[i].findBestNode() : static_cast<std::uint32_t>(next);
        next = layers[i].nodes.empty() ? -1 : layers[i].nodes[way[i]].bestPrev;
    }
    return way;
}

bool TGraph::process(IPort* port)
{
    Begin();
    for (std::size_t from = 1; from != 0;)
    {
        for (std::size_t i = from; i < layers.size();)
        {
            // Asked before each layer so that a long search can be stopped. The layers then are
            // left half done, and false tells the caller not to use them.
            if (!port->canProcess(nullptr))
                return false;
            TGraphLayer& layer = layers[i];
            layer.nodes.clear();
            layer.nodeIndexByInstance.clear();
            layer.process(layers[i - 1], options, true);
            // A layer without usable units is dropped, and i stays, since the next layer has moved
            // to this place. It is then joined to the layer before the gap.
            if (layer.nodes.empty())
                layers.erase(layers.begin() + static_cast<std::ptrdiff_t>(i));
            else
                ++i;
        }

        // Layers that want another unit than this search found.
        from = 0;
        const std::vector<std::uint32_t> way = BestWay();
        for (std::size_t i = layers.size(); i-- > 1;)
            if (TGraphLayer& layer = layers[i]; layer.alternative > 0)
            {
                // Each round uses up one wish of every layer that still has any, so the search
                // ends. The unit found is given the cost wExclude, not removed, and may win again
                // if the others are dearer.
                --layer.alternative;
                layer.tried[layer.nodes[way[i]].id2] = layer.target.weights.wExclude;
                // The loop runs backwards, so from ends up at the first layer changed. Layers
                // before it keep their results; those behind it must be redone, as their costs
                // build on it.
                from = i;
            }
    }
    return true;
}

void TGraph::processCluster(std::uint32_t first, std::uint32_t last)
{
    if (first == 0)
        Begin();
    // last is included. Layer 0 is the root and has nothing before it, so the work starts at 1 at
    // the earliest. Clusters must come in order, since each layer reads the finished one before.
    for (std::size_t i = std::max(first, 1u); i <= last && i < layers.size(); ++i)
        layers[i].process(layers[i - 1], options, i != std::size_t{first} + 1);
}

}
