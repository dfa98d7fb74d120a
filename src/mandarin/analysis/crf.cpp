#include "mandarin/analysis/crf.h"

#include "util/byte_reader.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <optional>

namespace qlv::mandarin {
namespace {

constexpr std::string_view kMagic = "#binary,crf";
constexpr std::string_view kDefaultLabel = "O";
constexpr std::string_view kEdgePrefix = "@@@edge=";

bool ReadText(util::CByteReader& in, std::uint64_t size, std::string_view& text)
{
    std::span<const std::byte> bytes;
    if (!in.Take(size, bytes))
        return false;
    text = {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
    return true;
}

// A count, then names with their lengths before them. Answers the number of names.
std::optional<std::uint32_t> ReadNames(util::CByteReader& in, MyVector<std::string>* names, MyMap& ids)
{
    std::uint32_t count = 0;
    if (!in.Read(count) || count > in.Remaining())
        return {};
    for (std::uint32_t id = 0; id < count; ++id)
    {
        std::uint8_t size = 0;
        std::string_view name;
        if (!in.Read(size) || !ReadText(in, size, name))
            return {};
        ids.Insert(name, static_cast<std::int32_t>(id));
        if (names)
            names->emplace_back(name);
    }
    return count;
}

bool Read(util::CByteReader& in, CRF_Model& model)
{
    constexpr std::uint32_t kMostLabels = 255;  // a byte each, and the default one may be missing

    std::string_view magic;
    if (!ReadText(in, kMagic.size(), magic) || magic != kMagic)
        return false;
    MyMap labelIds;
    const auto features = ReadNames(in, nullptr, model.featureIds);
    const auto labels = features ? ReadNames(in, &model.labelNames, labelIds) : std::nullopt;
    std::uint32_t entries = 0, weightCount = 0;
    if (!labels || *labels > kMostLabels || !in.Read(entries) || entries < 1 || entries != *features)
        return false;

    std::uint32_t pairs = 0;
    model.featureLabels.resize(entries);
    for (auto& pairsOfFeature : model.featureLabels)
    {
        std::uint8_t size = 0;
        std::string_view ids;
        if (!in.Read(size) || !ReadText(in, size, ids))
            return false;
        for (const char id : ids)
            pairsOfFeature.emplace_back(static_cast<std::uint8_t>(id), 1.0f);
        if (std::ranges::any_of(pairsOfFeature, [&](const auto& pair) { return pair.first >= *labels; }))
            return false;
        pairs += size;
    }
    MyVector<float> weights;
    if (!in.Read(weightCount) || weightCount != pairs || !in.Read(weightCount, weights))
        return false;
    auto weight = weights.begin();
    for (auto& pairsOfFeature : model.featureLabels)
        for (auto& [label, factor] : pairsOfFeature)
            if (factor = std::exp(*weight++); !std::isfinite(factor))
                return false;

    if (labelIds.Search(kDefaultLabel) == MyMap::kMissing)
    {
        labelIds.Insert(kDefaultLabel, static_cast<std::int32_t>(*labels));
        model.labelNames.emplace_back(kDefaultLabel);
    }
    model.defaultLabel = static_cast<std::size_t>(labelIds.Search(kDefaultLabel));

    const std::size_t count = model.labelNames.size();
    model.edges.assign(count * count, 1.0f);
    for (std::size_t former = 0; former < count; ++former)
        if (const std::int32_t feature = model.featureIds.Search(std::string(kEdgePrefix) + model.labelNames[former]); feature != MyMap::kMissing)
            for (const auto& [label, factor] : model.featureLabels[static_cast<std::size_t>(feature)])
                model.edges[former * count + label] *= factor;
    return true;
}

float Decode(const CRF_Model& model, const MyVectorAddr<std::string>& sequence, MyVector<std::string>& labels,
             MyVector<std::array<float, 3>>* probabilities, std::span<const float> prior)
{
    constexpr float kWorst = -10000, kLeast = 1e-37f;

    const std::size_t count = model.labelNames.size();
    MyVector<float> forward(count), score(count), former, node(count);
    MyVectorAddr<std::uint8_t> origins(sequence.size() + 1, MyVector<std::uint8_t>(count));
    forward[model.defaultLabel] = score[model.defaultLabel] = 1;

    // Behind the last element the default label follows, whatever was before.
    for (std::size_t at = 0; at <= sequence.size(); ++at)
    {
        const bool isEnd = at == sequence.size();
        std::ranges::fill(node, 1.0f);
        if (!isEnd)
            for (const std::string& name : sequence[at])
                if (const std::int32_t feature = model.featureIds.Search(name); feature != MyMap::kMissing)
                    for (const auto& [label, factor] : model.featureLabels[static_cast<std::size_t>(feature)])
                        node[label] *= factor;
        const auto edge = [&](std::size_t from, std::size_t to) { return isEnd ? 1.0f : model.edges[from * count + to]; };

        former = forward;
        for (std::size_t label = 0; label < count; ++label)
        {
            forward[label] = 0;
            for (std::size_t from = 0; from < count; ++from)
                forward[label] += edge(from, label) * former[from] * node[label];
        }
        const float scale = std::accumulate(forward.begin(), forward.end(), 0.0f);
        for (float& value : forward)
            value /= scale;
        if (probabilities && !isEnd)
            probabilities->push_back({forward[0], count > 1 ? forward[1] : 0, count > 2 ? forward[2] : 0});

        former = score;
        for (std::size_t label = 0; label < count; ++label)
        {
            std::size_t origin = at == 0 ? model.defaultLabel : 0;
            float best = at == 0 ? node[label] * edge(origin, label) : kWorst;
            for (std::size_t from = 0; at > 0 && from < count; ++from)
            {
                const bool hasPrior = from < prior.size();
                const float candidate = (hasPrior ? std::max(former[from], kLeast) * prior[from] : former[from]) * node[label] * edge(from, label);
                if (candidate > best)
                {
                    best = candidate;
                    origin = from;
                }
            }
            score[label] = best / scale;
            origins[at][label] = static_cast<std::uint8_t>(origin);
        }
    }

    labels.assign(sequence.size(), {});
    std::size_t label = model.defaultLabel;
    for (std::size_t at = sequence.size(); at > 0; --at)
    {
        label = origins[at][label];
        labels[at - 1] = model.labelNames[label];
    }
    return score[model.defaultLabel] / forward[model.defaultLabel];
}

}

int LoadCRF(CRF_Model& model, std::span<const std::byte> file)
{
    util::CByteReader in(file);
    CRF_Model loaded;
    if (!Read(in, loaded))
        return -1;
    model = std::move(loaded);
    return 0;
}

float EvalCRF(const CRF_Model& model, const MyVectorAddr<std::string>& sequence, MyVector<std::string>& labels)
{
    return Decode(model, sequence, labels, nullptr, {});
}

float EvalCRFPB(const CRF_Model& model, const MyVectorAddr<std::string>& sequence, MyVector<std::array<float, 3>>& probabilities,
                MyVector<std::string>& labels, std::span<const float, 3> prior)
{
    return Decode(model, sequence, labels, &probabilities, prior);
}

}
