// How fast voices of recorded units read a page, with all workers on one account, how soon
// speech begins, and what memory it takes beside the voice's mapped file.
#include <benchmark/benchmark.h>
#include <qlv/qlv.h>

#include <array>
#include <cstdint>
#include <fstream>
#include <string>

namespace {

// Reads texts with unit-selection voices through the public C interface. Each benchmark holds a
// CLoadedVoice, which chooses and loads a voice by the benchmark's argument and unloads it at the
// end. In between, a round hands in a text and calls QLVSynthesize: SpeakPage until the text is
// done, TextToFirstBlock only until speech begins. The engine is one per process, so only one such
// object may live at a time.
constexpr char kPage[] =
    "The library opens at nine, but the reading room on the second floor stays closed until noon. "
    "Whoever wants to borrow a book needs a card, which costs $5 a year. Is that too much? "
    "Children pay nothing, and neither do people who have lost their work. "
    "Last winter the heating failed twice, so the city will replace all 48 windows before November. "
    "\"We'd rather buy books,\" says Ms. Carter, who has worked there for 31 years, \"but nobody reads with cold hands.\"\n";
constexpr char kTenWords[] = "The old bridge was built more than ninety years ago.";

struct Voice
{
    const char* letter;
    unsigned number;
};
// The argument of a benchmark is an index into this table, so a new voice also needs an Arg below.
constexpr Voice kVoices[] = {{"M", 2}, {"F", 3}};

class CLoadedVoice
{
public:
    explicit CLoadedVoice(benchmark::State& state)
    {
        const Voice& voice = kVoices[state.range(0)];
        state.SetLabel(std::string(voice.letter) + "0" + std::to_string(voice.number));
        // A voice that can't be chosen isn't initialized. The error keeps the benchmark's loop
        // from running, but the object exists all the same and its destructor still finalizes.
        if (QLVSetVoice(0, QLV_VOICES, '/', "en", "US", voice.letter, voice.number) != QLV_OK || QLVInitialize() != QLV_OK)
            state.SkipWithError("the voice can't be loaded");
    }
    ~CLoadedVoice() { QLVFinalize(); }
    // A copy would finalize the engine a second time.
    CLoadedVoice(const CLoadedVoice&) = delete;
    CLoadedVoice& operator=(const CLoadedVoice&) = delete;
};

// Kilobytes that belong to the process alone.
double OwnMemory()
{
    std::ifstream status("/proc/self/status");
    // Goes word by word to the count of resident pages that no file backs, which leaves the mapped
    // voice out. Without such an entry the answer is 0.
    for (std::string word; status >> word;)
        if (double size; word == "RssAnon:" && status >> size)
            return size;
    return 0;
}

void SpeakPage(benchmark::State& state)
{
    const CLoadedVoice voice(state);
    std::array<std::int16_t, QLV_BLOCK_SAMPLES> block;
    std::int64_t samples = 0;
    for (auto _ : state)
    {
        QLVInputText(kPage);
        // Goes on after QLV_OK, QLV_SENTENCE_END and QLV_CHUNK_END, and stops at the end of the
        // text or at an error. Only QLV_OK brings speech, so silence between chunks doesn't count.
        for (std::uint32_t result; (result = QLVSynthesize(block.data())) <= QLV_CHUNK_END && result != QLV_TEXT_DONE;)
            samples += result == QLV_OK ? QLV_BLOCK_SAMPLES : 0;
    }
    // Seconds of speech per second of processor time: 30 seconds made in 0.1 give 300.
    state.counters["times_real_time"] = benchmark::Counter(static_cast<double>(samples) / QLVGetSamplingRate(), benchmark::Counter::kIsRate);
    state.counters["own_MB"] = OwnMemory() / 1000;
}
// The voices work on threads of their own, whose time only the process's clock includes.
BENCHMARK(SpeakPage)->ArgName("voice")->Arg(0)->Arg(1)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

void TextToFirstBlock(benchmark::State& state)
{
    const CLoadedVoice voice(state);
    std::array<std::int16_t, QLV_BLOCK_SAMPLES> block;
    for (auto _ : state)
    {
        QLVInputText(kTenWords);
        // A chunk's end brings only silence, so it isn't the first block yet. What remains of the
        // text is cancelled by the next QLVInputText.
        while (QLVSynthesize(block.data()) == QLV_CHUNK_END)
            continue;
    }
}
// Waiting for the workers costs this thread no processor time, so the wall clock counts.
BENCHMARK(TextToFirstBlock)->ArgName("voice")->Arg(0)->Arg(1)->UseRealTime()->Unit(benchmark::kMillisecond);

}
