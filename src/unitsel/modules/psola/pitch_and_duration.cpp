#include "unitsel/modules/psola/sound_record.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace qlv::unitsel::PSOLA {
namespace {

float Sum(const std::vector<float>& periods, std::size_t from, std::size_t to)
{
    return std::accumulate(periods.begin() + static_cast<std::ptrdiff_t>(from), periods.begin() + static_cast<std::ptrdiff_t>(to), 0.0f);
}

// What the recording of these periods lasted: pitch has changed the voiced ones.
float RecordedLength(const InstanceSynthesisData& unit, std::size_t from, std::size_t to)
{
    float sum = 0;
    for (std::size_t k = from; k < to; ++k)
        sum += unit.IsVoiced(k) ? unit.periods[k] * unit.PitchFactor() : unit.periods[k];
    return sum;
}

// Both drop periods from the outer edge while the half stays longer than `target`, but never the
// last one that is left of the unit.
void ShortenRight(InstanceSynthesisData& unit, float target)
{
    const std::vector<float>& periods = unit.periods;
    const std::size_t first = std::max<std::size_t>(unit.LeftPeriods(), 1);
    float sum = Sum(periods, unit.LeftPeriods(), periods.size());
    std::size_t end = periods.size();
    while (end > first && sum - periods[end - 1] > target)
        sum -= periods[--end];
    unit.ReplacePeriods(end, periods.size(), {}, {});
}

void ShortenLeft(InstanceSynthesisData& unit, float target)
{
    const std::vector<float>& periods = unit.periods;
    const std::size_t end = std::min(unit.LeftPeriods(), periods.size() - 1);
    float sum = Sum(periods, 0, unit.LeftPeriods());
    std::size_t begin = 0;
    while (begin < end && sum - periods[begin] > target)
        sum -= periods[begin++];
    unit.ReplacePeriods(0, begin, {}, {});
}

// Gives the periods from `at` on a copy each of these lengths, in front of them or behind them.
void InsertCopies(InstanceSynthesisData& unit, std::size_t at, const std::vector<float>& lengths, bool inFront)
{
    std::vector<float> periods;
    std::vector<std::uint16_t> marks;
    for (std::size_t i = 0; i < lengths.size(); ++i)
    {
        const float own = unit.periods[at + i];
        periods.insert(periods.end(), {inFront ? lengths[i] : own, inFront ? own : lengths[i]});
        marks.insert(marks.end(), 2, unit.selectedMarks[at + i]);
    }
    unit.ReplacePeriods(at, at + lengths.size(), periods, marks);
}

// Both walk from the outer edge to the middle, again and again until the half is long enough.
// A copy lies halfway between its period and the neighbour on the side of the middle.
void LengthenRight(InstanceSynthesisData& unit, float target)
{
    const std::vector<float>& periods = unit.periods;
    const std::size_t left = unit.LeftPeriods();
    float sum = Sum(periods, left, periods.size());
    while (sum < target)
    {
        std::vector<float> copies;
        // The unit's very first period gets none.
        for (std::size_t k = periods.size(); k-- > std::max<std::size_t>(left, 1) && sum < target;)
        {
            copies.push_back(unit.selectedMarks[k] > unit.midIndex ? (periods[k] + periods[k - 1]) / 2 : periods[k]);
            sum += copies.back();
        }
        if (copies.empty())
            return;
        std::ranges::reverse(copies);
        InsertCopies(unit, periods.size() - copies.size(), copies, true);
    }
}

void LengthenLeft(InstanceSynthesisData& unit, float target)
{
    const std::vector<float>& periods = unit.periods;
    float sum = Sum(periods, 0, unit.LeftPeriods());
    while (sum < target)
    {
        std::vector<float> copies;
        for (std::size_t k = 0, left = unit.LeftPeriods(); k < left && sum < target; ++k)
        {
            const bool hasNeighbour = unit.selectedMarks[k] + 1 < unit.midIndex && k + 1 < periods.size();
            copies.push_back(hasNeighbour ? (periods[k] + periods[k + 1]) / 2 : periods[k]);
            sum += copies.back();
        }
        if (copies.empty())
            return;
        InsertCopies(unit, 0, copies, false);
    }
}

}

