/*
 * Turns the cut units of all sentences into the three files of a voice: unit features, sounds and
 * measures. A first pass over the units finds kinds of spectra and the range of pitch and power,
 * from which come the code tables in the measures. A second pass writes each unit's values as
 * codes of those tables and joins the sounds of the sentences. The tables must therefore be
 * complete before the first unit is coded, and codes and tables only make sense together.
 */
#include "koreanvoice/inventory_maker.h"

#include "datakit/korean/unit_inventory.h"
#include "korean/synth/selection/phone_classes.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace qlv::koreanvoice {

using namespace korean;

namespace {

using Cepstrum = std::array<float, kCepstrum>;

float DistanceOf(const Cepstrum& a, const Cepstrum& b)
{
    // Left squared, as the root wouldn't change which centre is nearest. SetDistances takes the
    // root itself.
    float sum = 0;
    for (std::size_t i = 0; i < a.size(); ++i)
        sum += (a[i] - b[i]) * (a[i] - b[i]);
    return sum;
}

std::size_t NearestOf(std::span<const Cepstrum> centres, const Cepstrum& cepstrum)
{
    std::size_t nearest = 0;
    float least = std::numeric_limits<float>::max();
    // Of centres equally near, the first wins, because only a smaller distance replaces it.
    for (std::size_t i = 0; i < centres.size(); ++i)
        if (const float distance = DistanceOf(centres[i], cepstrum); distance < least)
        {
            least = distance;
            nearest = i;
        }
    return nearest;
}

// Sorts the spectra into as many kinds as there are codes.
std::vector<Cepstrum> FindKinds(std::span<const CutUnit* const> units)
{
    constexpr std::size_t kSamples = 12'000;
    constexpr int kRounds = 12;
    std::vector<Cepstrum> samples;
    // The stride keeps the samples at 12,000 or fewer, however many units there are: 30,000 units
    // give a stride of 30,000 / 12,000 + 1 = 3, thus 10,000 samples.
    for (std::size_t i = 0; i < units.size(); i += units.size() / kSamples + 1)
        samples.push_back(units[i]->start.cepstrum);
    std::vector<Cepstrum> centres;
    // The first centres are samples spread evenly over the recording, so the result is the same on
    // each run. With fewer samples than codes, some centres start out equal.
    for (std::size_t i = 0; i < kUnitCodes; ++i)
        centres.push_back(samples[i * samples.size() / kUnitCodes]);
    for (int round = 0; round < kRounds; ++round)
    {
        std::vector<Cepstrum> sums(centres.size());
        std::vector<float> counts(centres.size());
        for (const Cepstrum& sample : samples)
        {
            const std::size_t kind = NearestOf(centres, sample);
            ++counts[kind];
            for (std::size_t i = 0; i < sample.size(); ++i)
                sums[kind][i] += sample[i];
        }
        // A kind that no sample fell to keeps its old centre, which also avoids a division by
        // zero. Of equal centres, the later ones stay unused in this way.
        for (std::size_t kind = 0; kind < centres.size(); ++kind)
            if (counts[kind] > 0)
                for (std::size_t i = 0; i < sums[kind].size(); ++i)
                    centres[kind][i] = sums[kind][i] / counts[kind];
    }
    return centres;
}

// Fills the table with one distance for each pair of different kinds, in the order (0,1), (0,2)
// and so on, then (1,2). The codes of the units are indices into the same centres, so the centres
// mustn't be reordered between here and the coding.
void SetDistances(UnitDistances& stored, std::span<const Cepstrum> centres)
{
    constexpr float kNearest = 14, kFarthest = 6978;  // what the costs are weighed for
    std::vector<float> distances;
    for (std::size_t a = 0; a < centres.size(); ++a)
        for (std::size_t b = a + 1; b < centres.size(); ++b)
            distances.push_back(std::sqrt(DistanceOf(centres[a], centres[b])));
    const float largest = std::ranges::max(distances);
    // The farthest pair gets 6978 and equal centres would get 14. A pair half as far apart as the
    // farthest gets 14 + 0.5 * 6964 = 3496.
    std::ranges::transform(distances, stored.g_dtb.begin(), [largest](float distance) {
        return static_cast<std::uint16_t>(std::lround(std::lerp(kNearest, kFarthest, distance / largest)));
    });
}

// Codes from 1 up for values spread evenly over what was measured. Code 0 has a meaning of its own.
class CScale
{
public:
    // Code 1 stands for the lowest value and code 255 for the highest, with 254 equal steps of the
    // z-score between them. Each given row gets the same table, so a mean value and those at the
    // edges of a unit can be compared by code. Entry 0 is left as it was.
    CScale(std::initializer_list<Measures::Row> rows, const SynConfig::Statistics& statistics, float lowest, float highest, Measures& measures)
        : m_statistics(statistics), m_lowest(ZScoreOf(lowest, statistics)), m_step((ZScoreOf(highest, statistics) - m_lowest) / (kSteps - 1))
    {
        for (const Measures::Row row : rows)
            for (int code = 1; code <= kSteps; ++code)
                measures.gvq[row][static_cast<std::size_t>(code)] = static_cast<std::int32_t>(m_lowest + static_cast<float>(code - 1) * m_step);
    }

