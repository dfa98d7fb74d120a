// All modules together, from the words of a request to its sound.
#include "unitsel/modules/modules.h"

#include "datakit/hostile.h"
#include "unitsel/service/audio/audio.h"
#include "unitsel/service/module_registry.h"
#include "unitsel/service/request_port.h"
#include "unitsel/service/test_root.h"
#include "unitsel/service/test_voice.h"
#include "unitsel/service/voice_registry.h"

#include <gtest/gtest.h>

#include <cmath>

#include <sys/mman.h>
#include <unistd.h>

using namespace qlv;
using namespace qlv::unitsel;

namespace {

constexpr std::uint32_t kRate = 16000, kPeriod = 125;

// "_" 0, "k" 1, "a" 2, "t" 3 of two halves for each pair, all of one tone.
datakit::UnitVoice ToyVoice(bool hasFullRecords, std::uint32_t periodsPerHalf)
{
    std::vector<std::int16_t> sound((2 * periodsPerHalf + 5) * kPeriod);
    for (std::size_t i = 0; i < sound.size(); ++i)
        sound[i] = static_cast<std::int16_t>(8000 * std::cos(2 * 3.14159265 * static_cast<double>(i) / kPeriod));
    const auto bytes = std::as_bytes(std::span(sound));
    datakit::UnitVoice voice{.name = "v",
                             .phones = {{"_", datakit::kPhoneSilence}, {"k"}, {"a", datakit::kPhoneVowel | datakit::kPhoneVoiced}, {"t"}},
                             .stores = {{{bytes.begin(), bytes.end()}}},
                             .hasFullRecords = hasFullRecords};
    for (std::uint16_t left = 0; left < 4; ++left)
        for (std::uint16_t right = 0; right < 4; ++right)
        {
            datakit::Unit unit{.left = left, .right = right, .start = kPeriod, .middle = (periodsPerHalf + 1) * kPeriod, .end = (2 * periodsPerHalf + 1) * kPeriod, .number = 8u * left + 2u * right,
                               .f0Start = 128, .f0Middle = 128, .f0End = 128, .leftDuration = 156, .rightDuration = 156};
            for (std::uint32_t mark = 0; mark <= 2 * periodsPerHalf + 1; ++mark)
                unit.marks.push_back(mark * kPeriod);
            unit.voiced.assign(unit.marks.size(), true);
            voice.units.push_back(unit);
        }
    return voice;
}

struct WholeRoad : testing::Test
{
    WholeRoad()
    {
        m_port.reOpenAudio(&m_target);
        m_port.setStringParameter("Voice-Name", "v");
    }
    ~WholeRoad() override
    {
        unloadAllDiphoneDB();
        modules = {};
    }

    // Seconds of sound.
    double Speak(const char* xml)
    {
        m_samples = 0;
        m_port.addJob(const_cast<char*>(xml), kJobXml | kJobWaits);
        return static_cast<double>(m_samples) / kRate;
    }

private:
    static constexpr std::size_t kEnough = 60 * kRate;

    std::size_t m_samples = 0;
    CustomAudioTarget m_target{&m_samples, {[](void* user, const void*, std::uint32_t bytes, const AudioFormat*) {
                                                *static_cast<std::size_t*>(user) += bytes / 2;
                                                return bytes;
                                            },
                                            [](void*, std::uint32_t, void*, long) {},
                                            [](void* user) { return static_cast<int>(*static_cast<std::size_t*>(user) < kEnough); }}};
    TPort m_port{(modules = {}, modules.initialize(""), AUDIO_custom), kRate};
};

constexpr const char* kTwoWords =
    "<speak><s lang='en-us'><div text='ka'><phoneme alphabet='custom' alias='k|a|,'>ka</phoneme></div>"
    "<div text='ta'><phoneme alphabet='custom' alias='t|a|?'>ta</phoneme></div></s></speak>";

}

TEST_F(WholeRoad, SpeakWords)
{
    const TestRoot root({{"data/voices/v.vbk", TestVoice(ToyVoice(false, 20))}});
    // Each phone takes 40 periods, and the pauses 200 ms between and 400 behind.
    EXPECT_NEAR(Speak(kTwoWords), 4 * 0.3125 + 0.6, 0.02);
    const auto atRate = [this](const std::string& rate) {
        return Speak(("<speak><s lang='en-us'><prosody rate='" + rate + "'><div text='ka'><phoneme alphabet='custom' alias='k|a|.'>ka</phoneme></div></prosody></s></speak>").c_str());
    };
    EXPECT_NEAR(atRate("slow") - atRate("100"), 0.3125 + 0.25, 0.02) << "twice the vowel and what is left of the pause";
}

TEST_F(WholeRoad, SurviveDamagedVoices)
{
    for (const bool hasFullRecords : {false, true})
    {
        datakit::UnitVoice voice = ToyVoice(hasFullRecords, 2);
        voice.stores[0].bytes.resize(200);
        const datakit::Bytes bytes = datakit::WriteUnitVoice(voice);
        const int file = memfd_create("voice", 0);
        TestRoot root;
        int count = 0;
        datakit::AttackLoader(bytes, [&](std::span<const std::byte> damaged) {
            if (++count % 10 != 0)  // all of them would take half a minute
                return;
            ASSERT_EQ(ftruncate(file, 0), 0);
            ASSERT_EQ(pwrite(file, damaged.data(), damaged.size(), 0), static_cast<ssize_t>(damaged.size()));
            root.GiveRegion(file, 0, damaged.size());
            Speak("<speak><s lang='en-us' sent_end_silence='0' sent_start_silence='0'><phoneme alphabet='custom' alias='k|a|t|.'>kat</phoneme></s></speak>");
            unloadAllDiphoneDB();
        });
        close(file);
    }
}
