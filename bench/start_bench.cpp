// How soon a new process speaks, with every voice that is built, beside espeak-ng: `ninja -C build start_bench &&
// build/bench/start_bench`. Each line takes the two in turn; "times_espeak" above 1 is sooner than espeak-ng.
#include "other_program.h"

#include <benchmark/benchmark.h>
#include <qlv/qlv.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdint>
#include <cstdlib>
#include <filesystem>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace {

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
    return std::ranges::find_if(kTexts, [&](const Text& text) { return locale.starts_with(text.language); })->text;
}

std::string EspeakVoiceOf(const std::string& locale)
{
    return locale == "zh_HK" ? "yue" : locale.starts_with("zh") ? "cmn" : locale == "en_US" ? "en-us" : locale == "pt_BR" ? "pt-br" : locale.substr(0, 2);
}

// What the child does: "xx_YY_Lnn TEXT" to the first block.
int SpeakFirstBlock(const std::string& voice, const char* text)
{
    const std::string letter = voice.substr(6, 1);
    const auto number = static_cast<std::uint32_t>(std::atoi(voice.c_str() + 7));
    std::array<std::int16_t, QLV_BLOCK_SAMPLES> block;
    if (QLVSetVoice(0, QLV_VOICES, '/', voice.substr(0, 2).c_str(), voice.substr(3, 2).c_str(), letter.c_str(), number) != QLV_OK ||
        QLVInitialize() != QLV_OK || QLVInputText(text) != QLV_OK)
        return EXIT_FAILURE;
    std::uint32_t result = 0;
    while ((result = QLVSynthesize(block.data())) == QLV_CHUNK_END)
        continue;
    if (result == QLV_OK && write(STDOUT_FILENO, block.data(), sizeof block) > 0)
        std::_Exit(EXIT_SUCCESS);
    return EXIT_FAILURE;
}

void FirstBlock(benchmark::State& state, const std::string& voice)
{
    const char* const text = TextOf(voice);
    const std::string espeakVoice = EspeakVoiceOf(voice.substr(0, 5));
    std::vector<double> ratios;
    for (auto _ : state)
    {
        const double own = COtherProgram::SecondsToOutput({"/proc/self/exe", "--first-block", voice.c_str(), text});
        const double espeak = COtherProgram::SecondsToOutput({"espeak-ng", "--stdout", "-v", espeakVoice.c_str(), text});
        if (own < 0 || espeak < 0)
            return state.SkipWithError(own < 0 ? "the voice doesn't speak" : "espeak-ng doesn't run: tools/install-packages quality");
        state.SetIterationTime(own);
        ratios.push_back(espeak / own);
    }
    const auto middle = ratios.begin() + std::ssize(ratios) / 2;
    std::ranges::nth_element(ratios, middle);
    state.counters["times_espeak"] = *middle;
}

}

int main(int argc, char** argv)
{
    if (argc == 4 && std::string_view(argv[1]) == "--first-block")
        return SpeakFirstBlock(argv[2], argv[3]);

    constexpr int kPairs = 21;
    std::set<std::string> voices;  // "en_US_f00"
    for (const auto& file : std::filesystem::directory_iterator(QLV_VOICES))
        if (const std::string name = file.path().stem(); file.path().extension() == ".am" && name.size() == std::string_view("qlv_en_US_f00").size())
            voices.insert(name.substr(4));
    for (const std::string& voice : voices)
        benchmark::RegisterBenchmark(("FirstBlock/" + voice).c_str(), [voice](benchmark::State& state) { FirstBlock(state, voice); })
            ->Iterations(kPairs)->UseManualTime()->Unit(benchmark::kMillisecond);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
