// The service as a whole, with real text and a module that hums in place of a voice.
#include "unitsel/service/audio/audio.h"
#include "unitsel/service/task.h"
#include "unitsel/service/test_inventory.h"
#include "unitsel/service/workers.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>
#include <string>
#include <thread>
#include <vector>

using namespace qlv::unitsel;

namespace {

constexpr std::uint32_t kVoiceRate = 22050;

struct Service : testing::Test
{
    // A fixture starts nothing by itself, so that tests can add modules and set properties first.
    std::int32_t Start(const char* voice = "hum", const char* kind = "UC_T")
    {
        inventory.control.properties["_DB_name"] = voice;
        inventory.control.properties["_synthesis_type"] = kind;
        return inventory.Start();
    }

    // Each sentence sounds for so many samples of the voice, with as many in front that are silent.
    void Hum(std::uint32_t samples)
    {
        inventory.modules.Add("PSOLA", [samples](INode&, IPort& port) {
            IAudioDestination& audio = *port.getAudioDestination();
            std::vector<std::int16_t> block(100);
            // Ends early once the port may not go on, without which a stopped task would have to
            // wait for the whole hum.
            for (std::uint32_t at = 0; at < 2 * samples && port.canProcess(nullptr); at += 100)
            {
                for (std::uint32_t i = 0; i < 100; ++i)
                    block[i] = at < samples ? std::int16_t{0} : static_cast<std::int16_t>(10000 * std::sin(2 * 3.14159265 * 300 * (at + i) / kVoiceRate));
                audio.writeSamples(block.data(), 100, kVoiceRate);
            }
            // This event makes the sink finish the sentence; without it the last samples wouldn't
            // be handed over.
            audio.writeEvent(EVENT_sentence, nullptr, 0);
        });
    }

    TestInventory inventory;
};

struct Task
{
    Task(const std::string& text, const char* accept = "audio/raw") : task(CreateTask())
    {
        EXPECT_EQ(SetTaskOption(task, "Accept", accept), 0);
        EXPECT_EQ(SetTaskText(task, text.c_str()), 0);
        // Options and text have to be there before the start. The answer is kept, not checked,
        // since some tests expect a refusal.
        started = StartTask(task);
    }
    ~Task() { DeleteTask(task); }
    Task(const Task&) = delete;
    Task& operator=(const Task&) = delete;

    std::vector<std::int16_t> Hear() const
    {
        std::vector<std::int16_t> heard, block(10000);
        // Fetches until nothing more comes, so it returns only when the task has ended. 20,000
        // bytes are the 10,000 samples of the block.
        while (const std::int32_t bytes = FetchAudioPart(task, block.data(), 20000))
            heard.insert(heard.end(), block.begin(), block.begin() + bytes / 2);
        return heard;
    }

    TTSTask* const task;
    std::int32_t started;
};

std::size_t SilenceAtStart(const std::vector<std::int16_t>& samples)
{
    // A level up to 100 counts as silence. If nothing is louder, the answer is the number of all
    // samples.
    return static_cast<std::size_t>(std::ranges::find_if(samples, [](int s) { return std::abs(s) > 100; }) - samples.begin());
}

}

TEST_F(Service, SpeaksEachSentence)
{
    // Half a second of silence and half a second of sound for each sentence.
    Hum(kVoiceRate / 2);
    ASSERT_EQ(Start(), 0);
    const Task task("Hello, world. This is a test! And more?");
    const std::vector<std::int16_t> heard = task.Hear();
    EXPECT_EQ(task.task->sentences, 3);
    // 2.5 s are 60,000 samples at 24,000 Hz, and 65 blocks of 960 are 62,400. The difference is
    // the lead-in and the silence that fills up the last block of each sentence.
    EXPECT_EQ(heard.size(), 65u * 960) << "2.5 s without the first silence, and each sentence filled up";
    EXPECT_EQ(SilenceAtStart(heard), 240u);

    int crossings = 0;
    // The range lies within the first hum. 8,000 samples are a third of a second, in which 300 Hz
    // has 100 periods with two crossings each.
    for (std::size_t i = 2000; i < 10000; ++i)
        crossings += (heard[i] >= 0) != (heard[i - 1] >= 0);
    EXPECT_EQ(crossings, 200) << "300 Hz";
    // Half a second at 8,000 Hz is 4,000 samples; with the lead-in they need a fifth block.
    EXPECT_EQ(Task("Hello.", "audio/raw;samplerate=8000").Hear().size(), 5u * 960);
    // 12,000 samples and 240 of lead-in are 12,240, which 13 blocks hold.
    EXPECT_EQ(Task("Hello.", "audio/raw;samplerate=-1").Hear().size(), 13u * 960) << "as if it had no wish";
    EXPECT_FALSE(Task("Hello.", "audio/raw;coding=opus;samplerate=999999999").Hear().empty());
}

