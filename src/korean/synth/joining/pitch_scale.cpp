/*
 * Raises or lowers the pitch of voiced speech by laying its periods down again shorter or longer,
 * and repeats or drops some so that the length stays about the same. Ch_PitDur leads: MarkPeriods
 * measures the periods, Dur_Flag decides how often each is taken, and AddPeriod appends one
 * blended piece at a time. Lengths and flags are lists that share an index. What lies behind the
 * last marked period is copied unchanged.
 */
#include "korean/synth/joining/pitch_scale.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <numbers>
#include <numeric>
#include <optional>

namespace qlv::korean {

namespace {

constexpr int kLongestWindow = 199, kShortestPeriod = 40, kLongestPeriod = 290;
constexpr std::size_t kMostPeriods = 100;

// By place and length of the window.
using CosineTable = std::array<std::array<float, kLongestWindow + 1>, kLongestWindow + 1>;
const CosineTable& fCosWin()
{
    static const CosineTable table = [] {
        CosineTable made{};
        // Starts at 2 because length - 1 is the divisor. For a given length the values fall from 1
        // to -1.
        for (int length = 2; length <= kLongestWindow; ++length)
            for (int i = 0; i < length; ++i)
                made[i][length] = static_cast<float>(std::cos(std::numbers::pi * i / (length - 1)));
        return made;
    }();
    return table;
}

int LowestIn(const std::int16_t* input, int first, int last)
{
    return static_cast<int>(std::min_element(input + first, input + last + 1) - input);
}

// The length of the period behind `start`, near `period`; nothing when no place looks much more
// alike than the others.
std::optional<int> SearchPitchPeriod(const std::int16_t* input, int start, int period)
{
    const int first = start + static_cast<int>(0.8 * period), end = start + static_cast<int>(1.2 * period);
    std::int32_t least = 100'000'000, sum = 0;
    int best = 0;
    for (int next = first; next < end; ++next)
    {
        std::int32_t distance = 0;
        for (int i = 0; i < period; ++i)
            distance += std::abs(input[start + i] - input[next + i]);
        // Summing tenths stays within 32 bits: for a period of 290, some 116 places times 290 *
        // 65535 would not.
        sum += distance / 10;
        if (distance < least)
        {
            least = distance;
            best = next;
        }
    }
    // The tenth and the 8 ask for a least distance below 0.8 of the mean: if the mean is 10000,
    // sum / (end - first) is 1000 and the best must be under 8000.
    if (first >= end || !(static_cast<float>(sum / (end - first)) * 8.0f > static_cast<float>(least)))
        return {};
    return best - start;
}

// Noise changes sign often, a voiced period seldom. At a mean size of 50 or less, 2 crossings
// still pass; above that, 29 do.
bool IsPeriodicFrame(const std::int16_t* input, int length)
{
    constexpr int kQuiet = 50, kMostCrossings = 30, kMostQuietCrossings = 3;
    if (length <= 0)
        return true;
    int sum = 0, crossings = 0;
    for (int i = 0; i < length; ++i)
    {
        sum += std::abs(input[i]);
        crossings += i + 1 < length && (input[i] < 0) != (input[i + 1] < 0);
    }
    return crossings < (sum / length <= kQuiet ? kMostQuietCrossings : kMostCrossings);
}

// From the start of the input to where it stops being periodic.
std::vector<std::int16_t> MarkPeriods(std::span<const std::int16_t> input, int period)
{
    const auto end = static_cast<int>(input.size());
    std::vector<std::int16_t> periods(2, static_cast<std::int16_t>(period));
    // The first two lengths are assumed, so the list is never empty. Marks sit on low points and
    // only their distances are kept, so the places Ch_PitDur adds up lie as much as half a period
    // behind the marks.
    int mark = LowestIn(input.data(), static_cast<int>(1.5 * period), 2 * period);
    while (mark + 2.15 * period < end)
    {
        period = SearchPitchPeriod(input.data(), mark, period).value_or(period);
        if (!IsPeriodicFrame(&input[static_cast<std::size_t>(mark)], period) || period < kShortestPeriod || period > kLongestPeriod)
            break;
        const int around = static_cast<int>(0.15 * period);
        // The match gives only a rough length; the lowest sample near it, 85 to 115 behind the
        // mark for a period of 100, settles it.
        const int next = LowestIn(input.data(), mark + period - around, mark + period + around);
        period = next - mark;
        mark = next;
        if (periods.size() == kMostPeriods || mark > end)
            break;
        periods.push_back(static_cast<std::int16_t>(period));
    }
    return periods;
}

// The start of one period fades out while the end of another fades in.
void AddPeriod(const std::int16_t* start, int startLength, const std::int16_t* end, int endLength, int length, std::vector<std::int16_t>& output)
{
    const std::size_t place = output.size();
    // New samples are zero, so the second loop can add everywhere. The pointer must come after the
    // resize, which may move the samples.
    output.resize(place + static_cast<std::size_t>(length));
    std::int16_t* const out = output.data() + place;
    startLength = std::min(startLength, length);
    endLength = std::min(endLength, length);
    const auto weighted = [](std::int16_t sample, float weight) { return static_cast<std::int16_t>(sample * (0.5 * weight)); };
    for (int i = 0; i < startLength; ++i)
        out[i] = weighted(start[i], 1 + fCosWin()[i][startLength]);
    for (int i = 0; i < endLength; ++i)
    {
        std::int16_t& sample = out[length - endLength + i];
        sample = static_cast<std::int16_t>(sample + weighted(end[i - endLength], 1 - fCosWin()[i][endLength]));
    }
}

}

std::vector<std::int16_t> Dur_Flag(int count, float ratio)
{
    std::vector<std::int16_t> flags(static_cast<std::size_t>(std::max(count, 0)));
    const auto add = [&flags](int i, int value) {
        if (i >= 0 && i < static_cast<int>(flags.size()))
            flags[static_cast<std::size_t>(i)] = static_cast<std::int16_t>(flags[static_cast<std::size_t>(i)] + value);
    };
    const auto n = static_cast<float>(count);
    if (ratio > 1)
    {
        const int extra = static_cast<int>(static_cast<double>(n * (ratio - 1)) + 0.5);
        if (extra == 0 || count < 2)
            return flags;
        // Period 0 gets no extras, as Ch_PitDur blends them with the period before. Ten periods at
        // ratio 1.5 need 5 more: each is 0, rest is 5, and places 1, 3, 5, 7 and 9 get one.
        const int each = extra / (count - 1), rest = extra % (count - 1);
        for (int i = 1; i < count; ++i)
            add(i, each);
        for (int k = 0; k < rest; ++k)
            add(static_cast<int>(static_cast<float>(k) * (n / static_cast<float>(rest))) + 1, 1);
        return flags;
    }

    const int drop = static_cast<int>(static_cast<double>(n * (1 - ratio)) + 0.5);
    if (drop == 0)
        return flags;
    const int keep = count - drop;
    // Dropping up to half takes one period out of a pair: for 2 out of 10, places 0 and 5 get -1,
    // and 1 and 6 go.
    if (count >= 2 * drop)
        for (int k = 0; k < drop; ++k)
            add(k * (count / drop), -1);
    else if (keep <= 1)
        add(0, 1 - count);
    else
    {
        // Here whole groups shrink to one period. To keep 3 of 10, step is 7 / 3 = 2: places 0 and
        // 2 get -1, and place 4 gets -5 to cover the remainder.
        const int step = drop / keep;
        for (int k = 0; k + 1 < keep; ++k)
            add(k * step, 1 - step);
        add((keep - 1) * step, 1 - count + step * (keep - 1));
    }
    return flags;
}

void Ch_PitDur(std::span<const std::int16_t> input, int period, float scale, std::vector<std::int16_t>& output)
{
    const std::vector<std::int16_t> periods = MarkPeriods(input, period);
    // Periods `scale` times as long must be 1 / scale times as many: 8 periods of 100 samples at
    // 0.8 become 10 of 80.
    const std::vector<std::int16_t> flags = Dur_Flag(static_cast<int>(periods.size()), 1 / scale);
    output.clear();

    const std::int16_t* place = input.data();
    // The cap keeps the lengths inside the cosine table.
    const auto scaled = [scale](int length) { return std::min(static_cast<int>(static_cast<float>(length) * scale), kLongestWindow); };
    for (std::size_t m = 0; m < periods.size();)
    {
        const int own = periods[m], flag = flags[m];
        if (flag > 0)
        {
            // Between the period before and this one, then this one itself.
            const int before = periods[m - 1];
            // An extra piece begins with the sample at `place` and ends with the one just before
            // it, so the next piece, which begins at `place` again, follows without a jump.
            for (int k = 0; k < flag; ++k)
                AddPeriod(place, own, place, before, scaled((before + own) / 2), output);
        }
        // With a negative flag the piece starts like this period and ends like the last one
        // dropped, which leads on to what follows.
        const std::size_t last = std::min(m + static_cast<std::size_t>(std::max(-flag, 0)), periods.size() - 1);
        const int closing = periods[last];
        const std::int16_t* const end = std::accumulate(periods.begin() + static_cast<std::ptrdiff_t>(m),
                                                        periods.begin() + static_cast<std::ptrdiff_t>(last) + 1, place);
        AddPeriod(place, own, end, closing, scaled(last == m ? own : (closing + own) / 2), output);
        place = end;
        m = last + 1;
    }

    const std::int16_t* const inputEnd = input.data() + input.size();
    // The assumed periods can outrun a short input: 150 samples with a period of 100 bring `place`
    // to 200, and 50 samples are cut off again.
    if (place <= inputEnd)
        output.insert(output.end(), place, inputEnd);
    else
        output.resize(output.size() - std::min(output.size(), static_cast<std::size_t>(place - inputEnd)));
}

}
