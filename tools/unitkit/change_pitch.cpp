/*
 * Changes the pitch of a diphone's halves independently, by laying its periods closer together or
 * further apart. First it chooses recorded periods and their new lengths, left half before right,
 * then the synthesizer overlaps them. The new marks and spectra are written from the same choice,
 * so they fit the new samples.
 */
#include "unitkit/change_pitch.h"

#include "unitsel/modules/psola/overlap_add.h"

#include <algorithm>
#include <cmath>

namespace qlv::unitkit {

DiphoneRecording ChangePitch(const DiphoneRecording& recording, double left, double right)
{
    // The synthesizer cuts off parts of samples: some more than whole ones stay as they are.
    constexpr double kPartOfSample = 0.25;
    std::vector<float> marks;
    for (const std::uint32_t mark : recording.marks)
        marks.push_back(static_cast<float>(mark) / kDiphoneRate);

    // Higher periods are shorter: some come twice, so that the half lasts as long. Its last one
    // stays the last.
    std::vector<std::uint16_t> selected;
    std::vector<float> periods;
    const auto addHalf = [&](std::size_t before, std::size_t last, double factor) {
        const auto recorded = last - before;
        // 10 periods made 1.2 times higher become 12. Even a very short half keeps one.
        const auto count = std::max<std::size_t>(static_cast<std::size_t>(std::lround(static_cast<double>(recorded) * factor)), 1);
        for (std::size_t i = 1; i <= count; ++i)
        {
            // Rounded up, so that the first is never `before` itself, which has no period of this
            // half in front of it, and the last is exactly `last`. With 10 periods for 12 places,
            // the 5th and the 10th come twice.
            const std::size_t mark = before + (i * recorded + count - 1) / count;
            selected.push_back(static_cast<std::uint16_t>(mark));
            const double period = std::round((recording.marks[mark] - recording.marks[mark - 1]) / factor);
            periods.push_back(static_cast<float>((period + kPartOfSample) / kDiphoneRate));
        }
    };
    addHalf(0, recording.middle, left);
    const std::size_t middle = selected.size();
    addHalf(recording.middle, marks.size() - 1, right);

    unitsel::PSOLA::TSynthesizer synthesizer(kDiphoneRate);
    synthesizer.synthesize({.source = recording.samples, .offset = 2 * kPartOfSample / kDiphoneRate, .marks = marks, .selected = selected, .periods = periods, .gains = {}, .gain = 1, .nextPeriod = periods.back()});
    synthesizer.Finish();

    // The mark at 0 stands in front of all chosen periods, so the index of the middle is the
    // number of periods on the left.
    DiphoneRecording changed{.name = recording.name, .samples = {}, .marks = {0}, .spectra = {recording.spectra[0]}, .middle = middle};
    for (const double sample : synthesizer.FinishedSamples())
        changed.samples.push_back(static_cast<std::int16_t>(std::clamp(sample, -32768.0, 32767.0)));
    for (std::size_t i = 0; i < selected.size(); ++i)
    {
        // Rounding takes the quarter of a sample off again: 128.25 becomes 128.
        changed.marks.push_back(changed.marks.back() + static_cast<std::uint32_t>(std::lround(periods[i] * kDiphoneRate)));
        changed.spectra.push_back(recording.spectra[selected[i]]);
    }
    return changed;
}

}