void scalePitch(Records& records)
{
    for (InstanceSynthesisData& unit : records)
    {
        if (!unit.HasPeriods())
            continue;
        const float factor = 1 / unit.PitchFactor();
        for (std::size_t k = 0; k < unit.periods.size(); ++k)
            if (unit.IsVoiced(k))
                unit.periods[k] *= factor;
        if (unit.voicedFlags.back())
            unit.lastPeriod *= factor;
    }
}

void scaleDuration(Records& records)
{
    constexpr float kMostExcess = 0.03f;  // seconds; beyond, one sound would pay for too many others

    // Halves change by whole periods, so most come out too long: those behind them make up for it.
    float excess = 0;
    for (InstanceSynthesisData& unit : records)
    {
        if (!unit.HasPeriods())
            continue;
        const float owed = excess / 2;
        const auto change = [&](std::size_t from, std::size_t to, bool isVoiced, auto shorten, auto lengthen) {
            const auto whole = [&] { return Sum(unit.periods, 0, unit.periods.size()); };
            const float length = Sum(unit.periods, from, to), rest = whole() - length;
            const float wanted = unit.DurationFactor() * RecordedLength(unit, from, to);
            if (wanted < length)
                shorten(unit, wanted - owed);
            else if (wanted > length && isVoiced)  // repeated noise would hum
                lengthen(unit, wanted - owed);
            else
                return;
            excess += whole() - rest - wanted;
        };
        const std::size_t middle = unit.LeftPeriods();
        change(middle, unit.periods.size(), unit.target.rightInfo.voiced, ShortenRight, LengthenRight);
        change(0, middle, unit.target.leftInfo.voiced, ShortenLeft, LengthenLeft);
        excess = std::clamp(excess, -kMostExcess, kMostExcess);
    }
}

void smoothPitch(Records& records, float factor, float decay, float sampleRate)
{
    constexpr double kLeastJump = 0.01;    // of the longer period
    constexpr float kLeastOfPeriod = 0.5f; // no correction makes a period shorter than that
    struct Jump
    {
        std::size_t position;
        float size;
    };
    if (!(factor > 0))
        return;
    std::vector<float> periods;
    std::vector<bool> voiced;
    std::vector<Jump> jumps;
    periods.reserve(32 * records.size());
    float before = -1;
    for (const InstanceSynthesisData& unit : records)
    {
        if (!unit.IsUnit())
            continue;
        if (!periods.empty() && voiced.back() && unit.HasPeriods() && unit.voicedFlags[0] && before > 0)
        {
            const float first = unit.periods[0];
            if (std::abs(first - before) / std::max(first, before) > kLeastJump)
                jumps.push_back({periods.size(), before - first});
        }
        before = unit.lastPeriod;
        periods.insert(periods.end(), unit.periods.begin(), unit.periods.end());
        for (std::size_t k = 0; k < unit.periods.size(); ++k)
            voiced.push_back(unit.IsVoiced(k));
    }

    factor = std::min(factor, 1.0f);
    decay = std::clamp(decay, 0.0f, 0.9f);
    for (const Jump& jump : jumps)
    {
        float change = factor * 0.5f * jump.size;
        for (std::size_t up = jump.position, down = jump.position - 1; std::abs(change) > 1 / sampleRate;)
        {
            if (up < periods.size())
                periods[up++] += change;
            change *= decay;
            if (down != 0)
                periods[down--] -= change;
        }
    }

    std::size_t at = 0;
    for (InstanceSynthesisData& unit : records)
        if (unit.HasPeriods())
            for (float& period : unit.periods)
            {
                if (voiced[at])
                    period = std::max((1 - factor) * period + factor * periods[at], kLeastOfPeriod * period);
                ++at;
            }
}

}
