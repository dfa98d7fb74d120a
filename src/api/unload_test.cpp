// The shared library in processes that end at any moment, lack memory or cancel their threads.
#include "unitsel/service/workers.h"

#include <qlv/qlv.h>

#include <gtest/gtest.h>

#include <array>
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <limits>
#include <pthread.h>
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

// Answers how the text ended, and counts the blocks until then.
std::uint32_t Say(const char* text, int& blocks)
{
    std::array<std::int16_t, QLV_BLOCK_SAMPLES> block;
    std::uint32_t result = QLVInputText(text);
    for (blocks = 0; result <= QLV_CHUNK_END && result != QLV_TEXT_DONE; blocks += result == QLV_OK)
        result = QLVSynthesize(block.data());
    return result;
}

// Answers how many blocks it took.
int Say(const char* text)
{
    int blocks = 0;
    Say(text, blocks);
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

#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)  // they bring their own malloc, and watch threads
namespace {

constexpr int kPlenty = std::numeric_limits<int>::max();
std::atomic<int> g_allocations = kPlenty;  // that succeed

}

extern "C" void* __libc_malloc(std::size_t size);
extern "C" void* malloc(std::size_t size)
{
    return g_allocations == kPlenty || g_allocations-- > 0 ? __libc_malloc(size) : nullptr;
}

// Whatever it was that failed, the next text sounds as if nothing had been said before.
TEST(Host, MayLackMemoryForAWhile)
{
    Start();
    const int expected = Say("Hello.");
    std::uint32_t result = QLV_NO_MEMORY;
    int count = 0, blocks = 0;
    for (; result != QLV_TEXT_DONE; ++count)
    {
        g_allocations = count;
        result = Say("Hello, world.", blocks);
        g_allocations = kPlenty;
        ASSERT_TRUE(result == QLV_NO_MEMORY || result == QLV_TEXT_DONE) << result << " after " << count << " allocations";
        ASSERT_EQ(Say("Hello."), expected) << count << " allocations";
    }
    EXPECT_GT(count, 100);
    QLVFinalize();
}

TEST(Host, MayCancelItsThreads)
{
    pthread_t thread;
    void* result = nullptr;
    const auto work = [](void*) -> void* {
        pSynThreadFun(0);
        return nullptr;
    };
    ASSERT_EQ(pthread_create(&thread, nullptr, work, nullptr), 0);
    ASSERT_EQ(pthread_cancel(thread), 0);  // while it waits for a text
    ASSERT_EQ(pthread_join(thread, &result), 0);
    EXPECT_EQ(result, PTHREAD_CANCELED);
}
#endif
