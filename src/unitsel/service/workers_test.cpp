/*
 * Checks how the service's worker threads speak, pack, stop and refuse tasks, with a synthesizer
 * defined here whose sound can be read back as letters. Each letter becomes 24000 equal samples,
 * so Hear turns the audio of a task into its text again, while PackedBytes only counts what a
 * coder made of it. Tests on the Workers fixture begin with one synthesis worker, so a long text
 * that nobody fetches holds up the tasks behind it. Promptly ends the program when a call blocks
 * for too long.
 */
#include "unitsel/service/workers.h"

#include "inventory/inventory.h"
#include "unitsel/service/bridge.h"
#include "unitsel/service/task.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <future>
#include <random>
#include <string>

using namespace qlv::unitsel;
using namespace std::chrono_literals;

// ---- A bridge that speaks each letter for a second, as samples of the letter's code. Before
// "#" it waits at a gate.

static std::atomic<bool> g_gate = true;

std::int32_t InitializeDiphoneTTS(QLVInventory*, const char*, void*) { return 0; }
void ReleaseDiphoneTTS(QLVInventory*) {}
std::int32_t StopDiphoneTTS(IPort*) { return 0; }
std::uint32_t SynthesizeDiphoneTTS(const QLVInventory*, TTSTask* task, const char* text, void* scratch, std::int32_t bytes,
                                   AudioTunnel* pcm)
{
    EXPECT_EQ(bytes, kScratchBytes);
    std::fill_n(static_cast<std::byte*>(scratch), 100, std::byte{1});
    // The wait returns at once while the gate is true, its normal state. Only a test that has set
    // it to false holds the worker here.
    if (*text == '#')
        g_gate.wait(false);
    // Cancelling takes effect between letters: one that has begun still offers its 25 chunks of
    // 960 samples.
    for (; *text && !task->cancelled; ++text)
        for (int i = 0; i < 25; ++i)
        {
            const std::vector<std::int16_t> chunk(960, *text);
            AppendAudio(pcm, chunk.data(), 960);
        }
    return 0;
}

