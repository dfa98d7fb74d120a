#include "api/config.h"
#include "api/property.h"
#include "datakit/hostile.h"
#include "datakit/stream.h"

#include <gtest/gtest.h>

#include <cstring>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <span>
#include <string>
#include <vector>

#include <unistd.h>

using namespace qlv;

namespace {

// A configuration with its file in memory.
struct Voice
{
    Voice() { config.GetArbiter()->m_language = LANGUAGE_en_US; }

    void SetProperties()
    {
        const char* const keys[] = {"a", "b"};
        const char* const values[] = {"1", nullptr};
        properties.SetProperties(2, keys, values);
    }

    std::vector<std::byte> Save()
    {
        const std::string path = std::filesystem::temp_directory_path() / ("qlv-config-" + std::to_string(getpid()));
        EXPECT_EQ(config.SaveCtrlParam(path.c_str()), 1u);
        std::ifstream in(path, std::ios::binary);
        const std::string text(std::istreambuf_iterator<char>(in), {});
        std::filesystem::remove(path);
        const auto bytes = std::as_bytes(std::span(text));
        return {bytes.begin(), bytes.end()};
    }

    std::uint32_t Load(std::span<const std::byte> bytes) { return config.LoadCtrlParam_2(datakit::OpenBytes(bytes).get()); }

    api::CProperty properties;
    api::CConfig config{&properties};
};

std::uint32_t HashIn(std::span<const std::byte> file)
{
    std::uint32_t hash = 0;
    std::memcpy(&hash, &file[571], sizeof hash);
    return hash;
}

}

TEST(ControlFile, HashCoversTheBlockInMemory)
{
    Voice voice;
    const std::vector<std::byte> plain = voice.Save();
    ASSERT_EQ(plain.size(), 852u);
    EXPECT_EQ(HashIn(plain), 0x49C040E0u);

    voice.SetProperties();
    const std::vector<std::byte> file = voice.Save();
    ASSERT_EQ(file.size(), 884u);
    EXPECT_EQ(HashIn(file), 0x18C667D3u);

    Voice loaded;
    EXPECT_EQ(loaded.Load(file), 0u);
    EXPECT_STREQ(loaded.properties.GetProperty("a"), "1");
    EXPECT_EQ(loaded.config.GetCtrlParam()->m_word5, 0.0f);
    for (std::size_t at = 852; at < file.size(); ++at)
    {
        std::vector<std::byte> damaged = file;
        damaged[at] ^= std::byte{1};
        EXPECT_EQ(loaded.Load(damaged), api::kControlDamaged) << at;
    }
}

TEST(ControlFile, LoadsTablesAndPatchesAndClamps)
{
    Voice voice;
    _TypeCtrlParam& p = *voice.config.GetCtrlParam();
    p.m_sampling_rate = 96000;
    p.m_frame_period = 0;
    p.m_has_equaliser = 1;
    p.m_equaliser_count = 100000;
    p.m_has_band_offsets = 1;
    p.m_band_offsets[4] = 1.5f;
    p.m_has_patches = 1;
    p.m_patch_count = 2;
    p.m_patch_bytes = 70;
    voice.config.SetPatches(std::vector<std::byte>(140, std::byte{7}));
    const std::vector<std::byte> file = voice.Save();

    Voice loaded;
    ASSERT_EQ(loaded.Load(file), 0u);
    const _TypeCtrlParam& q = *loaded.config.GetCtrlParam();
    EXPECT_EQ(q.m_sampling_rate, 48000);
    EXPECT_EQ(q.m_frame_period, 1);
    EXPECT_EQ(q.m_equaliser_count, 513u);
    EXPECT_EQ(q.m_band_offsets[4], 1.5f);
    EXPECT_EQ(loaded.config.GetArbiter()->m_patches[139], std::byte{7});

    EXPECT_EQ(loaded.Load(std::span(file).first(2000)), api::kControlDamaged);
    EXPECT_EQ(loaded.Load(std::span(file).first(800)), 0u);  // no header: nothing changes
    EXPECT_EQ(loaded.config.LoadCtrlParam_2(nullptr), api::kControlNoFile);
}

TEST(ControlFile, SurvivesDamage)
{
    Voice voice;
    voice.SetProperties();
    std::vector<std::byte> file = voice.Save();
    file[570] = std::byte{0};  // without a hash everything is believed
    datakit::AttackLoader(file, [](std::span<const std::byte> bytes) {
        Voice loaded;
        if (loaded.Load(bytes) == 0)
            loaded.properties.GetProperty("a");
    });
}

TEST(Arbiter, StartsWithDefaults)
{
    Voice voice;
    api::CConfig* const former = api::SetArbiterConfig(&voice.config);
    EXPECT_EQ(ARBITER_IsEnabled_TTS(), 1u);
    EXPECT_EQ(ARBITER_Disable_TTS(), ARBITER_Get());
    ARBITER_Enable_TTP();
    EXPECT_EQ(ARBITER_Get()->m_mode, 2u);
    EXPECT_EQ(ARBITER_Get()->m_engine, ENGINE_none);
    EXPECT_EQ(ARBITER_Get()->m_spectrum, 0.42f);
    api::SetArbiterConfig(former);
}
