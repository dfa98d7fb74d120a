// How many times faster than speech a sentence's parameters are made, for each form in
// which a voice's pdfs are stored, held in memory or read on demand.
#include "synth/streams.h"
#include "synth/test_voice.h"

#include <benchmark/benchmark.h>

using namespace qlv;
using namespace qlv::synth;

namespace {

void MakeParameters(benchmark::State& state)
{
    // The first argument picks the form in which the test voice is stored, the second whether its
    // pdfs are held in memory. Both are settled before the model loads.
    CTestVoice voice(MakeTestVoice(), static_cast<datakit::VoiceForm>(state.range(0)));
    voice.config.GetModelFiles()->m_pdfs_in_memory = static_cast<std::uint32_t>(state.range(1));
    CModel model(&voice.config);
    model.Load();
    frontend::CLabel labels(&voice.config);
    CSstream states(&voice.config, &model, &labels);
    // Each stage takes the one before it: labels give states, and states give parameters.
    CPstream parameters(&voice.config, &model, &states);

    double seconds = 0;
    for (auto _ : state)
    {
        // Forty labels, two alternating sounds twenty times over.
        for (int i = 0; i < 20; ++i)
            for (const char* const label : {"x^x-a+s", "x^x-s+a"})
                labels.Add(label);
        states.Initialize();
        // Each step that answers 0 yields a stretch whose parameters are made, counted and freed
        // before the next.
        while (states.Step() == 0)
        {
            parameters.Create();
            const _TypeCtrlParam& control = *voice.config.GetCtrlParam();
            // The frame period is in samples: 200 frames of 80 samples at 16,000 per second are
            // one second.
            seconds += static_cast<double>(parameters.PSTREAM_nFrames()) * control.m_frame_period / control.m_sampling_rate;
            parameters.Free();
        }
        states.Finalize();
        labels.Finalize();
    }
    state.counters["times_real_time"] = benchmark::Counter(seconds, benchmark::Counter::kIsRate);
}
// Four runs, one for each pairing of form and storage.
BENCHMARK(MakeParameters)
    ->ArgNames({"quantized", "in_memory"})
    ->ArgsProduct({{0, 1}, {1, 0}})
    ->Unit(benchmark::kMicrosecond);

}
