// How fast a megabyte of English or Japanese prose becomes sentences and full-context labels, and whether ten megabytes
// take ten times as long; and how fast every language whose voice is built (./speak --language LOCALE ...) labels its
// own examples: "times_espeak" above 1 is faster than espeak-ng writes phonemes for the same text. To run all:
//
//     ninja -C build frontend_bench && build/bench/frontend_bench
#include "analyzer/language.h"
#include "config/config.h"
#include "frontend/labels/label.h"
#include "other_program.h"
#include "util/locale.h"

#include <benchmark/benchmark.h>

#include <cstdint>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <string>

using namespace qlv;

namespace {

// A chapter with quotes, a year, a price, an abbreviation and short exclamations, so that cutting
// and labelling meet more than plain words. The blank line at its end keeps the last sentence of
// one copy apart from the first of the next when copies are joined.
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

constexpr char kKoreanChapter[] =
    "배가 항구를 떠날 때까지도 민지는 장갑을 찾고 있었다. 1987년에 성당 뒤의 작은 가게에서 산 것인데, 그 시절의 물건 "
    "가운데 남은 것은 그것뿐이었다. 바람이 북쪽으로 바뀌었다. \"추울 텐데요.\" 옆에 앉은 남자가 신문에서 눈을 떼지 않고 말했다.\n"
    "\n"
    "민지는 대답하지 않았다. 등대가 먼저 사라지고 창고가 사라지더니, 마침내 오래된 천문대가 서 있는 언덕마저 보이지 않게 되었다. "
    "그 천문대는 문을 닫은 지 32년이나 되었지만, 시계를 고치는 노인은 아직도 저녁마다 그곳에 올라가 본 것을 적어 두었다. "
    "왜 그러는지 물어본 사람은 아무도 없었다. 어쩌면 그는 그 질문을 기다리고 있었을까?\n"
    "\n"
    "건너는 데는 3시간쯤 걸렸고, 차를 포함해 14,500원이 들었다. 여섯 살쯤 된 여자아이가 탁자 사이를 돌아다니며 승객을 "
    "세더니 큰 소리로 그 수를 알렸는데, 셀 때마다 달랐다. 전쟁이 끝난 뒤로 한 번도 만나지 못한 오빠에게 무슨 말을 해야 할까?\n"
    "\n";

constexpr char kJapaneseChapter[] =
    "船が港を離れたとき、千春はまだ手袋を探していた。1987年に、教会の裏の小さな店で買ったものだ。あの頃から残っているのは、それだけだった。"
    "風は北に変わっていた。「寒くなりますよ」と、隣の男が新聞から目を上げずに言った。\n"
    "彼女は答えなかった。町はだんだん小さくなり、まず灯台が、それから倉庫が見えなくなって、最後には古い天文台の立つ丘まで消えてしまった。"
    "天文台は三十二年前に閉まったのに、時計を直す阿部さんは、今でも毎晩そこに登って、見たものを書いているそうだ。"
    "なぜそうするのか、だれも聞いたことがない。もしかすると、聞かれるのを待っていたのだろうか。\n"
    "船で三時間ほどかかり、切符はお茶がついて1,450円だった。きゅうりのサンドイッチと、アーモンドの味がするケーキもあった。"
    "六、七歳の女の子が、テーブルからテーブルへ歩きながら、大きな声で乗客を数えている。そのたびに数が違うのは、犬を二回数えるからだ。\n"
    "千春は鞄の中の手紙のことを考えた。短い手紙で、嵐に向かって歩くような字だった。天気が悪くなければ桟橋で待っている、緑のマフラーをしていく、と書いてある。"
    "何度も読んだので、紙は布のように柔らかくなっていた。戦争のあと一度も会っていない兄に、何と言えばいいのだろう。\n";

// Joins whole copies until the text holds at least 1,000,000 bytes, so no sentence or UTF-8
// character is cut in two. The result may be longer than that by less than one chapter. The
// chapter must not be empty, or the loop would not end.
std::string Megabyte(const char* chapter)
{
    std::string text;
    // The size is in bytes, not characters: a Hangul syllable or a kana takes three bytes in
    // UTF-8, so a megabyte of Korean or Japanese holds far fewer characters than one of English.
    while (text.size() < 1'000'000)
        text += chapter;
    return text;
}

// Built at the first call and kept until the program ends, so the reference stays valid and a
// benchmark that the library calls several times does not build the text again.
const std::string& Prose()
{
    static const std::string prose = Megabyte(kChapter);
    return prose;
}

// Reads a text, sentence by sentence; `process` is left out to time the cutting alone.
void Read(benchmark::State& state, const std::string& locale, const std::string& text, bool process)
{
    // The labels take the address of this configuration and the language that of the labels, so
    // they are declared in this order and destroyed in the reverse one.
    config::CConfig config(nullptr);
    config::SetArbiterConfig(&config);
    frontend::CLabel labels(&config);
    analyzer::ILanguage language(&labels);
    const std::string data = QLV_VOICES "/qlv_" + locale + ".lng";
    // Zero means success here, as it does for the calls below. The locale's name is turned into
    // the number that the engine uses for the language.
    if (language.Initialize(static_cast<_eTypeLanguage>(LOCALE_GetTTSLanguage(locale.c_str())), data.c_str()) != 0)
    {
        state.SkipWithError("there is no sample voice");
        return;
    }
    // Counts over all iterations; the average is taken only when the counter is reported.
    std::int64_t sentences = 0;
    for (auto _ : state)
    {
        // The whole text is handed over again in each iteration, because the loop below uses it
        // up: it cuts one sentence after another until SentenceBreak answers something other than
        // 0.
        language.InputText(text.data(), text.size());
        for (; language.SentenceBreak() == 0; ++sentences)
        {
            // Without `process` the sentence is cut but not analysed, and the clean-up below still
            // runs, so the two kinds of run differ only by this call.
            if (process && language.Process() != 0)
                state.SkipWithError("a sentence fails");
            labels.Finalize();
            language.Reset();
        }
    }
    // Bytes of input, not of labels, so that the speeds of cutting and of labelling can be
    // compared directly.
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * text.size()));
    // kAvgIterations divides by the number of iterations: 3000 sentences counted in 10 passes are
    // shown as 300.
    state.counters["sentences"] = benchmark::Counter(static_cast<double>(sentences), benchmark::Counter::kAvgIterations);
    // The configuration is local to this function, so the global pointer to it is withdrawn before
    // it goes.
    config::SetArbiterConfig(nullptr);
}

