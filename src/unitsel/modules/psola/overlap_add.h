// Lays recorded pitch periods one over the other at new distances, so that speech changes
// its pitch and pace but not its sound.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace qlv::unitsel::PSOLA {

// The shape of a cut: it rises over `half` samples, then falls over as many.
class HanningWindow
{
public:
    // half + 1 values. The rise takes them from the first one on, the fall backwards from the
    // last one to the second. They last until the next call with the same `scratch`. Shapes of
    // usual lengths are kept, for all.
    static std::span<const double> Rise(std::size_t half, std::vector<double>& scratch);
};

// A recorded unit and what of it sounds; see InstanceSynthesisData.
struct UnitSound
{
    std::span<const std::int16_t> source;
    double offset;  // seconds from the first sample to the unit's start
    std::span<const float> marks;
    std::span<const std::uint16_t> selected;
    std::span<float> periods;      // receives what came of them
    std::span<const float> gains;  // for each period, or empty
    float gain;
    float nextPeriod;
};

// Sums up the units of one sentence. What lies before `FinishedSamples` won't change any more.
class TSynthesizer
{
public:
    explicit TSynthesizer(std::uint32_t sampleRate);

    void synthesize(const UnitSound& unit);
    void Finish();  // nothing of what follows overlaps with what there is

    std::span<const double> FinishedSamples() const { return std::span(m_buffer).first(m_previousMark); }
    void Drop(std::size_t count);  // finished samples that were taken

private:
    void Add(std::size_t at, std::span<const std::int16_t> source, std::span<const double> shape, bool falls, double gain);

    std::uint32_t m_sampleRate;
    std::vector<double> m_buffer;
    std::size_t m_position = 0;      // of the pitch mark placed last
    std::size_t m_previousMark = 0;  // of the one before
    std::vector<double> m_scratch;
};

}
