// How fast a megabyte of Chinese news becomes full-context labels: by the module for mainland
// Mandarin, and by the classes of all Chinese languages. The aim is twice the time that frontend_bench
// takes for English (TextToLabels).
#include "analyzer/language.h"
#include "config/config.h"
#include "frontend/labels/label.h"
#include "langkit/language_folders.h"
#include "mandarin/analysis/analysis.h"
#include "util/characters.h"

#include <benchmark/benchmark.h>

#include <cstdint>
#include <string>

using namespace qlv;

namespace {

// News with decimals, a percentage, a telephone number, units and curly quotes, so that reading
// numbers and symbols is part of what is timed.
constexpr char kReport[] =
    "本报讯，经过三年多的建设，连接南北两岸的第二座大桥昨天上午正式通车。大桥全长2,460米，总投资18.6亿元，"
    "双向六车道，设计时速80公里。通车仪式上，几百名工人代表和附近的居民一起走过了桥面。\n"
    "“以前过江要等渡船，遇上大雾天，一等就是半天。”住在北岸的老张今年65岁，他说自己几乎每个星期都要去南岸看孙子，"
    "现在坐公共汽车只要十五分钟。和他一样高兴的还有许多做生意的人：水果、蔬菜和鲜花早上从村里出发，不到九点就能摆上市场的柜台。\n"
    "市交通局的负责人介绍，大桥每天可以通过大约4万辆汽车，能够把老桥的车流量减少35%左右。他同时提醒司机，"
    "桥上风力超过8级的时候将会临时限速，请大家注意收听广播，或者打电话12345询问。\n"
    "为了保护江里的鱼类，施工单位改变了原来的方案，把六个桥墩减少到四个，还在夏天停工两个月。专家认为，这种做法虽然增加了费用，"
    "却给今后的工程提供了重要的经验。明年春天，桥头的公园和图书馆也将对外开放，欢迎市民参观。\n";

const std::string& News()
{
    // The lambda runs at the first call only; later calls get the same string.
    static const std::string news = [] {
        std::string text;
        while (text.size() < 1'000'000)
            text += kReport;
        return text;
    }();
    return news;
}

void MandarinToLabels(benchmark::State& state)
{
    // Registered globally, as is the label store below, because the module's functions take no
    // arguments that could carry them. Everything they need has to be in place before
    // m_initialize.
    config::CConfig config(nullptr);
    config::SetArbiterConfig(&config);
    frontend::CLabel labels(&config);
    frontend::SetLabelStore(&labels);
    // The language and its two data files are set by hand here, in place of choosing a voice
    // through the public interface.
    config.GetArbiter()->m_language = LANGUAGE_zh_CN;
    config.GetModelFiles()->m_lng = QLV_VOICES "/qlv_zh_CN.lng";
    config.GetModelFiles()->m_pb = QLV_VOICES "/qlv_zh_CN.pb";
    FrontEndTable module;
    // Fills the table through which the module is then started, run on each sentence, reset and
    // ended.
    CHINESE_SetAPIs(&module);
    if (module.m_initialize() != 0)
        state.SkipWithError("there is no voice for Mandarin");

    std::int64_t count = 0;
    for (auto _ : state)
    {
        // The text goes to free functions that cut it into sentences, while the module's table
        // handles the sentence just cut.
        LinguisticAnalysis_InputText(News().data(), static_cast<std::int32_t>(News().size()));
        while (LinguisticAnalysis_SentenceBreak() == 0)
        {
            if (module.m_process() != 0)
                state.SkipWithError("a sentence fails");
            // Must come before Finalize, while the labels of this sentence are still held.
            count += labels.Count();
            labels.Finalize();
            module.m_reset();
        }
    }
    // Ends the module while the configuration and the labels it worked with still exist; the
    // global pointers to them are withdrawn afterwards.
    module.m_finalize();
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * News().size()));
    state.counters["labels"] = benchmark::Counter(static_cast<double>(count), benchmark::Counter::kAvgIterations);
    frontend::SetLabelStore(nullptr);
    config::SetArbiterConfig(nullptr);
}

// The same work through the language classes, with the locale as parameter. Here the label store
// is handed to the constructor and the data file to Initialize.
void ClassesToLabels(benchmark::State& state, const char* locale)
{
    config::CConfig config(nullptr);
    config::SetArbiterConfig(&config);
    frontend::CLabel labels(&config);
    analyzer::ILanguage language(&labels);
    const std::string file = std::string(QLV_VOICES "/qlv_") + locale + ".lng";
    if (language.Initialize(langkit::LanguageOf(locale), file.c_str()) != 0)
        state.SkipWithError("there is no voice for this language");

    // Taiwan and Hong Kong get the same news in traditional characters. The conversion is made
    // once, before the timed loop, and the bytes reported below are those of the converted text.
    const std::string news = langkit::LanguageOf(locale) == LANGUAGE_zh_CN_classes ? News() : util::TraditionalText(News());
    for (auto _ : state)
    {
        language.InputText(news.data(), news.size());
        while (language.SentenceBreak() == 0)
        {
            if (language.Process() != 0)
                state.SkipWithError("a sentence fails");
            labels.Finalize();
            language.Reset();
        }
    }
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * news.size()));
    config::SetArbiterConfig(nullptr);
}

}

BENCHMARK(MandarinToLabels)->Unit(benchmark::kMillisecond);
// The second argument only names the run, as in ClassesToLabels/mainland; the third is passed on
// as the locale. This run reads the same text as MandarinToLabels, so the two can be compared
// directly.
BENCHMARK_CAPTURE(ClassesToLabels, mainland, "zh_CN_classes")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ClassesToLabels, Taiwan, "zh_TW")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ClassesToLabels, Cantonese, "zh_HK")->Unit(benchmark::kMillisecond);
