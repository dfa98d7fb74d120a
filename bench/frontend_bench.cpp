// How fast a megabyte of English prose becomes sentences and full-context labels, beside
// the phonemes that espeak-ng writes for the same text; and how fast every language whose
// voice is built (./speak --language LOCALE ...) labels its own examples.
#include "analyzer/language.h"
#include "config/config.h"
#include "frontend/labels/label.h"
#include "other_program.h"
#include "util/locale.h"

#include <benchmark/benchmark.h>

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <string>

using namespace qlv;

namespace {

constexpr char kChapter[] =
    "When the ferry left the harbour, Margaret was still looking for her gloves. She had bought them in 1987, in a small "
    "shop behind the cathedral, and they were the only thing she had kept from those years. The wind had turned to the "
    "north. \"You'll be cold,\" said the man beside her, without lifting his eyes from the newspaper.\n"
    "\n"
    "She didn't answer. Behind them the town grew smaller: first the lighthouse disappeared, then the warehouses, and at "
    "last even the hill where the old observatory stood. It had been closed for thirty-two years, but Mr. Abernathy, who "
    "repaired clocks, still climbed up there every evening and wrote down what he saw. Nobody had ever asked him why. "
    "Perhaps he had been waiting for the question?\n"
    "\n"
    "The crossing took about three hours and cost $14.50, tea included. There were sandwiches with cucumber, and a kind of "
    "cake that tasted of almonds and machine oil. A girl of six or seven walked from table to table, counted the passengers "
    "aloud, and announced the result; it was a different number every time. Sometimes she forgot the sailors, and sometimes "
    "she counted the dog twice. \"Fifty-one!\" she called. \"No, wait... fifty.\"\n"
    "\n"
    "Margaret thought of the letter in her bag. It was short, and its handwriting leaned to the left, as if the writer had "
    "been walking against a storm. He would meet her at the pier, it said, unless the weather prevented it, and he would be "
    "wearing a green scarf. She had read it so often that the paper had become soft like cloth. What do you say to a "
    "brother whom you haven't seen since the war? She had prepared several sentences and thrown all of them away.\n"
    "\n";

const std::string& Prose()
{
    static const std::string prose = [] {
        std::string text;
        while (text.size() < 1'000'000)
            text += kChapter;
        return text;
    }();
    return prose;
}

// Reads a text, sentence by sentence; `process` is left out to time the cutting alone.
void Read(benchmark::State& state, const std::string& locale, const std::string& text, bool process)
{
    config::CConfig config(nullptr);
    config::SetArbiterConfig(&config);
    frontend::CLabel labels(&config);
    analyzer::ILanguage language(&labels);
    const std::string data = QLV_VOICES "/qlv_" + locale + ".lng";
    if (language.Initialize(static_cast<_eTypeLanguage>(LOCALE_GetTTSLanguage(locale.c_str())), data.c_str()) != 0)
    {
        state.SkipWithError("there is no sample voice");
        return;
    }
    std::int64_t sentences = 0;
    for (auto _ : state)
    {
        language.InputText(text.data(), text.size());
        for (; language.SentenceBreak() == 0; ++sentences)
        {
            if (process && language.Process() != 0)
                state.SkipWithError("a sentence fails");
            labels.Finalize();
            language.Reset();
        }
    }
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * text.size()));
    state.counters["sentences"] = benchmark::Counter(static_cast<double>(sentences), benchmark::Counter::kAvgIterations);
    config::SetArbiterConfig(nullptr);
}

void TextToSentences(benchmark::State& state) { Read(state, "en_US", Prose(), false); }
void TextToLabels(benchmark::State& state) { Read(state, "en_US", Prose(), true); }

// The sentences of data/LOCALE/examples.txt.
std::string ExamplesOf(const std::filesystem::path& folder)
{
    std::ifstream file(folder / "examples.txt");
    std::string text;
    for (std::string line; std::getline(file, line);)
        if (const std::size_t end = line.find(" = "); end != std::string::npos && line[0] != '#')
            text += line.substr(0, end) + "\n";
    return text;
}

const bool kRegistersLanguages = [] {
    for (const auto& folder : std::filesystem::directory_iterator(QLV_DATA))
    {
        const std::string locale = folder.path().filename();
        const std::string text = ExamplesOf(folder);
        if (!text.empty() && std::filesystem::exists(QLV_VOICES "/qlv_" + locale + ".lng"))
            benchmark::RegisterBenchmark(("ExamplesToLabels/" + locale).c_str(), [=](benchmark::State& state) { Read(state, locale, text, true); })
                ->Unit(benchmark::kMillisecond);
    }
    return true;
}();

void Espeak(benchmark::State& state)
{
    const COtherProgram espeak;
    const std::string input = espeak.PathOf("prose.txt");
    std::ofstream(input) << Prose();
    for (auto _ : state)
    {
        const double seconds = espeak.Run({"espeak-ng", "-q", "-x", "-v", "en-us", "-f", input.c_str()});
        if (seconds < 0)
        {
            state.SkipWithError("espeak-ng doesn't run: tools/install-packages quality");
            break;
        }
        state.SetIterationTime(seconds);
    }
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * Prose().size()));
}

}

BENCHMARK(TextToSentences)->Unit(benchmark::kMillisecond);
BENCHMARK(TextToLabels)->Unit(benchmark::kMillisecond);
BENCHMARK(Espeak)->Unit(benchmark::kMillisecond)->Iterations(1)->UseManualTime();
