#include "api/test_back_ends.h"
#include "config/config.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <thread>
#include <vector>

using namespace qlv;
using api::g_backEnds;

namespace {

// The back ends live longer than one test, so each test starts from a reset script and finalizes
// at the end. The finalizing runs in the destructor's body, while m_voices still exists.
class BackEnds : public testing::Test
{
protected:
    BackEnds() { g_backEnds = {}; }
    ~BackEnds() override { QLVFinalize(); }

    // Clears the log last, so that a test sees only what came after initializing. A failed ASSERT
    // leaves just this function, not the test that called it.
    void Start(const char* voice)
    {
        ASSERT_EQ(m_voices.Choose(voice), 0u);
        ASSERT_EQ(QLVInitialize(), 0u);
        g_backEnds.calls.clear();
    }

    api::TestVoices m_voices;
    std::array<std::int16_t, QLV_BLOCK_SAMPLES> m_block = {};
};

}

TEST_F(BackEnds, AudioOfAnyLengthGoesOutInBlocks)
{
    struct Case { std::vector<std::size_t> chunks; std::vector<std::size_t> blocks; };  // in samples
    // 960 + 100 samples are 13 blocks of 80 and one with 20, so a block may span two chunks. An
    // empty chunk gives a silent block, whereas no chunk at all gives none.
    const Case kCases[] = {
        {{960, 100}, {80, 80, 80, 80, 80, 80, 80, 80, 80, 80, 80, 80, 80, 20}},
        {{30}, {30}},
        {{}, {}},
        {{20000}, std::vector<std::size_t>(250, 80)},  // more than is fetched at once
        {{0, 80}, {0, 80}},                            // nothing there yet
    };
    // Started once for all cases, which shows too that a finished text leaves the voice ready for
    // the next.
    Start("M");
    for (const Case& c : kCases)
    {
        // Audio is 7, padding must be 0, and -1 marks what was never written, so the three can be
        // told apart in a block.
        for (const std::size_t samples : c.chunks)
            g_backEnds.chunks.emplace_back(samples, std::int16_t{7});
        ASSERT_EQ(QLVInputText("Hello"), 0u);
        std::vector<std::size_t> blocks;
        m_block.fill(-1);
        while (QLVSynthesize(m_block.data()) == QLV_OK)
        {
            // The first sample that isn't 7 ends the audio. Everything after it must be zero; a -1
            // there would be a stale rest of the host's buffer.
            const auto end = std::ranges::find_if(m_block, [](std::int16_t sample) { return sample != 7; });
            blocks.push_back(static_cast<std::size_t>(end - m_block.begin()));
            EXPECT_TRUE(std::all_of(end, m_block.end(), [](std::int16_t sample) { return sample == 0; }));
            m_block.fill(-1);
        }
        EXPECT_EQ(blocks, c.blocks);
        // Counts whole blocks, padding included: 30 samples count as 80. As blocks is new for each
        // case, this also shows that the count starts again with each text.
        EXPECT_EQ(QLVGetNumberOfGeneratedPcms(), 80 * blocks.size());
        EXPECT_EQ(QLVSynthesize(m_block.data()), 55u) << "the text must not be spoken again";
    }
    EXPECT_EQ(g_backEnds.text, "Hello");
}

