#include "koreanvoice/unit_cutter.h"

#include "datakit/korean/unit_inventory.h"
#include "korean/synth/selection/phone_classes.h"
#include "koreanvoice/phrase_labels.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>

namespace qlv::koreanvoice {

using namespace korean;
using namespace recording;

namespace {

// The pitch where nothing voiced is near.
constexpr float kUsualPitch = 200;

// Straight lines lead over unvoiced frames.
std::vector<float> ContinuousPitch(std::span<const Frame> frames)
{
    std::vector<float> pitch(frames.size(), kUsualPitch);
    std::size_t last = frames.size();  // voiced
    for (std::size_t i = 0; i < frames.size(); ++i)
    {
        if (frames[i].pitch <= 0)
            continue;
        pitch[i] = frames[i].pitch;
        for (std::size_t gap = last < i ? last + 1 : 0; gap < i; ++gap)
        {
            const float way = last < i ? static_cast<float>(gap - last) / static_cast<float>(i - last) : 1;
            pitch[gap] = std::lerp(last < i ? pitch[last] : pitch[i], pitch[i], way);
        }
        last = i;
    }
    if (last < frames.size())
        std::fill(pitch.begin() + static_cast<std::ptrdiff_t>(last), pitch.end(), pitch[last]);
    return pitch;
}

float PowerOf(std::span<const std::int16_t> samples)
{
    double energy = 0;
    for (const double sample : samples)
        energy += sample * sample;
    return samples.empty() ? 0 : static_cast<float>(std::sqrt(energy / static_cast<double>(samples.size())));
}

// Many units are put end to end: waves that rise slowly through zero on both sides make no click.
std::size_t FindQuietPlace(std::span<const std::int16_t> samples, std::size_t near)
{
    constexpr std::size_t kFarthest = 100;
    std::size_t best = near;
    int least = std::numeric_limits<int>::max();
    for (std::size_t i = std::max<std::size_t>(near, kFarthest + 1) - kFarthest; i < std::min(near + kFarthest, samples.size()); ++i)
        if (samples[i - 1] <= 0 && samples[i] >= 0 && samples[i] - samples[i - 1] < least)
        {
            least = samples[i] - samples[i - 1];
            best = i;
        }
    return best;
}

class CPhrase
{
public:
    explicit CPhrase(Recording recording) : m_recording(std::move(recording)), m_pitch(ContinuousPitch(m_recording.frames))
    {
        for (const std::size_t end : m_recording.ends)
            m_cuts.push_back(FindQuietPlace(m_recording.samples, SampleAt(end)));
    }

    const std::vector<float>& Pitch() const { return m_pitch; }
    std::size_t SampleAt(std::size_t frame) const { return std::min(frame * kFrameSamples + Recording::kLag, m_recording.samples.size()); }

    // The first frame of a phone of the phrase, which is that behind the last one's end, too.
    std::size_t StartOf(std::size_t phone) const { return m_recording.ends[phone]; }

    Cut CutAt(std::size_t frame) const
    {
        constexpr std::size_t kAround = 2 * kFrameSamples;
        const std::size_t before = std::max<std::size_t>(frame, 1) - 1, behind = std::min(frame, m_pitch.size() - 1);
        Cut cut;
        cut.pitch = (m_pitch[before] + m_pitch[behind]) / 2;
        const std::size_t sample = SampleAt(frame), first = sample - std::min(sample, kAround);
        cut.power = PowerOf(std::span(m_recording.samples).subspan(first, std::min(sample + kAround, m_recording.samples.size()) - first));
        for (std::size_t i = 0; i < kCepstrum; ++i)
            cut.cepstrum[i] = (m_recording.frames[before].cepstrum[i] + m_recording.frames[behind].cepstrum[i]) / 2;
        return cut;
    }

    CutUnit MakeUnit(std::size_t phone, const TargetUnit& target, datakit::Bytes& sounds) const
    {
        const std::size_t start = StartOf(phone), end = StartOf(phone + 1);
        const std::size_t first = m_cuts[phone], length = m_cuts[phone + 1] - first;
        CutUnit cut;
        InventoryUnit& unit = cut.unit;
        unit.farLeft = target.farLeft;
        unit.left = target.left;
        unit.phone = target.phone;
        unit.right = target.right;
        unit.farRight = target.farRight;
        unit.classes = static_cast<std::uint8_t>(target.position << 2 | target.besideH);
        unit.duration = static_cast<std::int16_t>(length);
        unit.realPos = static_cast<std::int32_t>(sounds.size());
        const datakit::Bytes sound = datakit::CodeUnitSound(m_recording.samples, first, length, target.right);
        sounds.insert(sounds.end(), sound.begin(), sound.end());

        cut.start = CutAt(start);
        cut.end = CutAt(end);
        cut.pitch = m_pitch[(start + end) / 2];
        cut.power = PowerOf(std::span(m_recording.samples).subspan(first, length));
        return cut;
    }

private:
    Recording m_recording;
    std::vector<float> m_pitch;
    std::vector<std::size_t> m_cuts;     // where phones begin, in samples
};

}

CutSentence ReadAndCut(CSpeaker& speaker, const PlannedSentence& sentence)
{
    CutSentence cut;
    cut.spoken.phones.resize(sentence.units.size());
    for (std::size_t first = 0; first < sentence.units.size();)
    {
        std::size_t end = first;
        while (end < sentence.units.size() && !IsBreak(sentence.units[end].phone))
            ++end;
        if (end > first)
        {
            const std::size_t before = cut.spoken.pitch.size() * kFrameSamples;
            const CPhrase phrase(speaker.Speak(MakeLabels(sentence, first, end)));
            for (std::size_t i = first; i < end; ++i)
            {
                const std::size_t start = phrase.StartOf(i - first) * kFrameSamples;
                cut.spoken.phones[i] = {before + start, phrase.StartOf(i - first + 1) * kFrameSamples - start};
                cut.units.push_back(phrase.MakeUnit(i - first, sentence.units[i], cut.sounds));
            }
            cut.spoken.pitch.insert(cut.spoken.pitch.end(), phrase.Pitch().begin(), phrase.Pitch().end());
        }
        first = end + 1;
    }
    return cut;
}

}