// "times_a_tenth" is 10 where the time grows as the text does.
void TenfoldTextToLabels(benchmark::State& state)
{
    // Ten copies of the same prose, so the long text differs from the short one in length alone
    // and not in how hard its sentences are.
    std::string tenfold;
    for (int i = 0; i < 10; ++i)
        tenfold += Prose();
    // Each measurement builds its own configuration, labels and language, so the long text does
    // not profit from what the short one left behind.
    const auto secondsOf = [&](const std::string& text) {
        config::CConfig config(nullptr);
        config::SetArbiterConfig(&config);
        frontend::CLabel labels(&config);
        analyzer::ILanguage language(&labels);
        language.Initialize(LANGUAGE_en_US, QLV_VOICES "/qlv_en_US.lng");
        // Started after Initialize, so loading the language's data is left out. std::clock counts
        // processor time of this process, which waiting for other programs does not lengthen.
        const std::clock_t start = std::clock();
        language.InputText(text.data(), text.size());
        while (language.SentenceBreak() == 0)
        {
            language.Process();
            labels.Finalize();
            language.Reset();
        }
        config::SetArbiterConfig(nullptr);
        return static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
    };
    for (auto _ : state)
    {
        // The two are measured in this order, the short text first. Both are timed by the lambda,
        // not by the library.
        const double tenth = secondsOf(Prose()), whole = secondsOf(tenfold);
        // Only the long text's time is reported as the benchmark's own; the short one shows in the
        // ratio alone.
        state.SetIterationTime(whole);
        // With 0.5 s for the tenth and 5 s for the whole this is 10; work that grew with the
        // square of the length would bring it near 100.
        state.counters["times_a_tenth"] = whole / tenth;
    }
}

// The processor time that espeak-ng takes for a text, less that of its start; negative if it doesn't run.
double EspeakSeconds(const std::string& voice, const std::string& text)
{
    // Owns a temporary folder that is removed with everything in it when this function returns.
    const COtherProgram espeak;
    const std::string input = espeak.PathOf("text.txt");
    // The unnamed stream is closed at the end of this statement, so the file is complete before
    // espeak-ng opens it.
    std::ofstream(input) << text;
    // A single letter costs next to nothing to convert, so this run stands for starting the
    // program and loading its voice.
    const double start = espeak.Run({"espeak-ng", "-q", "-x", "-v", voice.c_str(), "a"});
    // With 0.02 s for the start and 0.30 s for the text the answer is 0.28 s. If only the second
    // run fails, its -1 less the start is still negative, so the caller needs a single test.
    return start < 0 ? start : espeak.Run({"espeak-ng", "-q", "-x", "-v", voice.c_str(), "-f", input.c_str()}) - start;
}

