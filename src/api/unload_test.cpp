// Processes that end at any moment.
#include "unitsel/service/workers.h"

#include <qlv/qlv.h>

#include <gtest/gtest.h>

#include <array>
#include <chrono>
#include <cstdlib>
#include <thread>
#include <unistd.h>

// A process that ends at any moment leaves threads behind: the thread sanitizer needn't tell. Nor
// need it watch them for a second each time.
extern "C" [[gnu::visibility("default")]] const char* __tsan_default_options()
{
    return "report_thread_leaks=0 atexit_sleep_ms=50";
}

namespace {

void Start()
{
    QLVSetVoice(0, QLV_VOICES, '/', "en", "US", "f", 0);
    QLVInitialize();
}

// Answers how many blocks it took.
int Say(const char* text)
{
    std::array<std::int16_t, QLV_BLOCK_SAMPLES> block;
    int blocks = 0;
    QLVInputText(text);
    for (std::uint32_t result = 0; result <= QLV_CHUNK_END && result != QLV_TEXT_DONE; blocks += result == QLV_OK)
        result = QLVSynthesize(block.data());
    return blocks;
}

void Speak()
{
    Start();
    Say("The process ends while this is spoken, and nobody waits for it.");
}

// What a unit-selection voice does when it comes and goes.
void StartAndEndWorkers()
{
    InitializeCommonEngine(4);
    ReleaseCommonEngine();
}

// Speaks when everything else of the host is gone.
struct Farewell
{
    ~Farewell() { std::_Exit(Say("Bye.") > 10 ? 7 : 1); }
};

}

TEST(Exit, DisturbsNobodyAtWork)
{
    for (void (*const work)() : {Speak, StartAndEndWorkers})
        for (int delay = 0; delay < 40; ++delay)
            EXPECT_EXIT(
                {
                    alarm(20);  // or it might wait for ever
                    std::thread([work] {
                        for (;;)
                            work();
                    }).detach();
                    std::this_thread::sleep_for(std::chrono::microseconds(delay * 500));
                    std::exit(0);
                },
                testing::ExitedWithCode(0), "")
                << (work == Speak ? "speaking, " : "workers, ") << delay * 500 << " us";
}

TEST(Exit, LetsDestructorsSpeak)
{
    EXPECT_EXIT(
        {
            static const Farewell farewell;
            Start();
            std::exit(0);
        },
        testing::ExitedWithCode(7), "");
}
