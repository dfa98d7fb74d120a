// How fast ordinary Korean text is cut into morphemes and tagged, and how fast it becomes
// phone units.
#include "korean/text/codes/hangul_codes.h"
#include "korean/text/ktagger/ktagger.h"
#include "korean/text/parser/tables.h"
#include "korean/text/pronunciation/dictionaries.h"
#include "korean/text/sentence/sentences.h"
#include "korean/text/sentence/text_analysis.h"

#include <benchmark/benchmark.h>

#include <fstream>
#include <string>
#include <vector>

using namespace qlv::korean;

namespace {

// The sentences of the examples, without their tags.
std::vector<std::string> Sentences()
{
    // Read from the file anew at each call; both benchmarks call this before their timed loop.
    std::vector<std::string> sentences;
    std::ifstream file(QLV_TEXT);
    // Lines without " = " are passed over; of the others the part before the first one is kept.
    for (std::string line; std::getline(file, line);)
        if (const std::size_t end = line.find(" = "); end != line.npos)
            sentences.push_back(Ks(line.substr(0, end)));
    return sentences;
}

void TagKorean(benchmark::State& state)
{
    if (!LoadKTaggerEngine(FilesIn(QLV_KOREAN)))
        return state.SkipWithError("no dictionaries");
    const std::vector<std::string> sentences = Sentences();
    const std::unique_ptr<KTaggerInstance> tagger = CreateKTaggerInstance();
    // Counted as the sentences are tagged, so it covers all iterations and needs no multiplication
    // at the end.
    std::size_t bytes = 0;
    for (auto _ : state)
        for (const std::string& sentence : sentences)
        {
            EojList eojeols;
            // Notes where each stretch between spaces starts. In "ab cd", of size 5, the space at
            // 2 leads on to 3; from there none is found, so the minimum is 4 and the next start,
            // 5, ends the loop. An empty sentence gives no starts, and its size() - 1 is not
            // evaluated.
            for (std::size_t at = 0; at < sentence.size(); at = std::min(sentence.find(' ', at), sentence.size() - 1) + 1)
                eojeols.emplace_back().start = at;
            TaggedList morphs;
            GetKoreanTaggingResult(*tagger, sentence, eojeols, morphs, nullptr);
            // Keeps the compiler from dropping work whose result nobody reads.
            benchmark::DoNotOptimize(morphs.data());
            bytes += sentence.size();
        }
    state.SetBytesProcessed(static_cast<std::int64_t>(bytes));
    EndKTaggerEngine();
}
BENCHMARK(TagKorean)->Unit(benchmark::kMillisecond);

void AnalyseKorean(benchmark::State& state)
{
    // The analysis needs all three sets of data, and the first that fails to load ends the
    // benchmark before anything is timed.
    if (!LoadKTaggerEngine(FilesIn(QLV_KOREAN)) || !LoadParserEngine(FilesIn(QLV_KOREAN)) || !LoadPronData(FilesIn(QLV_KOREAN)))
        return state.SkipWithError("no dictionaries");
    std::string text;
    // One text with a sentence to each line, so that the analysis also has to find where sentences
    // end.
    for (const std::string& sentence : Sentences())
        text += sentence + '\n';
    TTSThread engine;
    UPList units;
    for (auto _ : state)
    {
        // Opened again in each iteration, since the loop below reads on until the text is done.
        InitTextData(engine, text, 0, /*areTagsEnabled=*/true);
        while (TextAnalysis(engine, units) != TextResult::Done)
            benchmark::DoNotOptimize(units.data());
        CloseTextData(engine);
    }
    state.SetBytesProcessed(static_cast<std::int64_t>(text.size()) * state.iterations());
    // Released in the reverse order of loading.
    UnLoadPronData();
    EndParserEngine();
    EndKTaggerEngine();
}
BENCHMARK(AnalyseKorean)->Unit(benchmark::kMillisecond);

}