TEST_F(BackEnds, StopWhatRunsWhateverWasChosenSince)
{
    Start("M");
    // Twelve blocks' worth, of which the test fetches two, so the task is still running when the
    // voice changes.
    g_backEnds.chunks = {std::vector<std::int16_t>(960)};
    QLVInputText("Hello");
    ASSERT_EQ(QLVSynthesize(m_block.data()), 0u);

    ASSERT_EQ(m_voices.Choose("f"), 0u);
    EXPECT_EQ(QLVSynthesize(m_block.data()), 0u) << "choosing a voice doesn't stop the other one";
    EXPECT_EQ(g_backEnds.calls, "StartTask");
    EXPECT_EQ(QLVInitialize(), 0u);
    // The old voice is taken down only here, in this order: the task is stopped and deleted before
    // its engine is released.
    EXPECT_EQ(g_backEnds.calls, "StartTask StopTask DeleteTask ReleaseEngine");
    QLVInputText("sil a sil");
    ASSERT_EQ(QLVSynthesize(m_block.data()), 0u);

    g_backEnds.calls.clear();
    ASSERT_EQ(m_voices.Choose("x"), 0u);
    EXPECT_EQ(QLVInitialize(), 0u);
    ASSERT_EQ(m_voices.Choose("M"), 0u);
    EXPECT_EQ(QLVInitialize(), 0u);
    EXPECT_EQ(QLVFinalize(), 0u);
    // The Korean voice comes and goes before the service is created, and the last entry is from
    // QLVFinalize.
    EXPECT_EQ(g_backEnds.calls, "_UC_Initialize _UC_Finalize CreateEngine ReleaseEngine");
    EXPECT_EQ(QLVInputText("a"), 54u) << "the statistical voice must be gone";

    // Whatever the inventory holds, its service is released.
    for (const _eTypeEngine found : {ENGINE_statistical, ENGINE_inventory})
    {
        // Initializing still succeeds with an unsuitable inventory; the refusal comes with the
        // text. The service was created all the same, so finalizing has to release it.
        g_backEnds.inventory = found;
        Start("M");
        EXPECT_EQ(QLVInputText("a"), 54u);
        QLVFinalize();
        EXPECT_EQ(g_backEnds.calls, "ReleaseEngine");
    }
}

TEST_F(BackEnds, TaskThatCannotRunIsAnError)
{
    Start("M");
    EXPECT_EQ(QLVSynthesize(m_block.data()), 55u);
    // An empty text is refused and leaves nothing to speak, hence 55 again below.
    EXPECT_EQ(QLVInputText(""), 57u);
    EXPECT_EQ(QLVSynthesize(m_block.data()), 55u);

    g_backEnds.startTask = -40;
    QLVInputText("Hello");
    // The service's negative code reaches the host as unsigned, here 4294967256. A task that never
    // started is deleted but not stopped.
    EXPECT_EQ(QLVSynthesize(m_block.data()), static_cast<std::uint32_t>(-40));
    EXPECT_EQ(g_backEnds.calls, "StartTask DeleteTask");
    // startTask is still -40, so this also shows that lack of memory takes precedence over it.
    g_backEnds.noMemory = true;
    QLVInputText("Hello");
    EXPECT_EQ(QLVSynthesize(m_block.data()), 1001030u);

    // Only a missing block leaves the text as it is.
    g_backEnds = {};
    g_backEnds.chunks = {std::vector<std::int16_t>(80)};
    QLVInputText("Hello");
    EXPECT_EQ(QLVSynthesize(nullptr), 9011u);
    EXPECT_EQ(QLVSynthesize(m_block.data()), 0u);
    EXPECT_EQ(QLVSynthesize(m_block.data()), 1u);

    // A text cleared before it began isn't spoken.
    QLVInputText("Hello");
    EXPECT_EQ(QLVClearText(), 0u);
    EXPECT_EQ(QLVSynthesize(m_block.data()), 55u);
}

TEST_F(BackEnds, TasksTakeTheHostsSpeedAndPitch)
{
    const std::string common = "audio/raw;coding=pcm;bitrate=24000;samplerate=24000;";
    struct Case { std::int32_t pitch, speed; const char* rates; };
    // The service's request is built when a task starts, so each check needs a new text and a call
    // to synthesize. Only the request matters here; the results are ignored.
    const auto expectRates = [&](const std::string& rates) {
        ARBITER_GetCtrlParam()->m_sampling_rate = 24000;
        QLVInputText("Hello");
        QLVSynthesize(m_block.data());
        EXPECT_EQ(g_backEnds.accept, common + rates);
    };
    Start("f");
    // Set while "f" is in use, to show that the value survives the change to "M" and reaches its
    // request as 1.30.
    QLVVoiceControl(100, 100, 200);
    const float speed = ARBITER_Get()->m_speed;
    ASSERT_EQ(m_voices.Choose("M"), 0u);
    EXPECT_EQ(ARBITER_Get()->m_speed, speed) << "the other voice may still be speaking";
    ASSERT_EQ(QLVInitialize(), 0u);
    expectRates("speedrate=1.30;f0rate=1.00");
    // The values are percentages within limits: a speed of 50 gives 0.50, but a pitch of 200 gives
    // 1.66 and one of 0 gives 0.01. A speed of -5 falls back to 1.00.
    for (const Case& c : {Case{100, 100, "speedrate=1.00;f0rate=1.00"}, {200, 50, "speedrate=0.50;f0rate=1.66"},
                          {0, -5, "speedrate=1.00;f0rate=0.01"}})
    {
        QLVVoiceControl(c.pitch, 100, c.speed);
        expectRates(c.rates);
    }
}

