// From the elements of a sentence to the diphones that it is spoken with.
#include "unitsel/modules/attributes.h"
#include "unitsel/modules/costs/prosodic_context.h"
#include "unitsel/modules/selection/lattice.h"

#include <span>

namespace qlv::unitsel::UnitSel {
namespace {

using utils::xstring::compareIString;

bool IsNamed(const INode& node, const char* name) { return compareIString(node.getName(), name) == 0; }

// The voice's diphone for the two phones, or a similar one if the target allows that.
void Resolve(TGraphLayer& layer)
{
    layer.diphoneId = layer.db->queryDiphone(&layer.target);
    if (layer.diphoneId != kNoDiphone && !layer.db->getDiphone(layer.diphoneId, layer.target))
        layer.diphoneId = kNoDiphone;
}

// What "type" says of the phrase around the layer, below its sentence.
PauseType PhraseTypeOf(const INode& node, PauseType otherwise)
{
    constexpr std::pair<const char*, PauseType> kTypes[] = {{"comma", PAUSE_comma},
                                                            {"affirmative", PAUSE_affirmative},
                                                            {"question", PAUSE_question},
                                                            {"whquestion", PAUSE_whquestion},
                                                            {"exclamation", PAUSE_exclamation}};
    const char* const text = node.getRecAttribute("type", nullptr, node.getAncestor("s"), nullptr);
    for (const auto& [name, type] : kTypes)
        if (compareIString(text, name) == 0)
            return type;
    return otherwise;
}

// Follows the phones. Two in a row make a diphone; where the chain is cut, half a phone
// remains on either side.
class CLayerWalk
{
public:
    CLayerWalk(std::vector<TGraphLayer>& layers, IPort* port, IDiphoneDB* voice) : m_layers(layers), m_port(port), m_voice(voice) {}

    void Walk(std::span<INode* const> elements)
    {
        for (std::size_t i = 0; i < elements.size(); ++i)
        {
            INode& element = *elements[i];
            const INode* const audio = element.getAncestor("audio");
            const bool isBreak = IsNamed(element, "break");
            if (audio != m_audio)
                Cut(false);
            else if (isBreak)
                Cut(true);
            m_audio = audio;
            if (isBreak)
                continue;
            if (IsNamed(element, "diphone"))
                i += AddGiven(element, i > 0 ? elements[i - 1] : nullptr, i + 1 < elements.size() ? elements[i + 1] : nullptr);
            else
                AddPhone(element);
        }
        Cut(false);
    }

private:
    void Append(INode* diphone, INode* left, INode* right)
    {
        m_layers.emplace_back(m_port, m_voice, diphone, left, right).parseAttributes(m_exclusions);
    }

    void Cut(bool withSilence)
    {
        if (m_phone && (withSilence || !getAttribute(m_phone, "sil", false)))
            Append(nullptr, m_phone, nullptr);
        m_phone = nullptr;
    }

    void AddPhone(INode& phone)
    {
        if (m_phone || !getAttribute(&phone, "sil", false))
            Append(nullptr, m_phone, &phone);
        m_phone = &phone;
    }

    // A diphone that the document itself holds, with the phones beside it that belong to it.
    // Answers how many elements behind it are done with.
    std::size_t AddGiven(INode& diphone, INode* before, INode* behind)
    {
        const auto belongs = [](INode* phone, const char* elsewhere) { return phone && IsNamed(*phone, "ph") && !getAttribute(phone, elsewhere, true); };
        INode* const left = belongs(before, "partOfNextDiphone") ? before : nullptr;
        INode* const right = belongs(behind, "partOfPreviousDiphone") ? behind : nullptr;
        Append(&diphone, left, right);
        m_phone = right;
        return right ? 1 : 0;
    }

    std::vector<TGraphLayer>& m_layers;
    IPort* m_port;
    IDiphoneDB* m_voice;
    CExclusions m_exclusions;
    INode* m_phone = nullptr;  // waits to be the left one of a diphone
    const INode* m_audio = nullptr;  // the element around the last one
};

}

void TGraph::init(const std::vector<INode*>& elements, IPort* port, IDiphoneDB* voice, PauseType type)
{
    db = voice;
    pauseType = type;
    layers.reserve(elements.size() + 1);
    layers.emplace_back(port, voice, nullptr, nullptr, nullptr).isStart = true;
    CLayerWalk(layers, port, voice).Walk(elements);

    SplitMissing();
    CompleteContexts();
    SetPhraseEnds();
    const std::span targets = std::span(layers).subspan(1);
    calcProsodicContext(targets);
    for (TGraphLayer& layer : targets)
        layer.parseOptions();
    options.pauseType = type;
    options.init(port, elements[0], voice);
}

// In the place of a diphone that the voice lacks come two: the left phone with whatever is
// most like the right one, and the other way round.
void TGraph::SplitMissing()
{
    std::vector<TGraphLayer> found;
    found.reserve(layers.size());
    for (TGraphLayer& layer : layers)
    {
        if (layer.isStart)
        {
            found.push_back(std::move(layer));
            continue;
        }
        Resolve(layer);
        if (layer.diphoneId == kNoDiphone && layer.unitId == kNoUnit)
        {
            TGraphLayer second = layer;
            layer.rightPh = nullptr;
            layer.target.freeRightPhone = true;
            Resolve(layer);
            second.leftPh = nullptr;
            second.target.freeLeftPhone = true;
            Resolve(second);
            if (layer.diphoneId != kNoDiphone)
                found.push_back(std::move(layer));
            layer = std::move(second);
        }
        if (layer.diphoneId != kNoDiphone)
            found.push_back(std::move(layer));
    }
    layers = std::move(found);
}

// Phones at the edge of their elements know their neighbours from the next diphones.
void TGraph::CompleteContexts()
{
    const auto fill = [](std::uint16_t& phone, std::uint16_t with) { phone = phone == kNoPhone ? with : phone; };
    for (std::size_t i = 1; i < layers.size(); ++i)
    {
        TTargetData &target = layers[i].target, &before = layers[i - 1].target;
        fill(before.rightContext, target.rightPhone);
        if (!layers[i - 1].isStart)
            fill(target.leftContext, before.leftPhone);
        fill(target.leftLeftContext, before.leftContext);
        if (i > 1)
            fill(layers[i - 2].target.rightRightContext, target.rightPhone);
        target.emphasisChanged = target.emphasis != before.emphasis;
    }
}

void TGraph::SetPhraseEnds()
{
    for (std::size_t i = 1; i < layers.size(); ++i)
        if (TGraphLayer& layer = layers[i]; layer.target.rightInfo.silence)
            layer.pauseType = PhraseTypeOf(*layer.node, i + 1 == layers.size() ? pauseType : PAUSE_none);
}

}
