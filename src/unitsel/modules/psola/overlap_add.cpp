#include "unitsel/modules/psola/overlap_add.h"

#include "unitsel/modules/psola/sound_record.h"
#include "util/once.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace qlv::unitsel::PSOLA {
namespace {

constexpr std::size_t kLongestShape = 800;     // samples; longer ones aren't kept
constexpr std::size_t kCapacity = 40000;       // samples, to begin with
constexpr std::int64_t kLongestHalf = 0xFFFF;  // samples of a cut on one side of its mark

void MakeShape(std::span<double> shape)
{
    for (std::size_t i = 0; i < shape.size(); ++i)
        shape[i] = (1 - std::cos(std::numbers::pi * (static_cast<double>(i) + 0.5) / static_cast<double>(shape.size()))) / 2;
}

}

std::span<const double> HanningWindow::Rise(std::size_t half, std::vector<double>& scratch)
{
    // Nothing is left to destroy: workers may still speak when the process ends.
    static std::array<double, (kLongestShape + 1) * (kLongestShape + 2) / 2> shapes;
    static std::array<util::COnce, kLongestShape + 1> isMade;

    if (half > kLongestShape)
    {
        scratch.resize(half + 1);
        MakeShape(scratch);
        return scratch;
    }
    const std::span shape = std::span(shapes).subspan(half * (half + 1) / 2, half + 1);  // behind all shorter ones
    isMade[half].Do([shape] { MakeShape(shape); });
    return shape;
}

TSynthesizer::TSynthesizer(std::uint32_t sampleRate) : m_sampleRate(sampleRate)
{
    m_buffer.reserve(kCapacity);
}

void TSynthesizer::synthesize(const UnitSound& unit)
{
    const double rate = m_sampleRate;
    const std::span<const float> marks = unit.marks;
    // A recorded period longer than the new one is cut; a difference of one sample doesn't count.
    const auto limit = [rate](float recorded, float target) { return recorded - target > 1 / rate ? target : recorded; };
    for (std::size_t k = 0; k < unit.selected.size(); ++k)
    {
        const std::size_t mark = unit.selected[k];
        const float time = marks[mark];
        float left = mark > 0 ? time - marks[mark - 1] : marks[1] - marks[0];
        float right = mark + 1 < marks.size() ? marks[mark + 1] - time : left;
        left = limit(left, unit.periods[k]);
        right = limit(right, k + 1 < unit.periods.size() ? unit.periods[k + 1] : unit.nextPeriod);

        const double center = unit.offset + time;
        const auto sample = [rate](double seconds) { return static_cast<std::int64_t>(rate * seconds); };
        const std::int64_t c = std::max<std::int64_t>(sample(center), 0);
        const std::int64_t fullRise = std::clamp<std::int64_t>(c - sample(center - left), 0, kLongestHalf);
        const std::int64_t fall = std::clamp<std::int64_t>(sample(center + right) - c, 0, kLongestHalf);
        const std::int64_t rise = std::min(fullRise, c);

        const auto shift = static_cast<std::int64_t>((unit.periods[k] - left) * static_cast<float>(m_sampleRate));
        const std::int64_t begin = std::max<std::int64_t>(static_cast<std::int64_t>(m_position) + shift, 0);
        m_previousMark = m_position;
        m_position = static_cast<std::size_t>(begin + fullRise);
        if (m_buffer.size() < m_position + static_cast<std::size_t>(fall))
            m_buffer.resize(m_position + static_cast<std::size_t>(fall));

        const float gain = unit.gains.empty() ? unit.gain : unit.gain * unit.gains[k];
        const auto cut = [&unit](std::int64_t from, std::int64_t count) {
            const std::int64_t size = std::ssize(unit.source);
            from = std::min(from, size);
            return unit.source.subspan(static_cast<std::size_t>(from), static_cast<std::size_t>(std::min(count, size - from)));
        };
        Add(m_position - static_cast<std::size_t>(rise), cut(c - rise, rise), HanningWindow::Rise(static_cast<std::size_t>(rise), m_scratch), false, gain);
        Add(m_position, cut(c, fall), HanningWindow::Rise(static_cast<std::size_t>(fall), m_scratch), true, gain);
        unit.periods[k] = (static_cast<float>(m_position) - static_cast<float>(m_previousMark)) / static_cast<float>(m_sampleRate);
    }
}

void TSynthesizer::Add(std::size_t at, std::span<const std::int16_t> source, std::span<const double> shape, bool falls, double gain)
{
    double* const to = m_buffer.data() + at;
    for (std::size_t i = 0; i < source.size(); ++i)
        to[i] += gain * source[i] * (falls ? shape[shape.size() - 1 - i] : shape[i]);
}

void TSynthesizer::Finish()
{
    m_position = m_previousMark = m_buffer.size();
}

void TSynthesizer::Drop(std::size_t count)
{
    m_buffer.erase(m_buffer.begin(), m_buffer.begin() + static_cast<std::ptrdiff_t>(count));
    m_position -= count;
    m_previousMark -= count;
}

void smoothIntensity(Records& records, float coefficient)
{
    std::vector<float> levels;
    for (const InstanceSynthesisData& unit : records)
    {
        if (!unit.IsUnit())
            continue;
        if (!unit.intensity)
            return;
        for (const std::uint16_t mark : unit.selectedMarks)
            levels.push_back(unit.intensity[mark]);
    }
    const auto blend = [coefficient](float neighbour, float own) { return (1 - coefficient) * neighbour + coefficient * own; };
    for (std::size_t i = 1; i < levels.size(); ++i)
        levels[i] = blend(levels[i - 1], levels[i]);
    for (std::size_t i = levels.size(); i-- > 1;)
        levels[i - 1] = blend(levels[i], levels[i - 1]);

    auto level = levels.begin();
    for (InstanceSynthesisData& unit : records)
        if (unit.IsUnit())
            for (const std::uint16_t mark : unit.selectedMarks)
                unit.gains.push_back(std::pow(10.0f, (*level++ - unit.intensity[mark]) / 20));
}

}