TEST_F(BackEnds, KoreanVoiceReadsNoMarkup)
{
    Start("x");
    struct Case { const char* text; const char* read; };
    // The first text turns breaks into pause marks, "500ms" into 500 and a bare one into 0,
    // paragraphs into line breaks, and drops what follows the closing tag. In the second a lone
    // "<" survives and the alias replaces its text. The third doesn't begin with <speak>, so even
    // its entity stays as it is.
    for (const Case& c : {Case{"<speak>\uB098 &amp; <break time=\"500ms\"/>\uB108<p>\uC6B0\uB9AC</p><break/></speak> not this",
                               "\uB098 & <pause=\"500\">\uB108\n\uC6B0\uB9AC\n<pause=\"0\">"},
                          {"<speak>1 < 2 <sub alias=\"A &lt; B\">AB</sub></speak>", "1 < 2 A < B"},
                          {"<speed=\"fast\">plain &amp; simple", "<speed=\"fast\">plain &amp; simple"}})
    {
        g_backEnds.chunks = {std::vector<std::int16_t>(80)};
        QLVInputText(c.text);
        EXPECT_EQ(QLVSynthesize(m_block.data()), 0u);
        EXPECT_EQ(g_backEnds.text, c.read);
        EXPECT_EQ(QLVSynthesize(m_block.data()), 1u);
    }
}

TEST_F(BackEnds, KoreanVoiceTakesABreathAfterAPause)
{
    Start("x");
    _sTypeArbiter& arbiter = *ARBITER_Get();
    struct Case { std::uint32_t leadingSilence; float offset; const char* calls; };
    // The breath needs both a leading silence and an offset that doesn't cancel it; -100 does.
    for (const Case& c : {Case{1, 1.0f, "Silence _UC_Stop"}, {1, -100.0f, "_UC_Stop"}, {0, 1.0f, "_UC_Stop"}})
    {
        g_backEnds.chunks = {std::vector<std::int16_t>(80)};
        QLVInputText("first");
        EXPECT_EQ(QLVSynthesize(m_block.data()), 0u);
        EXPECT_EQ(QLVSynthesize(m_block.data()), 1u);
        arbiter.m_leading_silence = c.leadingSilence;
        arbiter.m_pause_offset = c.offset;
        g_backEnds.calls.clear();
        QLVInputText("second");
        // Only giving the new text is logged, as the log was cleared after "first" had ended.
        EXPECT_EQ(g_backEnds.calls, c.calls);
        g_backEnds.calls.clear();
        // "second" was never spoken, so there is nothing to breathe after.
        QLVInputText("third");
        EXPECT_EQ(g_backEnds.calls, "_UC_Stop") << "no text has ended";
    }
    arbiter.m_leading_silence = 1;
    arbiter.m_pause_offset = 0;

    const auto callsFor = [](const char* text) {
        g_backEnds.calls.clear();
        QLVInputText(text);
        return g_backEnds.calls;
    };
    g_backEnds.chunks = {std::vector<std::int16_t>(80)};
    EXPECT_EQ(QLVSynthesize(m_block.data()), 0u);
    // One block of "third" has been heard by now, which is enough for a breath even though its end
    // was never reached.
    EXPECT_EQ(callsFor("interrupts"), "Silence _UC_Stop");
    EXPECT_EQ(QLVSynthesize(m_block.data()), 1u);
    std::this_thread::sleep_for(std::chrono::milliseconds(20));  // which takes no processor time
    EXPECT_EQ(callsFor("after a pause"), "Silence _UC_Stop");
}

