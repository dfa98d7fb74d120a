// How many times faster than speech each vocoder is, and what its tables cost.
#include "synth/vocoder.h"

#include <benchmark/benchmark.h>

#include <array>
#include <cmath>

using namespace qlv;
using namespace qlv::synth;

namespace {

// Ten seconds that sound like vowels between hisses, two thirds of them voiced.
VocoderFrames MakeSpeech(int rate, int framePeriod)
{
    constexpr std::uint32_t kCoefficients = 25, kBandCount = 5;

    VocoderFrames frames;
    // At a rate of 16000 and a period of 80 samples, 160000 / 80 makes 2000 frames.
    frames.m_count = static_cast<std::uint32_t>(10 * rate / framePeriod);
    frames.m_spectrum = {kCoefficients, std::vector<float>(kCoefficients * frames.m_count)};
    frames.m_logF0 = {1, std::vector<float>(frames.m_count)};
    frames.m_bands = {kBandCount, std::vector<float>(kBandCount * frames.m_count, -9)};
    frames.m_voiced.resize(frames.m_count);
    for (std::uint32_t t = 0; t < frames.m_count; ++t)
    {
        // Of every 60 frames, 0 to 39 are voiced and 40 to 59 are not.
        const bool voiced = t % 60 < 40;
        const auto time = static_cast<float>(t);
        frames.m_voiced[t] = voiced;
        // The pitch swings between 150 and 230 Hz and is stored as a natural logarithm.
        frames.m_logF0.m_values[t] = std::log(190 + 40 * std::sin(time / 90));
        float* const cepstrum = frames.m_spectrum.Row(t);
        cepstrum[0] = voiced ? 7 : 5;
        cepstrum[1] = voiced ? 1.5f : -1.5f;
        // Dividing by the index makes higher coefficients weaker, from at most 1/2 down to 1/24.
        for (std::uint32_t i = 2; i < kCoefficients; ++i)
            cepstrum[i] = std::sin(time / 20 + static_cast<float>(i)) / static_cast<float>(i);
    }
    return frames;
}

void Speak(benchmark::State& state)
{
    _TypeCtrlParam control;
    control.m_vocoder = static_cast<std::int32_t>(state.range(0));
    control.m_sampling_rate = static_cast<std::int32_t>(state.range(1));
    control.m_fft_length = static_cast<std::int32_t>(state.range(2));
    _sTypeArbiter arbiter;
    arbiter.m_ctrl_param = &control;
    const VocoderFrames speech = MakeSpeech(control.m_sampling_rate, control.m_frame_period);
    VocoderFrames frames = speech;
    // This vocoder is dropped at once: work that is done only for the first one stays out of the
    // measured time.
    CreateVocoder(arbiter, frames);

    std::int64_t samples = 0;
    for (auto _ : state)
    {
        // Every round starts from the same frames, whatever became of the last copy. Copying them
        // and creating the vocoder are part of the measured time.
        frames = speech;
        const std::unique_ptr<IVocoder> vocoder = CreateVocoder(arbiter, frames);
        std::array<std::int16_t, 80> block;
        // GetFrame answers how many samples it wrote, and 0 ends the sound.
        while (const int written = vocoder->GetFrame(block.data(), static_cast<int>(block.size())))
            samples += written;
        benchmark::DoNotOptimize(block);
    }
    // The samples of all rounds make seconds of speech, which the library divides by the time
    // taken.
    state.counters["times_real_time"] =
        benchmark::Counter(static_cast<double>(samples) / control.m_sampling_rate, benchmark::Counter::kIsRate);
}
// The product gives six runs, three types with two lengths each, and the line with 24000 adds a
// seventh.
BENCHMARK(Speak)
    ->ArgNames({"type", "rate", "fft"})
    ->ArgsProduct({{5, 7, 11}, {16000}, {512, 1024}})
    ->Args({5, 24000, 512})
    ->Unit(benchmark::kMillisecond);

}
