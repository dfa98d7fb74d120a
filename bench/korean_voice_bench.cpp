// How soon and how fast the voice of recorded Korean units speaks a sentence of ten words.
#include <benchmark/benchmark.h>
#include <qlv/qlv.h>

#include <array>
#include <cstdint>

namespace {

constexpr char kTenWords[] = "오늘은 날씨가 아주 좋아서 친구와 함께 가까운 공원에서 오랫동안 산책했습니다.";

// Answers true only if the voice was chosen and then initialized; if the choice fails, nothing is
// initialized.
bool Load() { return QLVSetVoice(0, QLV_VOICES, '/', "ko", "KR", "x", 1) == QLV_OK && QLVInitialize() == QLV_OK; }

void TextToFirstBlock(benchmark::State& state)
{
    if (!Load())
        return state.SkipWithError("there is no voice");
    std::array<std::int16_t, QLV_BLOCK_SAMPLES> block;
    for (auto _ : state)
    {
        QLVInputText(kTenWords);
        // The end of a chunk is not yet a block to play, so the call is repeated until it answers
        // anything else. What remains of the sentence is dropped.
        while (QLVSynthesize(block.data()) == QLV_CHUNK_END)
            ;
    }
}
BENCHMARK(TextToFirstBlock)->Unit(benchmark::kMillisecond);

void TextToSamples(benchmark::State& state)
{
    if (!Load())
        return state.SkipWithError("there is no voice");
    std::array<std::int16_t, QLV_BLOCK_SAMPLES> block;
    double samples = 0;
    for (auto _ : state)
    {
        QLVInputText(kTenWords);
        // Goes on through blocks and chunk ends, and stops when the text is done or at a result
        // above QLV_CHUNK_END. Only QLV_OK adds a block's samples.
        for (std::uint32_t result; (result = QLVSynthesize(block.data())) <= QLV_CHUNK_END && result != QLV_TEXT_DONE;)
            samples += result == QLV_OK ? QLV_BLOCK_SAMPLES : 0;
    }
    // Samples over the sampling rate are seconds of speech; as a rate they become seconds spoken
    // per second of work.
    state.counters["times_real_time"] = benchmark::Counter(samples / QLVGetSamplingRate(), benchmark::Counter::kIsRate);
}
BENCHMARK(TextToSamples)->Unit(benchmark::kMillisecond);

void LoadVoice(benchmark::State& state)
{
    for (auto _ : state)
    {
        if (!Load())
            return state.SkipWithError("there is no voice");
        // Lets the next pass load from the beginning. Its own time is counted too.
        QLVFinalize();
    }
}
BENCHMARK(LoadVoice)->Unit(benchmark::kMillisecond);

}
