/*
 * Loads a conditional random field from its binary file and labels sequences with it. Loading
 * turns the weights into factors by exp, so that decoding multiplies where the file's weights
 * would be added. Features whose names begin with the edge prefix become a table of transitions
 * between labels; the others act on single elements. Both evaluating functions go through Decode,
 * which fills a CCRFData with these factors, lets it evaluate them and translates label ids back
 * to names.
 */
#include "mandarin/analysis/crf.h"

#include "frontend/data/crf.h"
#include "util/byte_reader.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace qlv::mandarin {
namespace {

constexpr std::string_view kMagic = "#binary,crf";
constexpr std::string_view kDefaultLabel = "O";
constexpr std::string_view kEdgePrefix = "@@@edge=";

// The text is a view into the file, not a copy, so it must not outlive the file's bytes.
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
    // Each name takes at least its length byte, so a count above the remaining bytes can't be
    // true. This bounds the loop before it starts.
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

// Fills the model as it goes and may leave it half filled on failure, which is why LoadCRF hands
// it a temporary one.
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
    // The table of labels by feature must have one entry for each feature name, because the id of
    // a name is later used as an index into it.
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
        // The factor 1 holds the place until the weights are read, which stand together behind all
        // entries. The cast keeps ids from 128 on positive where char is signed.
        for (const char id : ids)
            pairsOfFeature.emplace_back(static_cast<std::uint8_t>(id), 1.0f);
        // Label ids index the edges and the observations later without another check. In a file of
        // two labels only 0 and 1 pass.
        if (std::ranges::any_of(pairsOfFeature, [&](const auto& pair) { return pair.first >= *labels; }))
            return false;
        pairs += size;
    }
    MyVector<float> weights;
    // The loop below takes one weight for each pair without looking for the end, so the two
    // numbers must match.
    if (!in.Read(weightCount) || weightCount != pairs || !in.Read(weightCount, weights))
        return false;
    auto weight = weights.begin();
    for (auto& pairsOfFeature : model.featureLabels)
        for (auto& [label, factor] : pairsOfFeature)
            if (factor = std::exp(*weight++); !std::isfinite(factor))
                return false;

    if (labelIds.Search(kDefaultLabel) == MyMap::kMissing)
    {
        // The added label gets the next free id: 2 in a file of two labels, and at most 255, which
        // still fits a byte.
        labelIds.Insert(kDefaultLabel, static_cast<std::int32_t>(*labels));
        model.labelNames.emplace_back(kDefaultLabel);
    }
    model.defaultLabel = static_cast<std::size_t>(labelIds.Search(kDefaultLabel));

    const std::size_t count = model.labelNames.size();
    model.edges.assign(count * count, 1.0f);
    // With the labels "1", "3", "O", the feature "@@@edge=O" with weight 1 for "3" sets edges[2 *
    // 3 + 1] to e. Pairs without such a feature keep the factor 1.
    for (std::size_t former = 0; former < count; ++former)
        if (const std::int32_t feature = model.featureIds.Search(std::string(kEdgePrefix) + model.labelNames[former]); feature != MyMap::kMissing)
            for (const auto& [label, factor] : model.featureLabels[static_cast<std::size_t>(feature)])
                model.edges[former * count + label] *= factor;
    return true;
}

float Decode(const CRF_Model& model, const MyVectorAddr<std::string>& sequence, MyVector<std::string>& labels,
             frontend::CCRFData& crf, std::span<const float> prior)
{
    const auto length = static_cast<std::uint32_t>(sequence.size()), count = static_cast<std::uint32_t>(model.labelNames.size());
    crf.Resize(length, count, static_cast<std::uint32_t>(model.defaultLabel));
    crf.m_transition = model.edges;
    // Copies no more values than there are labels. EvalCRF passes an empty prior, so nothing is
    // overwritten then.
    std::ranges::copy(prior.first(std::min<std::size_t>(prior.size(), count)), crf.m_prev_factor.begin());
    for (std::uint32_t place = 0; place < length; ++place)
        for (const std::string& name : sequence[place])
            if (const std::int32_t feature = model.featureIds.Search(name); feature != MyMap::kMissing)
                for (const auto& [label, factor] : model.featureLabels[static_cast<std::size_t>(feature)])
                    crf.Observation(0, place, label) *= factor;

    const float probability = crf.Evaluate();
    labels.clear();
    for (const std::uint32_t label : crf.m_labels)
        labels.push_back(model.labelNames[label]);
    return probability;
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
    frontend::CCRFData crf;
    return Decode(model, sequence, labels, crf, {});
}

float EvalCRFPB(const CRF_Model& model, const MyVectorAddr<std::string>& sequence, MyVector<std::array<float, 3>>& probabilities,
                MyVector<std::string>& labels, std::span<const float, 3> prior)
{
    frontend::CCRFData crf;
    const float probability = Decode(model, sequence, labels, crf, prior);
    for (std::uint32_t place = 0; place < crf.m_length; ++place)
    {
        // Rows are added behind those the caller already has, whereas Decode clears the labels
        // first.
        std::array<float, 3>& ofPlace = probabilities.emplace_back();
        // The bound keeps a model of two labels from being asked for a third, and one of four from
        // writing past the array.
        for (std::uint32_t label = 0; label < std::min(crf.m_label_count, 3u); ++label)
            ofPlace[label] = crf.Evidence(place, label);
    }
    return probability;
}

}
