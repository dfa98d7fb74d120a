// How loud and high does a voice speak, and where is it silent? For each line of the input a line with its
// loudest sample, of at most 32768, and the pitch in Hz every 5 ms: 0 where sounds have none, "-" in silence.
// "\n" within a line begins a new one.
//
//     speech-pitch es_ES f00 build/voices < SENTENCES
#include <qlv/qlv.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <iostream>
#include <numeric>
#include <string>
#include <vector>

namespace {

constexpr double kLowest = 60, kHighest = 520;  // Hz
constexpr double kWindow = 0.012;               // seconds that are compared with those one period later
constexpr double kFrame = 0.005;

struct Candidate
{
    double pitch = 0;  // 0: none
    double cost = 0;   // of this path
    std::size_t from = 0;
};

// The samples smoothed, so that the first harmonics count.
std::vector<double> Smooth(const std::vector<double>& samples, std::size_t width)
{
    std::vector<double> sums(samples.size() + 1);
    std::partial_sum(samples.begin(), samples.end(), sums.begin() + 1);
    std::vector<double> smooth(samples.size());
    for (std::size_t i = 0; i < samples.size(); ++i)
    {
        const std::size_t begin = i - std::min(i, width / 2), end = std::min(begin + width, samples.size());
        smooth[i] = (sums[end] - sums[begin]) / static_cast<double>(width);
    }
    return smooth;
}

// How much the sound repeats itself after each number of samples; its peaks are periods.
std::vector<Candidate> PeriodsAt(const std::vector<double>& samples, std::size_t centre, double rate)
{
    constexpr double kLeast = 0.3, kNoPitch = 0.45, kShorter = 0.25;  // how like; and by how much short periods are preferred
    constexpr double kFloor = 30;                                     // a level of noise

    const auto window = static_cast<std::size_t>(kWindow * rate);
    const auto shortest = static_cast<std::size_t>(rate / kHighest), longest = static_cast<std::size_t>(rate / kLowest);
    std::vector<double> likeness(longest + 2);
    for (std::size_t lag = shortest - 1; lag < likeness.size(); ++lag)
    {
        const std::size_t half = (window + lag) / 2;
        if (centre < half || centre + half + 1 >= samples.size())
            break;
        double product = 0, first = window * kFloor * kFloor, second = first;
        for (std::size_t i = centre - half, end = i + window; i < end; ++i)
        {
            product += samples[i] * samples[i + lag];
            first += samples[i] * samples[i];
            second += samples[i + lag] * samples[i + lag];
        }
        likeness[lag] = product / std::sqrt(first * second);
    }
    std::vector<Candidate> candidates = {{0, kNoPitch}};
    for (std::size_t lag = shortest; lag <= longest; ++lag)
    {
        const double before = likeness[lag - 1], here = likeness[lag], after = likeness[lag + 1];
        if (here < kLeast || here < before || here <= after)
            continue;
        const double shift = 0.5 * (before - after) / (before - 2 * here + after);
        const double period = static_cast<double>(lag) + shift;
        candidates.push_back({rate / period, 1 - here * (1 - kShorter * period / static_cast<double>(longest))});
    }
    return candidates;
}

// The way through all frames that jumps least and follows the best periods.
std::vector<double> TrackPitch(const std::vector<double>& samples, double rate)
{
    constexpr double kJump = 1.2, kOnset = 0.25;  // for an octave; for a voice that begins or ends

    std::vector<std::vector<Candidate>> frames;
    for (double time = 0; time * rate < static_cast<double>(samples.size()); time += kFrame)
    {
        std::vector<Candidate> candidates = PeriodsAt(samples, static_cast<std::size_t>(time * rate), rate);
        if (!frames.empty())
            for (Candidate& candidate : candidates)
            {
                double best = 1e9;
                for (std::size_t i = 0; i < frames.back().size(); ++i)
                {
                    const Candidate& before = frames.back()[i];
                    const bool isBoth = before.pitch > 0 && candidate.pitch > 0;
                    const double change = isBoth ? kJump * std::abs(std::log2(candidate.pitch / before.pitch)) : before.pitch != candidate.pitch ? kOnset : 0;
                    if (before.cost + change < best)
                    {
                        best = before.cost + change;
                        candidate.from = i;
                    }
                }
                candidate.cost += best;
            }
        frames.push_back(std::move(candidates));
    }
    std::vector<double> pitch(frames.size());
    std::size_t at = frames.empty() ? 0 : static_cast<std::size_t>(std::ranges::min_element(frames.back(), {}, &Candidate::cost) - frames.back().begin());
    for (std::size_t frame = frames.size(); frame-- > 0; at = frames[frame][at].from)
        pitch[frame] = frames[frame][at].pitch;
    return pitch;
}

std::vector<double> Speak(const std::string& text)
{
    std::vector<double> samples;
    if (QLVInputText(text.c_str()) != QLV_OK)
        return samples;
    std::array<std::int16_t, QLV_BLOCK_SAMPLES> block;
    for (std::uint32_t result; (result = QLVSynthesize(block.data())) <= QLV_CHUNK_END && result != QLV_TEXT_DONE;)
        if (result == QLV_OK)
            samples.insert(samples.end(), block.begin(), block.end());
    return samples;
}

}

int main(int argc, char** argv)
{
    constexpr double kSilence = 40;  // dB below the loudest sound

    const std::string locale = argc == 4 ? argv[1] : "", voice = argc == 4 ? argv[2] : "";
    if (locale.size() < 5 || voice.size() != 3)
    {
        std::fprintf(stderr, "usage: speech-pitch LOCALE VOICE VOICES_FOLDER < SENTENCES\n");
        return 2;
    }
    const bool isDictionary = locale.ends_with("_dict");  // reads the entries of one
    if (QLVSetVoice(isDictionary, argv[3], '/', locale.substr(0, 2).c_str(), locale.substr(3, 2).c_str(), voice.substr(0, 1).c_str(),
                    static_cast<std::uint32_t>(std::stoul(voice.substr(1)))) != QLV_OK || QLVInitialize() != QLV_OK)
    {
        std::fprintf(stderr, "speech-pitch: there is no voice %s %s in %s\n", argv[1], argv[2], argv[3]);
        return 1;
    }
    for (std::string line; std::getline(std::cin, line); std::printf("\n"))
    {
        for (std::size_t at = 0; (at = line.find("\\n", at)) != line.npos;)
            line.replace(at, 2, "\n");
        const std::vector<double> samples = Speak(line);
        const double rate = QLVGetSamplingRate();
        const std::vector<double> pitch = TrackPitch(Smooth(samples, static_cast<std::size_t>(rate / 2000)), rate);
        std::vector<double> levels;
        const auto size = static_cast<std::size_t>(rate * kFrame);
        for (std::size_t frame = 0; frame < pitch.size(); ++frame)
        {
            const auto begin = samples.begin() + static_cast<std::ptrdiff_t>(frame * size), end = samples.begin() + static_cast<std::ptrdiff_t>(std::min((frame + 1) * size, samples.size()));
            levels.push_back(10 * std::log10(1 + std::inner_product(begin, end, begin, 0.0) / static_cast<double>(size)));
        }
        double loudest = 0;
        for (const double sample : samples)
            loudest = std::max(loudest, std::abs(sample));
        std::printf("%.0f ", loudest);
        const double silence = levels.empty() ? 0 : *std::ranges::max_element(levels) - kSilence;
        for (std::size_t frame = 0; frame < pitch.size(); ++frame)
            levels[frame] < silence ? std::printf("- ") : std::printf("%.0f ", pitch[frame]);
    }
    QLVFinalize();
}
