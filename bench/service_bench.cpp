// How 24 sentences at once become speech on 1 to 8 workers of the unit-selection service, with
// a module that hums. The time should fall as long as there are free cores.
#include "unitsel/service/audio/audio.h"
#include "unitsel/service/test_inventory.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <string>
#include <vector>

using namespace qlv::unitsel;

namespace {

// Takes the place of real synthesis, at little cost that is the same for each sentence, so that
// what is compared is how the service shares out its work.
void Hum(INode&, IPort& port)
{
    constexpr std::uint32_t kRate = 44100;

    // Three seconds of sound, 132,300 samples. The sine repeats about every 126 samples, near 350
    // Hz.
    std::vector<std::int16_t> samples(3 * kRate);
    for (std::size_t i = 0; i < samples.size(); ++i)
        samples[i] = static_cast<std::int16_t>(10000 * std::sin(static_cast<double>(i) / 20));
    port.getAudioDestination()->writeSamples(samples.data(), 3 * kRate, kRate);
    port.getAudioDestination()->writeEvent(EVENT_sentence, nullptr, 0);
}

void SpeakTwentyFourSentences(benchmark::State& state)
{
    TestInventory inventory;
    // Registered before the service starts, under the module name "PSOLA".
    inventory.modules.Add("PSOLA", Hum);
    if (inventory.Start(static_cast<std::int32_t>(state.range(0))) != 0)
        return state.SkipWithError("the service doesn't start");
    // One buffer for all tasks: the audio is fetched only to drain it, and each fetch writes over
    // the last.
    std::vector<char> audio(10'000'000);
    for (auto _ : state)
    {
        // All tasks are started before the first is fetched from, otherwise the sentences would be
        // spoken one after another whatever the number of workers.
        std::vector<TTSTask*> tasks(24);
        for (TTSTask*& task : tasks)
        {
            task = CreateTask();
            SetTaskText(task, "The crossing took about three hours and cost $14.50, tea included.");
            StartTask(task);
        }
        for (TTSTask* const task : tasks)
        {
            // Drains the task until nothing more comes, and only then is it deleted.
            while (FetchAudio(task, audio.data()) > 0)
                continue;
            DeleteTask(task);
        }
    }
    state.SetItemsProcessed(state.iterations() * 24);
}
// Real time, because the work is done in the workers' threads, which the processor time of the
// calling thread leaves out.
BENCHMARK(SpeakTwentyFourSentences)->ArgName("workers")->Arg(1)->Arg(2)->Arg(4)->Arg(8)->UseRealTime()->Unit(benchmark::kMillisecond);

}