// Times the engine's own labelling first, then runs espeak-ng once on the same text, outside the
// timed loop.
void ExamplesToLabels(benchmark::State& state, const std::string& locale, const std::string& text)
{
    Read(state, locale, text, true);
    // Cantonese is tested first because its locale begins with "zh" too. Other locales give their
    // first two letters: de_DE becomes "de".
    const std::string voice = locale == "zh_HK" ? "yue" : locale.starts_with("zh") ? "cmn" : locale.substr(0, 2);
    // A rate is divided by the measured time, so this comes to espeak-ng's time over that of one
    // pass: 0.2 s for espeak-ng and 50 passes in 2 s give 0.2 * 50 / 2 = 5. Without a positive
    // time the counter is left out.
    if (const double espeak = EspeakSeconds(voice, text); espeak > 0)
        state.counters["times_espeak"] = benchmark::Counter(espeak * static_cast<double>(state.iterations()), benchmark::Counter::kIsRate);
}

// Cuts the text only; the difference from TextToLabels is what the analysis costs.
void TextToSentences(benchmark::State& state) { Read(state, "en_US", Prose(), false); }
void TextToLabels(benchmark::State& state) { Read(state, "en_US", Prose(), true); }
// The megabyte is a temporary that lives until Read returns. It is built before the timed loop
// begins, so its making isn't counted.
void JapaneseToLabels(benchmark::State& state) { Read(state, "ja_JP", Megabyte(kJapaneseChapter), true); }
void KoreanToLabels(benchmark::State& state) { Read(state, "ko_KR", Megabyte(kKoreanChapter), true); }

// The sentences of data/LOCALE/examples.txt.
std::string ExamplesOf(const std::filesystem::path& folder)
{
    // A folder without this file gives a stream that fails at the first getline, and so an empty
    // text.
    std::ifstream file(folder / "examples.txt");
    std::string text;
    // Keeps what stands before the first " = " and drops lines without one, as well as those that
    // begin with "#". The search comes first, so line[0] is read only where the line is not empty.
    for (std::string line; std::getline(file, line);)
        if (const std::size_t end = line.find(" = "); end != std::string::npos && line[0] != '#')
            text += line.substr(0, end) + "\n";
    return text;
}

// Its value is of no use; computing it runs the lambda while the program's globals are set up,
// which is before main and therefore before the library looks for what to run.
const bool kRegistersLanguages = [] {
    // The order in which a directory is listed is not specified, so the languages may appear in
    // any order.
    for (const auto& folder : std::filesystem::directory_iterator(QLV_DATA))
    {
        const std::string locale = folder.path().filename();
        const std::string text = ExamplesOf(folder);
        // A language is registered only if it has examples and its data file has been built. The
        // lambda copies locale and text, because it is called long after this loop's variables are
        // gone.
        if (!text.empty() && std::filesystem::exists(QLV_VOICES "/qlv_" + locale + ".lng"))
            benchmark::RegisterBenchmark(("ExamplesToLabels/" + locale).c_str(), [=](benchmark::State& state) { ExamplesToLabels(state, locale, text); })
                ->Unit(benchmark::kMillisecond);
    }
    return true;
}();

// Unlike EspeakSeconds, this counts the whole run, the program's start included.
void Espeak(benchmark::State& state)
{
    const COtherProgram espeak;
    const std::string input = espeak.PathOf("prose.txt");
    std::ofstream(input) << Prose();
    for (auto _ : state)
    {
        const double seconds = espeak.Run({"espeak-ng", "-q", "-x", "-v", "en-us", "-f", input.c_str()});
        // The loop is left here, so a negative time does not reach SetIterationTime.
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
// One iteration is enough, since it already reads eleven megabytes. Manual time makes the library
// report what SetIterationTime was given.
BENCHMARK(TenfoldTextToLabels)->Unit(benchmark::kMillisecond)->Iterations(1)->UseManualTime();
BENCHMARK(KoreanToLabels)->Unit(benchmark::kMillisecond);
BENCHMARK(JapaneseToLabels)->Unit(benchmark::kMillisecond);
BENCHMARK(Espeak)->Unit(benchmark::kMillisecond)->Iterations(1)->UseManualTime();
