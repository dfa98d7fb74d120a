// A unit-selection voice behind the functions that a host calls, with a module that hums.
#include "datakit/control_file.h"
#include "datakit/test_folder.h"
#include "unitsel/service/audio/audio.h"
#include "unitsel/service/test_modules.h"
#include "unitsel/service/test_voice.h"
#include "unitsel/service/workers.h"

#include <qlv/qlv.h>

#include <gtest/gtest.h>

#include <array>
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <new>
#include <random>
#include <string>
#include <vector>

using namespace qlv;

namespace {

// The sample voice "f" and a voice "M" without units. Each sentence hums for a second.
class UnitVoice : public testing::Test
{
protected:
    UnitVoice()
    {
        const std::filesystem::path inventory = m_folder.Path() / "qlv_en_US_M02.am/belib";
        for (const char* name : {"qlv_en_US.lng", "qlv_en_US_f00.am", "qlv_en_US_f00.cfg", "qlv_en_US_f00.dt", "qlv_en_US_f00.qs"})
            std::filesystem::create_symlink(std::filesystem::path(QLV_VOICES) / name, m_folder.Path() / name);
        std::filesystem::create_symlink(QLV_VOICES "/qlv_en_US.lng", inventory / "lng");

        datakit::ControlFile control = {
            .language = LANGUAGE_en_US,
            .properties = {{"_DB_name", "hum"}, {"_country", "US"}, {"_language", "en"}, {"_synthesis_type", "UC_T"}}};
        control.parameters.m_sampling_rate = 16000;
        control.parameters.m_gain = 1;
        const datakit::Bytes cfg = datakit::WriteControlFile(control);
        std::ofstream(inventory / "cfg", std::ios::binary)
            .write(reinterpret_cast<const char*>(cfg.data()), static_cast<std::streamsize>(cfg.size()));

        m_modules.Add("PSOLA", [this](unitsel::INode&, unitsel::IPort& port) {
            if (m_lacksMemory)
                throw std::bad_alloc();
            std::vector<std::int16_t> block(441, 7000);
            for (int i = 0; i < 100 && port.canProcess(nullptr); ++i)
                port.getAudioDestination()->writeSamples(block.data(), 441, 44100);
            port.getAudioDestination()->writeEvent(unitsel::EVENT_sentence, nullptr, 0);
        });
    }
    ~UnitVoice() override { QLVFinalize(); }

    std::uint32_t Choose(const char* voice) const
    {
        const std::string folder = m_folder.Path().string();
        return QLVSetVoice(0, folder.c_str(), '/', "en", "US", voice, *voice == 'M' ? 2 : 0);
    }

    const datakit::TestFolder m_folder{{{"qlv_en_US_M02.am/belib/data/voices/hum.vbk", unitsel::TestVoice({.name = "hum"})}}};
    unitsel::TestModules m_modules;
    std::atomic<bool> m_lacksMemory = false;
};

constexpr std::size_t kLongestBlock = 2000;

}

TEST_F(UnitVoice, SpeaksInBlocks)
{
    ASSERT_EQ(Choose("M"), 0u);
    ASSERT_EQ(QLVInitialize(), 0u);
    EXPECT_EQ(QLVGetSamplingRate(), 16000);
    for (const std::size_t sentences : {2, 1})
    {
        ASSERT_EQ(QLVInputText(sentences == 2 ? "Hello, world. Is it you?" : "Hello."), 0u);
        std::array<std::int16_t, kLongestBlock> block;
        std::size_t loud = 0;
        std::uint32_t result;
        while ((result = QLVSynthesize(block.data())) == QLV_OK)
            loud += static_cast<std::size_t>(std::count_if(block.begin(), block.begin() + QLV_BLOCK_SAMPLES, [](int s) { return s > 1000; }));
        EXPECT_EQ(result, QLV_TEXT_DONE);
        EXPECT_NEAR(static_cast<double>(loud), 16000.0 * static_cast<double>(sentences), 300);
    }
}

TEST_F(UnitVoice, TellsWhenMemoryRunsOut)
{
    ASSERT_EQ(Choose("M"), 0u);
    ASSERT_EQ(QLVInitialize(), 0u);
    std::array<std::int16_t, kLongestBlock> block;
    for (const bool lacksMemory : {true, false, true})
    {
        m_lacksMemory = lacksMemory;
        ASSERT_EQ(QLVInputText("Hello, world."), 0u);
        std::uint32_t result;
        while ((result = QLVSynthesize(block.data())) == QLV_OK)
            continue;
        EXPECT_EQ(result, lacksMemory ? QLV_NO_MEMORY : QLV_TEXT_DONE);
        EXPECT_EQ(QLVSynthesize(block.data()), QLV_NO_TEXT);
    }
}

// Its texts and its language are gone then, and its workers must not look for them.
TEST_F(UnitVoice, EndsWhenAnotherInventoryIsLoaded)
{
    const std::string inventory = (m_folder.Path() / "qlv_en_US_M02.am/belib").string();
    std::array<std::int16_t, kLongestBlock> block;
    QLVInventory record = {};
    for (int i = 0; i < 20; ++i)
    {
        ASSERT_EQ(Choose("M"), 0u);
        ASSERT_EQ(QLVInitialize(), 0u);
        ASSERT_EQ(QLVInputText("Hello, world."), 0u);
        ASSERT_EQ(QLVSynthesize(block.data()), 0u);
        ASSERT_EQ(QLVLoadInventory(&record, inventory.c_str()), 0u);
        EXPECT_STREQ(record.voice_name, "hum");
        EXPECT_EQ(g_thread_num, 0);
        EXPECT_EQ(QLVInputText("Hello."), QLV_NOT_INITIALIZED);
    }
}

// QLV_SOAK_SECONDS lets it go on.
TEST_F(UnitVoice, SurvivesInterruptionsAndOtherVoices)
{
    const char* const soak = std::getenv("QLV_SOAK_SECONDS");
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(soak ? std::atoi(soak) : 2);
    std::string novel;
    for (int i = 0; i < 300; ++i)
        novel += "This is a sentence. ";
    std::mt19937 random(1);
    std::array<std::int16_t, kLongestBlock> block;
    while (std::chrono::steady_clock::now() < end)
    {
        const char* const voice = random() % 4 ? "M" : "f";
        ASSERT_EQ(Choose(voice), 0u);
        ASSERT_EQ(QLVInitialize(), 0u);
        EXPECT_EQ(g_thread_num, *voice == 'M' ? 1 : 0);
        for (unsigned texts = random() % 5; texts > 0; --texts)
        {
            ASSERT_EQ(QLVInputText(random() % 2 ? novel.c_str() : "Hello."), 0u);
            for (unsigned blocks = random() % 300; blocks > 0; --blocks)
                if (const std::uint32_t result = QLVSynthesize(block.data()); result != QLV_OK && result != QLV_SENTENCE_END && result != QLV_CHUNK_END)
                {
                    ASSERT_EQ(result, QLV_TEXT_DONE);
                    break;
                }
        }
        if (random() % 3 == 0)
        {
            ASSERT_EQ(QLVFinalize(), 0u);
        }
    }
}