TEST_F(Service, TellsTheModulesWhatTheHostWishes)
{
    std::string told;
    inventory.modules.Add("PSOLA", [&](INode& node, IPort& port) {
        told = std::string(port.getStringParameter("rate", &node, "")) + "," + port.getStringParameter("pitch", &node, "") + "," +
               port.getStringParameter("Voice-Name", nullptr, "") + "," + port.getStringParameter("Content-Encoding", nullptr, "");
    });
    ASSERT_EQ(Start(), 0);
    struct Case { const char* accept; const char* told; };
    // Numbers are padded to three characters and cut off towards zero, so 1.30 gives 29 and 0.80
    // gives -19. Pitch ratios of 0 or less count as 1, and huge ones end at 100,000.
    for (const Case& c : {Case{"", "100,  0"}, {";speedrate=1.30;f0rate=1.66", "130, 66"}, {";speedrate=0.5;f0rate=1.30", " 50, 29"},
                          {";f0rate=0.80", "100,-19"}, {";f0rate=0", "100,  0"}, {";f0rate=-3", "100,  0"},
                          {";speedrate=1000;f0rate=1e30", "100000,100000"}})
    {
        // Hear waits for the end and the task is deleted in the same statement, so the module no
        // longer writes to the string when it is compared.
        Task("Hello.", (std::string("audio/raw") + c.accept).c_str()).Hear();
        EXPECT_EQ(told, std::string(c.told) + ",hum,UTF-8") << c.accept;
    }
}

TEST_F(Service, PausesAtManyFullStops)
{
    Hum(1000);
    ASSERT_EQ(Start(), 0);
    struct Case { const char* stops; std::size_t silence; };
    // Two full stops are usual and each further one adds 12,000 samples: four give 24,000. The
    // ellipsis counts as three, ASCII dots don't count, and bytes that aren't UTF-8 are left to
    // the front end. The 240 are the lead-in.
    for (const Case& c : {Case{"\u3002\u3002\u3002\u3002", 24000}, {"\u2026", 12000}, {"\u3002\uFF61", 0}, {"....", 0}, {"\xFF\xFF", 0}})
        EXPECT_EQ(SilenceAtStart(Task(c.stops + std::string("Hello.")).Hear()), c.silence + 240) << c.stops;
}

TEST_F(Service, StopsInTheMiddleOfATextThatNobodyHears)
{
    Hum(kVoiceRate);
    ASSERT_EQ(Start(), 0);
    std::string text;
    for (int i = 0; i < 500; ++i)
        text += "This is a sentence. ";
    const Task running(text);
    // Gives the worker time to get into the text. Nobody fetches, so the stop must also reach a
    // worker that waits for room.
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    const auto begin = std::chrono::steady_clock::now();
    StopTask(running.task);
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(10));  // it would take minutes, or for ever
    EXPECT_LT(running.task->sentences, 500);
    // Shows that the worker is free again for another task.
    EXPECT_FALSE(Task("Next.").Hear().empty());
}

TEST_F(Service, SendsExclusionsFirst)
{
    std::string names;
    // Notes the first element of each document that reaches the module: that of the exclusions
    // once, then one div for each of the two sentences.
    inventory.modules.Add("PSOLA", [&](INode& node, IPort&) { names += node.getFirstChild()->getName() + std::string(" "); });
    inventory.control.properties["_DB_exclude"] = "<speak><s><exclude/></s></speak>";
    ASSERT_EQ(Start(), 0);
    Task("One. Two.").Hear();
    EXPECT_EQ(names, "exclude div div ");
}

TEST_F(Service, TellsWhyItCannotStart)
{
    Hum(1000);
    EXPECT_EQ(ReleaseEngine(), 0) << "before it was ever started";
    EXPECT_EQ(Start("nobody"), kServiceNoUnits);
    // A task must end even though no engine came up, or Hear would never return.
    EXPECT_TRUE(Task("Hello.").Hear().empty());

    std::string newer = TestVoice({.name = "newer"});
    newer[3] = 7;
    std::ofstream(inventory.root.Path("data/voices/newer.vbk"), std::ios::binary) << newer;
    EXPECT_EQ(Start("newer"), kServiceNoUnits) << "a voice of another format";

    EXPECT_EQ(Start("hum", "UC_WQLD"), 0) << "an inventory for the other engines";
    EXPECT_EQ(g_thread_num, 0);
    // No workers run for such an inventory, so the task is refused at once.
    EXPECT_EQ(Task("Hello.").started, kServiceNotStarted);
    EXPECT_EQ(CreateEngine("", "/nowhere", "", 1), static_cast<std::int32_t>(QLV_NO_CONFIG_FILE));

    EXPECT_EQ(Start(), 0);
    EXPECT_FALSE(Task("Hello.").Hear().empty());
    EXPECT_EQ(Start(), 0) << "while it runs";
    EXPECT_FALSE(Task("Hello.").Hear().empty());
    // Releasing twice must be harmless.
    ReleaseEngine();
    ReleaseEngine();
}

// Mostly for the thread sanitizer.
TEST_F(Service, StartsWhileHostsBringTasks)
{
    Hum(1000);
    std::atomic<bool> over = false;
    std::thread host([&over] {
        // What these tasks yield isn't checked, because a restart may refuse them or cut them
        // short.
        while (!over)
            Task("Hello.").Hear();
    });
    for (int i = 0; i < 10; ++i)
        EXPECT_EQ(Start(), 0);
    // Must be set before the join, or the host would go on for ever.
    over = true;
    host.join();
}

TEST_F(Service, ReadsOnlyWithoutUnits)
{
    gCtrl_bDoNotLoadUnitDB = 1;
    // The voice doesn't exist, but without units none is looked for.
    ASSERT_EQ(Start("nobody"), 0);
    const Task task("One. Two. \u3002\u3002\u3002\u3002 Three.");
    EXPECT_TRUE(task.Hear().empty());
    // The four full stops are skipped without a pause and aren't counted as a sentence.
    EXPECT_EQ(task.task->sentences, 3);
}