TEST_F(BackEnds, KoreanTextIsClearedBetweenItsSentences)
{
    Start("x");
    g_backEnds.chunks = {std::vector<std::int16_t>(80), std::vector<std::int16_t>(80)};
    QLVInputText("one. two.");
    EXPECT_EQ(QLVSynthesize(m_block.data()), 0u);
    QLVClearText();
    // The second chunk is still waiting but must not be heard.
    EXPECT_EQ(QLVSynthesize(m_block.data()), 1u);

    g_backEnds.endlessSilence = true;
    QLVInputText("!!!!");
    // Started after the text is given, or there might be nothing to clear. It gets through only if
    // QLVSynthesize gives up its turn between silent pieces.
    const std::jthread host([] { QLVClearText(); });
    const std::uint32_t result = QLVSynthesize(m_block.data());  // or it would never return
    EXPECT_TRUE(result == 1 || result == 55) << result;          // 55 where the text was cleared before
}

// Waiting for the service's workers keeps out only what would disturb them.
TEST_F(BackEnds, SecondCallIsTurnedAwayAtOnce)
{
    Start("M");
    bool called = false;
    // Runs while QLVSynthesize waits for audio, when the claim is held but the turn is free.
    g_backEnds.whileFetching = [&] {
        std::int16_t block[QLV_BLOCK_SAMPLES];
        char* text = nullptr;
        // This code names the holder, 100 + 6. The next ones name the refused call: 8 * 3 + 93 =
        // 117 for QLVInitialize, up to 8 * 6 + 93 = 141 for the three that claim as Synthesize.
        EXPECT_EQ(QLVSet_Language(0x100, 0, 0), 106u);
        EXPECT_EQ(QLVInitialize(), 117u);
        EXPECT_EQ(QLVFinalize(), 125u);
        EXPECT_EQ(QLVInputText("Hello"), 133u);
        EXPECT_EQ(QLVSynthesize(block), 141u);
        EXPECT_EQ(QLVSynthesizeLabel(block), 141u);
        EXPECT_EQ(QLVPhoneticize(&text), 141u);
        // From here on the calls need only a turn, so they succeed in the midst of speaking.
        EXPECT_EQ(m_voices.Choose("f"), 0u);
        EXPECT_EQ(QLVVoiceControl(100, 100, 100), 0u);
        EXPECT_EQ(QLVClearText(), 0u);
        called = true;
    };
    g_backEnds.chunks = {std::vector<std::int16_t>(80)};
    QLVInputText("Hello");
    // The block under way is still delivered, although the text was cleared while it was fetched.
    EXPECT_EQ(QLVSynthesize(m_block.data()), 0u);
    EXPECT_TRUE(called);
    // The hook refers to locals of this test and must not stay behind.
    g_backEnds.whileFetching = [] {};
    EXPECT_EQ(QLVSynthesize(m_block.data()), 1u);
}

// Meant for the thread sanitizer; elsewhere it shows that nobody waits for ever.
TEST_F(BackEnds, ThreadsMayDoAsTheyLike)
{
    Start("f");
    std::atomic<bool> stop = false;
    std::atomic<int> spoken = 0;
    const auto repeat = [&](auto call) {
        return std::jthread([&stop, call] {
            while (!stop)
                call();
        });
    };
    {
        const std::jthread threads[] = {
            repeat([&] {
                std::int16_t block[QLV_BLOCK_SAMPLES];
                // Refusals are expected here, whether busy, without a text or without a voice;
                // only real blocks count.
                spoken += QLVSynthesize(block) == QLV_OK;
            }),
            repeat([&] { m_voices.Choose("f"); }),
            repeat([] {
                QLVVoiceControl(120, 90, 150);
                // One 200th of a second, such as 120 samples at 24000 Hz.
                QLVSetFramePeriod(QLVGetSamplingRate() / 200);
                QLVVoiceSelect(100);
            }),
            repeat([] {
                QLVInputText("sil a s a sil\nsil s sil");
                // The pause leaves time to speak some of the text before the next one replaces it;
                // the one after initializing serves the same end.
                std::this_thread::sleep_for(std::chrono::milliseconds(5));
            }),
            repeat([] {
                QLVFinalize();
                QLVInitialize();
                std::this_thread::sleep_for(std::chrono::milliseconds(20));
            }),
        };
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        // Ends after 300 blocks, or after 20 seconds if the threads block one another, so that the
        // check below can report it.
        while (spoken < 300 && std::chrono::steady_clock::now() < end)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        // Has to be set inside this block: the threads are joined at its closing brace and would
        // otherwise run for ever.
        stop = true;
    }
    EXPECT_GE(spoken, 300);
}
