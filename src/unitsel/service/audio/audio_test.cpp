/*
 * Checks the audio destinations against a host that records the samples, block sizes and events it
 * is given and takes as many samples as the running test allows. The fixture opens a 44100 Hz
 * destination on that host, and its tests compare what arrives with the speech, silence, sounds
 * and backgrounds they send. Two further tests set up a destination for listeners and one behind a
 * resampler.
 */
#include "unitsel/service/audio/audio_chain.h"
#include "unitsel/service/test_root.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <numbers>
#include <numeric>
#include <string>
#include <vector>

using namespace qlv::unitsel;
using namespace qlv::unitsel::AudioDestination;

namespace {

using Samples = std::vector<std::int16_t>;

// A host that takes speech and notes what it gets.
struct Host
{
    Samples heard;
    std::vector<std::size_t> writes;  // offered samples
    std::vector<std::uint32_t> events;
    float rate = 0;
    bool ready = true;
    std::function<std::size_t(std::size_t)> takes = [](std::size_t count) { return count; };

    CustomAudioTarget Target() { return {this, {Write, Event, Ready}}; }

    // The whole offer goes into `writes`, even when nothing is taken. `takes` must not return more
    // than it is given, since that many samples are copied. The answer is in bytes: 3 samples
    // taken give 6.
    static std::uint32_t Write(void* user, const void* data, std::uint32_t bytes, const AudioFormat* format)
    {
        Host& host = *static_cast<Host*>(user);
        const auto* samples = static_cast<const std::int16_t*>(data);
        const std::size_t taken = host.takes(bytes / 2);
        host.writes.push_back(bytes / 2);
        host.heard.insert(host.heard.end(), samples, samples + taken);
        host.rate = format->sampleRate;
        return static_cast<std::uint32_t>(2 * taken);
    }
    static void Event(void* user, std::uint32_t id, void*, long) { static_cast<Host*>(user)->events.push_back(id); }
    static int Ready(void* user) { return static_cast<Host*>(user)->ready; }
};

std::string Raw(const Samples& samples) { return {reinterpret_cast<const char*>(samples.data()), 2 * samples.size()}; }

// Counts 1, 2, 3 and so on, so that a sample lost, repeated or out of order shows up. More than
// 32767 wouldn't fit the type.
Samples Rising(std::size_t count)
{
    Samples samples(count);
    std::iota(samples.begin(), samples.end(), std::int16_t{1});
    return samples;
}

struct Audio : testing::Test
{
    Audio() { Open(); }
    void Open()
    {
        CustomAudioTarget target = host.Target();
        custom.open(&target);
    }
    Samples Heard(Samples samples)
    {
        host.heard.clear();
        custom.writeSamples(samples.data(), static_cast<std::uint32_t>(samples.size()), 44100);
        return host.heard;
    }

    // Declared before `custom` and so destroyed after it, because the target handed to the
    // destination points to the host.
    Host host;
    TCustomAudioDestination custom{44100};
};

}

TEST_F(Audio, SilenceComesInBlocks)
{
    custom.silence(0);
    EXPECT_TRUE(host.writes.empty());
    custom.silence(1000);
    EXPECT_EQ(host.heard, Samples(44100));
    // 44100 samples make 21 blocks of 2048 and a last one of 1092.
    EXPECT_EQ(host.writes.size(), 22u);
    EXPECT_EQ(host.writes.back(), 1092u);
    host.takes = [](std::size_t) { return 0; };
    custom.silence(1000);  // comes back although nobody takes it
}

TEST_F(Audio, SoundsArePlayedWhole)
{
    const Samples sound = Rising(5000);
    const TestRoot root({{"sound.raw", Raw(sound)}});
    EXPECT_TRUE(custom.canPlay("sound.raw"));
    // A missing file, absolute paths, a path out of the root, an empty name and a directory are
    // all refused.
    for (const char* name : {"none.raw", "/dev/zero", "../sound.raw", "/etc/passwd", "", "."})
        EXPECT_FALSE(custom.canPlay(name)) << name;
    EXPECT_FALSE(custom.canPlay(nullptr));
    audio_name_files["host's"] = root.Path("sound.raw");
    // With the root moved away, only the name that the host added can lead to the sound.
    setRootPath("/nowhere/", false);
    EXPECT_TRUE(custom.canPlay("host's"));

    // Rounds up, so even a single sample offered is taken. What arrives must be the start of the
    // sound without a gap, so the half left behind has to be offered again.
    host.takes = [](std::size_t count) { return (count + 1) / 2; };
    custom.Play("host's");
    EXPECT_EQ(host.heard, Samples(sound.begin(), sound.begin() + static_cast<std::ptrdiff_t>(host.heard.size())));
    EXPECT_GE(host.heard.size(), 2048u) << "all but the last part of a block";
    host.takes = [](std::size_t) { return 0; };
    custom.Play("host's");  // comes back
    // The map is global, and a name left in it would reach later tests.
    audio_name_files.clear();
}