namespace {

struct Deleter
{
    void operator()(TTSTask* task) const { DeleteTask(task); }
};
using Task = std::unique_ptr<TTSTask, Deleter>;

constexpr const char* kPcm = "audio/raw";
constexpr const char* kOpus = "audio/raw;coding=opus";

Task Make(const std::string& text, const char* accept = kPcm)
{
    Task task(CreateTask());
    EXPECT_EQ(SetTaskOption(task.get(), "Accept", accept), 0);
    EXPECT_EQ(SetTaskText(task.get(), text.c_str()), 0);
    return task;
}

Task Started(const std::string& text, const char* accept = kPcm)
{
    Task task = Make(text, accept);
    EXPECT_EQ(StartTask(task.get()), 0);
    return task;
}

// The letters that are heard until the task is finished.
std::string Hear(TTSTask* task)
{
    std::string heard;
    std::vector<std::int16_t> samples(24000);
    // Counts samples over all parts, since a part holds at most 10000 and may end inside a letter.
    // "abc" is read at 0, 24000 and 48000. A letter that was cut short counts too, once its first
    // sample arrives.
    std::size_t position = 0;
    while (const std::int32_t bytes = FetchAudioPart(task, samples.data(), 20000))
        for (std::int32_t i = 0; i < bytes / 2; ++i, ++position)
            if (position % 24000 == 0)
                heard += static_cast<char>(samples[static_cast<std::size_t>(i)]);
    EXPECT_TRUE(IsTaskFinished(task));
    EXPECT_EQ(FetchAudio(task, samples.data()), 0);
    return heard;
}

std::size_t PackedBytes(TTSTask* task)
{
    std::vector<std::byte> block(100'000);
    std::size_t total = 0;
    while (const std::int32_t bytes = FetchAudioPart(task, block.data(), static_cast<std::int32_t>(block.size())))
        total += static_cast<std::size_t>(bytes);
    return total;
}

const std::string kLong(500, 'a');  // three times what a channel holds

// Nothing here may hang. A call that does can't be ended, so the test program is.
template<class Work>
void Promptly(const char* what, Work work, std::chrono::seconds limit = 60s)
{
    std::packaged_task<void()> task(work);
    std::future<void> done = task.get_future();
    std::thread thread(std::move(task));
    // The future comes from a packaged_task, so giving up on it doesn't wait for the thread, as
    // one from std::async would.
    if (done.wait_for(limit) != std::future_status::ready)
    {
        std::fprintf(stderr, "hangs: %s\n", what);
        std::abort();
    }
    thread.join();
}

void OpenGate()
{
    g_gate = true;
    g_gate.notify_all();
}

void WaitUntilAtWork(TTSTask* task)
{
    // Both mutexes are held to read the two stages at one moment, and are free again before the
    // yield so that the workers can move on. Plain PCM has no second stage to wait for.
    for (bool atWork = false; !atWork; std::this_thread::yield())
    {
        const std::scoped_lock lock(mutexSynTaskQueue, mutexTranTaskQueue);
        atWork = task->synthesis == Stage::AtWork && (task->coding == CODING_pcm || task->transcoding == Stage::AtWork);
    }
}

struct Workers : testing::Test
{
    Workers() { EXPECT_EQ(InitializeCommonEngine(1), 0); }
    // A test's tasks are locals of its body, so they are deleted before the service is released
    // here.
    ~Workers() override
    {
        Promptly("release", [] { ReleaseCommonEngine(); });
        EXPECT_EQ(g_thread_num, 0);
    }
};

}

TEST_F(Workers, SpeakInTurn)
{
    const std::uint32_t first = g_nTaskID;
    const Task a = Started("abc"), b = Started("d"), c = Started("ef"), none = Started("");
    // With one worker the tasks are spoken as a, b, c, whatever the order of listening. Hearing c
    // first works because a and b fit in their channels unread.
    EXPECT_EQ(Hear(c.get()), "ef");
    EXPECT_EQ(Hear(a.get()), "abc");
    EXPECT_EQ(Hear(b.get()), "d");
    EXPECT_EQ(Hear(none.get()), "");
    EXPECT_EQ(a->pcm.taskNumber, first);
    EXPECT_EQ(c->pcm.taskNumber, first + 2);
    EXPECT_EQ(StartTask(b.get()), 0) << "a task can be spoken again";
    EXPECT_EQ(Hear(b.get()), "d");
}

TEST_F(Workers, SpellOutWhatVoicesCannotRead)
{
    // The inventory is global, so it is set back below for the tests that follow.
    g_TTS_Inventory.language = "en";
    g_TTS_Inventory.country = "US";
    const Task task = Started("\xF0\x9F\x98\x80");
    EXPECT_THAT(Hear(task.get()), testing::HasSubstr("face"));
    g_TTS_Inventory = {};
}

TEST_F(Workers, StopLongTextsThatNobodyHears)
{
    // Nobody fetches the long text, so its worker is stuck once the channel is full. StopTask has
    // to free it, or the waiting task would never have its turn.
    const Task running = Started(kLong), waiting = Started("xyz");
    std::this_thread::sleep_for(100ms);  // its channel may be full by now, or not
    Promptly("stop", [&] { StopTask(running.get()); });
    EXPECT_LT(Hear(running.get()).size(), kLong.size());
    EXPECT_EQ(Hear(waiting.get()), "xyz");
    Promptly("stop a finished task", [&] { StopTask(waiting.get()); });
    const Task next = Started("n"), never = Make("never");
    EXPECT_EQ(Hear(next.get()), "n");
    Promptly("stop one that never ran", [&] { StopTask(never.get()); });
}

TEST_F(Workers, StoppedBeforeItsTurnATaskIsSpokenWhole)
{
    Task running = Started(kLong);
    const Task waiting = Started("xyz");
    // The only worker reaches the second task when the first is done, and 500 letters don't fit in
    // a channel. So another thread has to fetch them meanwhile.
    std::thread fetches([&] { Hear(running.get()); });
    StopTask(waiting.get());
    EXPECT_EQ(Hear(waiting.get()), "xyz");
    fetches.join();
}

TEST_F(Workers, RefuseWhatFindsNoRoom)
{
    g_gate = false;
    const Task blocks = Started("#", kOpus);  // a worker of each kind
    // From here on both workers are busy and both rings are empty. The false ends set below depend
    // on that: an idle worker would take slots that hold no task.
    WaitUntilAtWork(blocks.get());

    // Rings with no slot left, without the 3999 tasks.
    const auto fill = [](std::mutex& mutex, std::int32_t& end, std::int32_t to) {
        const std::lock_guard lock(mutex);
        return std::exchange(end, to);
    };
    const Task pcm = Make("p"), opus = Make("o", kOpus);
    const std::uint32_t number = g_nTaskID;
    const std::int32_t front = g_syn_task_vec_front, tranFront = g_tran_task_vec_front;
    // A ring is full when its end stands one slot before its front: front 5 gives 4, front 0 gives
    // the last slot. Setting the end back to the front makes it empty again.
    fill(mutexTranTaskQueue, g_tran_task_vec_end, (tranFront + kRingSlots - 1) % kRingSlots);
    EXPECT_EQ(StartTask(opus.get()), kTaskQueueFull);
    EXPECT_EQ(g_syn_task_vec_end, front) << "it is in neither ring";
    fill(mutexTranTaskQueue, g_tran_task_vec_end, tranFront);
    fill(mutexSynTaskQueue, g_syn_task_vec_end, (front + kRingSlots - 1) % kRingSlots);
    EXPECT_EQ(StartTask(pcm.get()), kTaskQueueFull);
    fill(mutexSynTaskQueue, g_syn_task_vec_end, front);
    // A refused start uses up a number as well.
    EXPECT_EQ(g_nTaskID, number + 2);
    EXPECT_EQ(Hear(pcm.get()), "") << "and nobody waits for it";
    EXPECT_EQ(StartTask(blocks.get()), kTaskInUse);

    EXPECT_EQ(StartTask(pcm.get()), 0);
    OpenGate();
    EXPECT_EQ(Hear(pcm.get()), "p");
    PackedBytes(blocks.get());
}

TEST_F(Workers, PackSpeechWithOpus)
{
    const Task opus = Started("ab", kOpus), silk = Started("ab", "audio/raw;coding=silk");
    const std::size_t bytes = PackedBytes(opus.get());
    // Two letters are two seconds, so 100 records, which must have more than 12 bytes on average.
    EXPECT_GT(bytes, 100u * 12) << "a record for each 20 ms";
    EXPECT_EQ(PackedBytes(silk.get()), bytes);

    // At a rate that Opus doesn't know, more than the channel holds.
    const Task refused = Started(kLong, "audio/raw;coding=opus;samplerate=22050"), next = Started("n", kOpus);
    // No packed audio comes out, yet the synthesis of 500 letters must not wait for ever on a full
    // channel, for the next task needs the same worker.
    Promptly("a rate that Opus refuses", [&] { EXPECT_EQ(PackedBytes(refused.get()), 0u); });
    EXPECT_GT(PackedBytes(next.get()), 0u);
}

TEST_F(Workers, SpeakAtAnySpeed)
{
    for (const char* speed : {"0.00", "-1", "1e30", "nan", "0.01"})
    {
        const Task task = Started("ab", (std::string(kPcm) + ";speedrate=" + speed).c_str());
        // Hear gives "ab" when 24001 to 48000 samples arrive, so no speed may lose the second
        // letter or add a third.
        Promptly(speed, [&] { EXPECT_EQ(Hear(task.get()), "ab"); });
    }
}

TEST_F(Workers, ReleaseEndsAllTasks)
{
    const Task running = Started(kLong), waiting = Started("b"), coded = Started("c", kOpus);
    // The long text now holds the only worker and will fill its channel, so the task behind it
    // can't begin before the release.
    WaitUntilAtWork(running.get());
    std::thread stops([&] { StopTask(waiting.get()); });
    std::thread fetches([&] { PackedBytes(coded.get()); });
    Promptly("release while a channel is full", [] { ReleaseCommonEngine(); });
    stops.join();
    fetches.join();
    EXPECT_LT(Hear(running.get()).size(), kLong.size());
    EXPECT_EQ(Hear(waiting.get()), "");
    EXPECT_EQ(g_syn_task_vec_front, g_syn_task_vec_end);

    const Task late = Make("late");
    EXPECT_EQ(StartTask(late.get()), kServiceNotStarted);
    EXPECT_EQ(Hear(late.get()), "");
    ReleaseCommonEngine();
    EXPECT_EQ(InitializeCommonEngine(0), kServiceNotStarted);
    EXPECT_EQ(InitializeCommonEngine(2), 0);
    EXPECT_EQ(StartTask(late.get()), 0) << "and none of the former tasks comes back";
    EXPECT_EQ(Hear(late.get()), "late");
}

TEST(WorkersAbsent, NothingWaits)
{
    const Task task = Make("a");
    char buffer[10];
    // A task that never started gives 0 at once rather than waiting for audio.
    EXPECT_EQ(FetchAudio(task.get(), buffer), 0);
    StopTask(task.get());
    EXPECT_EQ(StartTask(task.get()), kServiceNotStarted);
    EXPECT_EQ(FetchAudio(task.get(), buffer), 0);
    EXPECT_TRUE(IsTaskFinished(task.get()));
    DeleteTask(nullptr);
}

// Hosts on three threads start, hear, stop and delete tasks at random, while the service is
// now and then released under them. QLV_SOAK_SECONDS lets it go on.
TEST(WorkersUnderLoad, SurviveAnyOrder)
{
    const char* const soak = std::getenv("QLV_SOAK_SECONDS");
    const std::chrono::seconds length(soak ? std::atoi(soak) : 1);
    const auto end = std::chrono::steady_clock::now() + length;
    Promptly("random use", [=] {
        const auto host = [=](unsigned seed) {
            std::mt19937 random(seed);
            std::vector<Task> tasks(4);
            std::vector<std::byte> block(100'000);
            while (std::chrono::steady_clock::now() < end)
            {
                Task& task = tasks[random() % tasks.size()];
                // A deleted task is replaced when its slot is drawn again. One in four has the
                // text that overfills a channel, one in three goes through the coder.
                if (!task)
                    task = Make(random() % 4 ? "ab" : kLong, random() % 3 ? kPcm : kOpus);
                switch (random() % 5)
                {
                case 0:
                case 1:
                    // The result doesn't matter: the task may still be in use, or the service
                    // released just now.
                    StartTask(task.get());
                    break;
                case 2:
                    // Asks for 0 to 99999 bytes, so empty and odd sizes occur, but never more than
                    // the block holds.
                    if (IsTaskFinished(task.get()))
                        FetchAudioPart(task.get(), block.data(), static_cast<std::int32_t>(random() % block.size()));
                    break;
                case 3:
                    StopTask(task.get());
                    break;
                case 4:
                    task.reset();
                    break;
                }
            }
        };
        std::vector<std::thread> hosts;
        for (unsigned seed = 0; seed < 3; ++seed)
            hosts.emplace_back(host, seed);
        std::mt19937 random(9);
        while (std::chrono::steady_clock::now() < end)
        {
            InitializeCommonEngine(1 + static_cast<std::int32_t>(random() % 3));
            std::this_thread::sleep_for(std::chrono::milliseconds(random() % 50));
            ReleaseCommonEngine();
        }
        for (std::thread& thread : hosts)
            thread.join();
    }, length + 60s);
    EXPECT_EQ(g_syn_task_vec_front, g_syn_task_vec_end);
}
