// How soon a new process speaks, with every voice that is built, beside espeak-ng: `ninja -C build start_bench &&
// build/bench/start_bench`. Each line takes the two in turn; "times_espeak" above 1 is sooner than espeak-ng.
#include "other_program.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <filesystem>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace {

// Starts both programs anew for each measurement and takes the time to their first output on the
// same sentence. main finds the voices and registers one benchmark for each; FirstBlock then runs
// the pair, reports our own time by hand and keeps the ratio. TextOf and EspeakVoiceOf derive the
// sentence and the other program's voice from the voice's name.
struct Text
{
    std::string_view language;
    const char* text;
};
constexpr Text kTexts[] = {
    {"el", "Η παλιά γέφυρα χτίστηκε πριν από περισσότερα από ενενήντα χρόνια."},
    {"hi", "यह पुराना पुल नब्बे साल से भी पहले बनाया गया था।"},
    {"ja", "その古い橋は九十年以上前に建てられました。"},
    {"ko", "오래된 다리가 지어진 지 구십 년이 넘었습니다."},
    {"ru", "Старый мост был построен более девяноста лет назад."},
    {"th", "สะพานเก่านี้สร้างมานานกว่าเก้าสิบปีแล้ว"},
    {"zh", "那座舊橋是九十多年前建成的。"},
    {"", "The old bridge was built more than ninety years ago."},  // for all others
};

const char* TextOf(std::string_view locale)
{
    // Any locale starts with the empty language of the last entry, so the search always finds one.
    // That entry must stay last, or it would hide those behind it.
    return std::ranges::find_if(kTexts, [&](const Text& text) { return locale.starts_with(text.language); })->text;
}

std::string EspeakVoiceOf(const std::string& locale)
{
    // zh_HK comes before the test for zh, which would take it too. Without a rule two letters
    // remain: en_GB gives en.
    return locale == "zh_HK" ? "yue" : locale.starts_with("zh") ? "cmn" : locale == "en_US" ? "en-us" : locale == "pt_BR" ? "pt-br" : locale.substr(0, 2);
}

void FirstBlock(benchmark::State& state, const std::string& voice)
{
    const char* const text = TextOf(voice);
    const std::string espeakVoice = EspeakVoiceOf(voice.substr(0, 5));
    std::vector<double> ratios;
    for (auto _ : state)
    {
        const double own = COtherProgram::SecondsToOutput({QLV_FIRST_BLOCK, voice.c_str(), text});
        const double espeak = COtherProgram::SecondsToOutput({"espeak-ng", "--stdout", "-v", espeakVoice.c_str(), text});
        if (own < 0 || espeak < 0)
            return state.SkipWithError(own < 0 ? "the voice doesn't speak" : "espeak-ng doesn't run: tools/install-packages quality");
        state.SetIterationTime(own);
        ratios.push_back(espeak / own);
    }
    // The median: index 10 of 21 ratios, so that one slow start hardly moves it.
    const auto middle = ratios.begin() + std::ssize(ratios) / 2;
    std::ranges::nth_element(ratios, middle);
    state.counters["times_espeak"] = *middle;
}

}

int main(int argc, char** argv)
{
    constexpr int kPairs = 21;
    std::set<std::string> voices;  // "en_US_f00"
    // Only names of 13 characters pass: qlv_en_US_f00 gives en_US_f00. The set sorts them, as a
    // directory has no promised order.
    for (const auto& file : std::filesystem::directory_iterator(QLV_VOICES))
        if (const std::string name = file.path().stem(); file.path().extension() == ".am" && name.size() == std::string_view("qlv_en_US_f00").size())
            voices.insert(name.substr(4));
    for (const std::string& voice : voices)
        benchmark::RegisterBenchmark(("FirstBlock/" + voice).c_str(), [voice](benchmark::State& state) { FirstBlock(state, voice); })
            ->Iterations(kPairs)->UseManualTime()->Unit(benchmark::kMillisecond);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