TEST_F(Audio, BackgroundSoundsOnUnderTheSpeech)
{
    Samples background(2048, 0);  // the file's last part of a block doesn't count
    background[0] = 10000;
    background[1] = -10000;
    Samples file = background;
    file.resize(2500, 99);
    const TestRoot root({{"a.raw", Raw(file)}, {"b.raw", Raw(Samples(1024, 7))}});

    const std::string a = root.Path("a.raw");
    custom.setBackground(a.c_str(), 1, false);
    // 30000 + 10000 is clipped to 32767 and -30000 - 10000 to -32767; the third sample meets a
    // background of 0.
    EXPECT_EQ(Heard({30000, -30000, 5}), Samples({32767, -32767, 5}));
    custom.setBackground(a.c_str(), 0.5f, false);  // goes on with another volume
    custom.setVolume(0.5f);
    // Three background samples are used up, so index 2045 falls on position 2048, where the sound
    // starts again: 10000 * 0.5 * 0.5 = 2500.
    Samples heard = Heard(Samples(2048));
    EXPECT_EQ(heard[2045], 2500);
    EXPECT_EQ(heard[2046], -2500);

    // What isn't taken meets the same background again.
    host.takes = [](std::size_t) { return 1; };
    // One sample is taken here and one by the next call, which moves the background from position
    // 3 to 5. Index 2043 of the last call is then its start again.
    Heard(Samples(2045));
    EXPECT_EQ(Heard({0, 0}), Samples({0}));
    host.takes = [](std::size_t count) { return count; };
    heard = Heard(Samples(2048));
    EXPECT_EQ(heard[2043], 2500);

    // One that plays out comes to its end before the next.
    custom.setBackground(root.Path("b.raw").c_str(), 1, true);
    EXPECT_EQ(Heard(Samples(24)), Samples(24, 3));
    host.heard.clear();
    custom.setBackground(nullptr, 0, false);
    // 24 of the 1024 samples are gone. The other 1000 last 22.7 ms, and 22 ms at 44100 Hz are 970
    // samples.
    EXPECT_EQ(host.heard, Samples(970, 3)) << "1000 samples, in whole milliseconds";
    EXPECT_EQ(Heard({1}), Samples({1}));
}

TEST_F(Audio, HostIsAskedBeforeItHears)
{
    custom.writeEvent(EVENT_word, nullptr, 0);
    Heard(Samples(22050));
    EXPECT_EQ(custom.getDuration(), 0.5f);
    host.ready = false;
    EXPECT_TRUE(Heard({1, 2}).empty());
    custom.writeEvent(EVENT_mark, nullptr, 0);
    EXPECT_THAT(host.events, testing::ElementsAre(EVENT_word));
    host.ready = true;
    custom.close();
    EXPECT_TRUE(Heard({1, 2}).empty());
    custom.open(nullptr);
    EXPECT_EQ(custom.getDuration(), 0);
}

TEST(AudioListeners, HearEventsUntilTheyLeave)
{
    struct Destination : TAudioDestination
    {
        using TAudioDestination::TAudioDestination;
        std::uint32_t writeData(void*, std::uint32_t bytes, const AudioFormat*) override { return bytes; }
    } destination(8000);
    struct Listener : IADEventListener
    {
        // Leaves while the event is still being handed out, so the list changes during the call.
        // Added twice, the listener hears one event for each entry, then nothing at 30 and 40.
        void onEvent(IAudioDestination* source, std::uint32_t id, void*, long value) override
        {
            heard += std::to_string(id) + "@" + std::to_string(value) + " ";
            source->removeEventListener(this);
        }
        std::string heard;
    } listener;
    destination.addEventListener(&listener);
    destination.addEventListener(&listener);
    for (long time : {10, 20, 30, 40})
        destination.writeEvent(EVENT_word, nullptr, time);
    EXPECT_EQ(listener.heard, "2@10 2@20 ");
}

// 440 Hz, counted by its zero crossings.
TEST_F(Audio, ResamplerFollowsTheRateOfEachBlock)
{
    for (const std::uint32_t inputRate : {16000u, 22050u, 24000u, 48000u})
    {
        for (const bool takesHalf : {false, true})
        {
            auto* const last = new TCustomAudioDestination(24000);
            TSpeexResampler resampler(44100, last, true, 10);
            CustomAudioTarget target = host.Target();
            resampler.open(&target);
            host.heard.clear();
            host.takes = [=](std::size_t count) { return takesHalf ? count / 2 : count; };

            Samples tone(inputRate);
            for (std::size_t i = 0; i < tone.size(); ++i)
                tone[i] = static_cast<std::int16_t>(10000 * std::sin(2 * std::numbers::pi * 440 * static_cast<double>(i) / inputRate));
            for (std::size_t at = 0; at < tone.size();)
            {
                const auto count = static_cast<std::uint32_t>(std::min<std::size_t>(1000, tone.size() - at));
                at += resampler.writeSamples(tone.data() + at, count, inputRate);
                // Half of a single sample is 0, so `at` would stop moving and the loop would never
                // end.
                if (inputRate == 24000 && takesHalf && tone.size() - at < 2)
                    break;
            }
            EXPECT_NEAR(static_cast<double>(host.heard.size()), 24000, takesHalf ? 1500 : 300) << inputRate;
            EXPECT_EQ(host.rate, 24000);
            EXPECT_NEAR(resampler.getDuration(), 1, takesHalf ? 0.07 : 0.02);
            constexpr std::size_t kSettled = 500;
            int crossings = 0;
            for (std::size_t i = kSettled; i < host.heard.size(); ++i)
            {
                // Two crossings make a period. 440 Hz has about 862 of them in 23500 samples, and
                // 862 / 2 * 24000 / 23500 is 440.
                crossings += (host.heard[i] >= 0) != (host.heard[i - 1] >= 0);
                // The steepest step of this tone at 24 kHz is about 1152 (10000 * 2 * pi * 440 /
                // 24000); a skipped sample would nearly double it near a crossing.
                ASSERT_LT(std::abs(host.heard[i] - host.heard[i - 1]), 1400) << inputRate << ": a sample is missing at " << i;
            }
            EXPECT_NEAR(crossings / 2.0 * 24000 / static_cast<double>(host.heard.size() - kSettled), 440, 2) << inputRate;
        }
    }
}
