// How fast the sample voice speaks a page of text on one core, from labels and from
// text, with each vocoder type, beside hts_engine with a voice of the same size.
// Also how soon speech begins, and what a loaded voice costs.
#include "analyzer/language.h"
#include "config/config.h"
#include "config/property.h"
#include "frontend/labels/label.h"
#include "other_program.h"

#include <benchmark/benchmark.h>
#include <qlv/qlv.h>

#include <array>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

#include <unistd.h>

using namespace qlv;

namespace {

// About a minute of news with prices, dates, a time of day and quotes, so that text analysis has
// its usual share in TextToSamples.
constexpr char kPage[] =
    "The city council voted on Tuesday to repair 14 of its oldest bridges, after engineers found cracks in two of them. "
    "The work will cost $3.5 million and should be finished by the end of next year. "
    "\"We can't wait for another winter,\" said Dr. Helen Moore, who leads the department of roads. "
    "Most of the money comes from the state, but about 20% must be raised by the city itself. "
    "Some members asked whether that is fair to people who never use the bridges, and the debate lasted until midnight. "
    "In the end, nine of them voted for the plan, and four against it.\n"
    "Drivers will have to be patient. The first two bridges close on May 3rd at 6:30 in the morning, and buses will take "
    "another road along the river. Shops on the east side fear that they will lose customers, so the mayor promised free "
    "parking in the center every Saturday. \"It's a small price to pay,\" she said, \"when you think of what could happen.\" "
    "Will it be enough? Nobody knows yet. The council meets again in June to look at the first results.\n";
constexpr char kTenWords[] = "The old bridge was built more than ninety years ago.";

// Chooses and starts the sample voice, or ends the whole program, since without it no figure here
// would mean anything. Callers therefore need no check.
void Load(int vocoder = 5)
{
    const std::uint32_t chosen = QLVSetVoice(0, QLV_VOICES, '/', "en", "US", "f", 0);
    if (chosen != QLV_OK || QLVInitialize() != QLV_OK)
    {
        std::fprintf(stderr, "speech_bench: there is no sample voice in %s\n", QLV_VOICES);
        std::exit(EXIT_FAILURE);
    }
    // Set after the voice is initialized, on the control parameters that the engine now holds.
    ARBITER_GetCtrlParam()->m_vocoder = vocoder;
}

// Speaks what the engine holds and answers the number of samples.
std::int64_t SpeakAll(std::uint32_t (*synthesize)(std::int16_t*))
{
    std::int64_t samples = 0;
    std::array<std::int16_t, QLV_BLOCK_SAMPLES> block;
    // Ends when the text is done or at a result above QLV_CHUNK_END. The end of a chunk adds
    // nothing, as only QLV_OK stands for a full block.
    for (std::uint32_t result; (result = synthesize(block.data())) <= QLV_CHUNK_END && result != QLV_TEXT_DONE;)
        samples += result == QLV_OK ? QLV_BLOCK_SAMPLES : 0;
    return samples;
}

// Takes the speech of all iterations together; the library divides it by the time measured, so 600
// seconds of speech made in 3 seconds show as 200.
void CountSpeech(benchmark::State& state, double seconds)
{
    state.counters["times_real_time"] = benchmark::Counter(seconds, benchmark::Counter::kIsRate);
}

// The page's labels, a text for each sentence.
std::vector<std::string> LabelsOfPage()
{
    // A front end beside the engine's own, so that the labels can be read out sentence by
    // sentence. The engine is loaded first because the paths of its model files are copied from
    // it.
    config::CProperty properties;
    config::CConfig config(&properties);
    Load();
    *config.GetModelFiles() = *ARBITER_GetModelFiles();
    // Comes after the copy above, so that the files are known by then.
    config.LoadCtrlParam();
    frontend::CLabel labels(&config);
    analyzer::ILanguage language(&labels);
    language.Initialize(LANGUAGE_en_US, *config.GetModelFiles(), properties);

    std::vector<std::string> sentences;
    // The size leaves out the null at the end of the array.
    language.InputText(kPage, sizeof kPage - 1);
    while (language.SentenceBreak() == 0)
    {
        language.Process();
        // A reference into the vector, good until the next sentence is added, which happens only
        // in the next turn of the loop.
        std::string& sentence = sentences.emplace_back();
        labels.InitIterator();
        // One label to a line, the form that both QLVInputText and the hts_engine file are given.
        while (const char* const label = labels.GetNext())
            sentence.append(label).append("\n");
        // Only after the labels have been copied into the string.
        labels.Finalize();
        language.Reset();
    }
    return sentences;
}

void LabelsToSamples(benchmark::State& state)
{
    const std::vector<std::string> sentences = LabelsOfPage();
    // LabelsOfPage has loaded the voice with the default vocoder, so it is loaded again with the
    // one to be measured.
    Load(static_cast<int>(state.range(0)));
    std::int64_t samples = 0;
    for (auto _ : state)
        for (const std::string& sentence : sentences)
        {
            // The input is labels, not prose, which is why QLVSynthesizeLabel reads it; text
            // analysis takes no part in this time.
            QLVInputText(sentence.c_str());
            samples += SpeakAll(QLVSynthesizeLabel);
        }
    CountSpeech(state, static_cast<double>(samples) / QLVGetSamplingRate());
}

void TextToSamples(benchmark::State& state)
{
    Load(static_cast<int>(state.range(0)));
    std::int64_t samples = 0;
    for (auto _ : state)
    {
        QLVInputText(kPage);
        samples += SpeakAll(QLVSynthesize);
    }
    // Speech from text includes the front end, so the gap to LabelsToSamples with the same type
    // shows what the analysis costs.
    CountSpeech(state, static_cast<double>(samples) / QLVGetSamplingRate());
}

// hts_engine is a program of its own: what counts is its processor time, less what it
// takes to load the voice.
class CHtsEngine
{
public:
    struct Run
    {
        double seconds;  // of work; negative if the program failed
        double speech;
    };
    Run Speak(const std::string& labels) const
    {
        // The raw output is taken as 16,000 samples a second of two bytes each, so a file of
        // 64,000 bytes is two seconds.
        constexpr double kBytesPerSecond = 16000 * 2;

        const std::string input = m_program.PathOf("page.lab"), output = m_program.PathOf("page.raw");
        // Closed at the end of the statement, before the program reads it.
        std::ofstream(input) << labels;
        const double seconds = m_program.Run({"hts_engine", "-m", QLV_HTS_VOICE, "-or", output.c_str(), input.c_str()});
        // The output's size is asked for only if the run succeeded, as there may be no file
        // otherwise.
        return {seconds, seconds < 0 ? 0 : static_cast<double>(std::filesystem::file_size(output)) / kBytesPerSecond};
    }

private:
    COtherProgram m_program;
};

void HtsEngine(benchmark::State& state)
{
    std::string page;
    // All sentences go into one file, so the program loads its voice once for the page.
    for (const std::string& sentence : LabelsOfPage())
        page += sentence;
    const CHtsEngine engine;
    // A run on the first label alone is nearly all loading. Its time is taken once and subtracted
    // from each run below.
    const double loading = engine.Speak(page.substr(0, page.find('\n') + 1)).seconds;
    double speech = 0;
    for (auto _ : state)
    {
        const CHtsEngine::Run run = engine.Speak(page);
        // Checked before the subtraction, because a failed run's -1 would otherwise enter the
        // reported time.
        if (loading < 0 || run.seconds < 0)
        {
            state.SkipWithError("hts_engine doesn't run: tools/install-packages quality");
            break;
        }
        // With 0.05 s for loading and 0.45 s for the page, 0.40 s are reported.
        state.SetIterationTime(run.seconds - loading);
        speech += run.speech;
    }
    CountSpeech(state, speech);
}

// From the text to the first block that can be played.
void TextToFirstBlock(benchmark::State& state)
{
    Load(static_cast<int>(state.range(0)));
    std::array<std::int16_t, QLV_BLOCK_SAMPLES> block;
    for (auto _ : state)
    {
        // Each pass gives the engine new text while the rest of the last sentence is still
        // unspoken.
        QLVInputText(kTenWords);
        // Repeats over chunk ends until the first block, or any other result, comes.
        while (QLVSynthesize(block.data()) == QLV_CHUNK_END)
            ;
    }
}

double ResidentMegabytes()
{
    std::int64_t size = 0, resident = 0;
    // The first two numbers are the program's total and resident size, counted in pages: 25,000
    // resident pages of 4096 bytes are 102.4 MB.
    std::ifstream("/proc/self/statm") >> size >> resident;
    return static_cast<double>(resident * sysconf(_SC_PAGESIZE)) / 1e6;
}

// The memory is that of the whole process after a sentence, taken the first time only:
// later, memory that others have freed would count too.
void LoadVoice(benchmark::State& state)
{
    // A static is set once, although the library may call this function several times to find the
    // number of iterations.
    static const double s_resident = [] {
        Load();
        QLVInputText(kTenWords);
        SpeakAll(QLVSynthesize);
        return ResidentMegabytes();
    }();
    // Loads over the voice that is already there, without finalizing it first.
    for (auto _ : state)
        Load();
    state.counters["resident_MB"] = s_resident;
}

BENCHMARK(LoadVoice)->Unit(benchmark::kMillisecond);
BENCHMARK(TextToFirstBlock)->ArgName("type")->Arg(5)->Arg(7)->Arg(11)->Unit(benchmark::kMillisecond);
// Manual time, since the work happens in another process, whose processor time this one's clock
// doesn't show.
BENCHMARK(HtsEngine)->UseManualTime()->Unit(benchmark::kMillisecond);
// Each argument is a vocoder type, passed to Load through state.range(0). The same list serves
// TextToSamples, so that the rows pair up.
BENCHMARK(LabelsToSamples)->ArgName("type")->Arg(5)->Arg(6)->Arg(7)->Arg(8)->Arg(11)->Unit(benchmark::kMillisecond);
BENCHMARK(TextToSamples)->ArgName("type")->Arg(5)->Arg(6)->Arg(7)->Arg(8)->Arg(11)->Unit(benchmark::kMillisecond);

}
