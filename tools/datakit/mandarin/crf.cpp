#include "datakit/mandarin/crf.h"

#include <algorithm>
#include <cstdint>
#include <stdexcept>

namespace qlv::datakit {
namespace {

std::uint8_t SizeOf(const std::string& name)
{
    if (name.size() > 255)
        throw std::invalid_argument("too long a name: " + name);
    return static_cast<std::uint8_t>(name.size());
}

void WriteName(CByteWriter& out, const std::string& name)
{
    out.U8(SizeOf(name));
    out.Text(name);
}

}

Bytes WriteCrf(const std::vector<std::string>& labels, const std::vector<CrfFeature>& features)
{
    CByteWriter out, weights;
    out.Text("#binary,crf");
    out.U32(static_cast<std::uint32_t>(features.size()));
    for (const CrfFeature& feature : features)
        WriteName(out, feature.name);
    out.U32(static_cast<std::uint32_t>(labels.size()));
    for (const std::string& label : labels)
        WriteName(out, label);

    out.U32(static_cast<std::uint32_t>(features.size()));
    for (const CrfFeature& feature : features)
    {
        out.U8(static_cast<std::uint8_t>(feature.weights.size()));
        for (const auto& [label, weight] : feature.weights)
        {
            const auto found = std::ranges::find(labels, label);
            if (found == labels.end())
                throw std::invalid_argument("no such label: " + label);
            out.U8(static_cast<std::uint8_t>(found - labels.begin()));
            weights.F32(weight);
        }
    }
    out.U32(static_cast<std::uint32_t>(weights.Size() / 4));
    out.Append(weights.Get());
    return out.Take();
}

}
