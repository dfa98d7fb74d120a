#include "datakit/korean/unit_inventory.h"

#include "datakit/korean/speech_encoder.h"
#include "korean/synth/joining/unit_sounds.h"

#include <algorithm>
#include <tuple>

namespace qlv::datakit {

using korean::InventoryUnit;

void SortUnits(std::vector<InventoryUnit>& units)
{
    std::ranges::stable_sort(units, {}, [](const InventoryUnit& unit) { return std::tuple(korean::GroupOf(unit.phone), unit.left, unit.right); });
}

Bytes WriteUnitFeatures(std::span<const InventoryUnit> units)
{
    CByteWriter out;
    const auto column = [&](auto InventoryUnit::*member) {
        for (const InventoryUnit& unit : units)
            out.Append(std::as_bytes(std::span(&(unit.*member), 1)));
    };
    using U = InventoryUnit;
    column(&U::realPos);
    for (char U::*member : {&U::farLeft, &U::left, &U::phone, &U::right, &U::farRight})
        column(member);
    for (std::uint8_t U::*member : {&U::f0, &U::power, &U::spectrumStart, &U::spectrumEnd, &U::f0Start, &U::f0End, &U::powerStart, &U::powerEnd, &U::classes})
        column(member);
    column(&U::duration);
    column(&U::durationZ);
    return out.Take();
}

Bytes WriteMeasures(const korean::Measures& measures)
{
    CByteWriter out;
    out.Append(std::as_bytes(std::span(measures.gvq)));
    out.Append(std::as_bytes(std::span(measures.distances, 1)));
    return out.Take();
}

Bytes CodeUnitSound(std::span<const std::int16_t> recording, std::size_t start, std::size_t length, char right)
{
    using namespace g7221;
    const std::size_t end = std::min(start + length + korean::TrailContextBefore(right), recording.size());
    CSpeechEncoder encoder;
    CByteWriter out;
    const std::size_t samples = korean::kLeadContext + length + korean::TrailContextBefore(right);
    const std::size_t frames = (samples + kFrameSamples - 1) / kFrameSamples + 1;  // the last one brings the sound before it out
    for (std::size_t i = 0; i < frames * kFrameSamples; i += kFrameSamples)
    {
        std::array<std::int16_t, kFrameSamples> frame{};
        for (std::size_t j = 0; j < kFrameSamples; ++j)
            if (const std::size_t place = start + i + j; place >= korean::kLeadContext && place - korean::kLeadContext < end)
                frame[j] = recording[place - korean::kLeadContext];
        const CodedFrame coded = encoder.Encode(frame);
        out.Append(std::as_bytes(std::span(coded)));
    }
    return out.Take();
}

}