    std::uint8_t CodeOf(float value) const
    {
        // Without a spread of values the step is 0 and everything gets code 1. Otherwise the
        // nearest step is taken, and values outside the range get the code at its end.
        const float step = m_step > 0 ? (ZScoreOf(value, m_statistics) - m_lowest) / m_step : 0;
        return static_cast<std::uint8_t>(1 + std::clamp(static_cast<int>(std::lround(step)), 0, kSteps - 1));
    }

private:
    static constexpr int kSteps = 255;
    SynConfig::Statistics m_statistics;
    // The order matters: m_step is computed from m_lowest, and members are initialised as they are
    // declared.
    float m_lowest, m_step;
};

// Takes the range over whole units and both their edges, since one scale codes all three. `value`
// is called with a unit as well as with an edge, so it must be generic.
template<class Value>
CScale MakeScale(std::initializer_list<Measures::Row> rows, const SynConfig::Statistics& statistics, std::span<const CutUnit* const> units,
                 Value value, Measures& measures)
{
    float lowest = std::numeric_limits<float>::max(), highest = 0;
    for (const CutUnit* unit : units)
        for (const float measured : {value(*unit), value(unit->start), value(unit->end)})
        {
            lowest = std::min(lowest, measured);
            highest = std::max(highest, measured);
        }
    return CScale(rows, statistics, lowest, highest, measures);
}

}

void MakeInventory(std::span<const CutSentence> sentences, datakit::KoreanFiles& files)
{
    // Pointers into the sentences, which must stay unchanged while these are in use.
    std::vector<const CutUnit*> measured;
    for (const CutSentence& sentence : sentences)
        for (const CutUnit& unit : sentence.units)
            measured.push_back(&unit);

    const SynConfig config;
    Measures measures;
    const std::vector<Cepstrum> kinds = FindKinds(measured);
    // The measures only point to their distances. The new ones go into a local copy, which has to
    // live until WriteMeasures has read it.
    UnitDistances distances = *measures.distances;
    SetDistances(distances, kinds);
    measures.distances = &distances;
    const CScale pitch = MakeScale({Measures::F0, Measures::F0Start, Measures::F0End}, config.f0, measured, [](const auto& at) { return at.pitch; }, measures);
    const CScale power = MakeScale({Measures::Power, Measures::PowerStart, Measures::PowerEnd}, config.power, measured, [](const auto& at) { return at.power; }, measures);

    std::vector<InventoryUnit> units;
    datakit::CByteWriter sounds;
    for (const CutSentence& sentence : sentences)
    {
        for (const CutUnit& cut : sentence.units)
        {
            InventoryUnit unit = cut.unit;
            // Positions count from the start of the sentence's own sounds until here. If 5,000
            // bytes are already written, position 120 becomes 5,120. This is why the sounds are
            // appended only after the units of their sentence.
            unit.realPos += static_cast<std::int32_t>(sounds.Size());
            unit.durationZ = static_cast<std::int16_t>(ZScoreOf(unit.duration, config.duration) / 10);
            // Code 0 marks a phone without voice. The edges get a code of the scale in any case.
            unit.f0 = IsPhoneOf(unit.phone, kVoicedPhones) ? pitch.CodeOf(cut.pitch) : 0;
            unit.f0Start = pitch.CodeOf(cut.start.pitch);
            unit.f0End = pitch.CodeOf(cut.end.pitch);
            unit.power = power.CodeOf(cut.power);
            unit.powerStart = power.CodeOf(cut.start.power);
            unit.powerEnd = power.CodeOf(cut.end.power);
            unit.spectrumStart = static_cast<std::uint8_t>(NearestOf(kinds, cut.start.cepstrum));
            unit.spectrumEnd = static_cast<std::uint8_t>(NearestOf(kinds, cut.end.cepstrum));
            units.push_back(unit);
        }
        sounds.Append(sentence.sounds);
    }
    // Sorting may come last because each unit already carries its final position in the sounds.
    datakit::SortUnits(units);
    files["TTSDBAA.dat"] = datakit::WriteUnitFeatures(units);
    files["TTSDBJJ.dat"] = sounds.Take();
    files["TTSDBQQ.dat"] = datakit::WriteMeasures(measures);
}

}
