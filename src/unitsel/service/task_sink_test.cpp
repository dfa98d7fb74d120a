#include "unitsel/service/task_sink.h"

#include <gtest/gtest.h>

#include <vector>

using namespace qlv::unitsel;

namespace {

using Samples = std::vector<std::int16_t>;

// What the sink makes of these samples, written so many at a time.
Samples Speak(const Samples& samples, float gain, std::int32_t leadIn, std::int16_t threshold, std::size_t piece = 100000)
{
    const auto sink = std::make_unique<CTaskSink>();
    AudioTunnel tunnel;
    PrepareAudioTunnel(&tunnel, 1'000'000);
    sink->Begin(gain, leadIn, threshold);
    for (std::size_t at = 0; at < samples.size(); at += piece)
        sink->Write(std::span(samples).subspan(at, std::min(piece, samples.size() - at)), tunnel);
    sink->Finish(tunnel);
    SetTaskFinished(&tunnel);
    Samples result(500'000);
    result.resize(static_cast<std::size_t>(FetchDataInternal(&tunnel, result.data())) / 2);
    return result;
}

// Runs of equal samples: {{count, value}, ...}.
Samples Runs(std::initializer_list<std::pair<std::size_t, std::int16_t>> runs)
{
    Samples samples;
    for (const auto& [count, value] : runs)
        samples.insert(samples.end(), count, value);
    return samples;
}

}

TEST(TaskSink, CutsTheSilenceInFront)
{
    constexpr std::size_t kMost = CTaskSink::kLongestSilence;
    struct Case { const char* why; Samples input, output; };
    const Case cases[] = {
        {"silence is longer than the lead-in", Runs({{500, 50}, {2000, 1000}}), Runs({{240, 50}, {2000, 1000}, {640, 0}})},
        {"it is shorter", Runs({{100, -100}, {620, -101}}), Runs({{140, 0}, {100, -100}, {620, -101}, {100, 0}})},
        {"there is none", Runs({{720, 101}}), Runs({{240, 0}, {720, 101}})},
        {"a chunk more", Runs({{721, 101}}), Runs({{240, 0}, {721, 101}, {959, 0}})},
        {"nothing but silence", Runs({{5000, 100}}), {}},
        {"silence counts up to a limit", Runs({{kMost + 720, 7}}), Runs({{960, 7}})},
        {"silence later on stays", Runs({{1, 500}, {1000, 0}, {679, 500}}), Runs({{240, 0}, {1, 500}, {1000, 0}, {679, 500}})},
    };
    for (const Case& c : cases)
        for (const std::size_t piece : {std::size_t{7}, std::size_t{960}, std::size_t{1000000}})
            EXPECT_EQ(Speak(c.input, 1, 240, 100, piece), c.output) << c.why << " in pieces of " << piece;
}

TEST(TaskSink, AppliesTheGainAndItsLimits)
{
    struct Case { float gain; std::int32_t leadIn; std::int16_t threshold, sample, first; };
    for (const Case& c : {Case{2, 0, 100, 20000, 32766}, {2, 0, 100, -20000, -32766}, {0.5f, 0, 100, -201, -100},
                          {1, -5, 100, 200, 200}, {std::numeric_limits<float>::infinity(), 0, 100, 200, 200},
                          {1, 0, -1, 0, 0}})
        EXPECT_EQ(Speak({c.sample}, c.gain, c.leadIn, c.threshold).at(0), c.first);
    EXPECT_EQ(Speak({200}, 1, 2147483647, 100).size(), 240000u) << "a lead-in has an end";
}
