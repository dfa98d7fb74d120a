/*
 * Writes control files in memory and loads them through a CConfig to check the hash, the limits
 * put on values and the answers to damaged or short files. The last test checks the ARBITER_
 * functions on a configuration that it installs for itself.
 */
#include "config/config.h"
#include "config/property.h"
#include "datakit/control_file.h"
#include "datakit/hostile.h"
#include "datakit/stream.h"

#include <gtest/gtest.h>

#include <cstring>
#include <span>
#include <vector>

using namespace qlv;

namespace {

// The properties come first because the configuration is given their address. In Load the
// temporary stream lives until the end of the whole expression, so it's still open while the file
// is read.
struct Voice
{
    std::uint32_t Load(std::span<const std::byte> bytes) { return config.LoadCtrlParam_2(datakit::OpenBytes(bytes).get()); }

    config::CProperty properties;
    config::CConfig config{&properties};
};

const datakit::Properties kProperties = {{"a", "1"}, {"b", std::nullopt}};

std::uint32_t HashIn(std::span<const std::byte> file)
{
    std::uint32_t hash = 0;
    // In the file the hash starts at 571, one byte before its offset in _TypeCtrlParam. It isn't
    // aligned there, so it is copied.
    std::memcpy(&hash, &file[571], sizeof hash);
    return hash;
}

}

TEST(ControlFile, HashCoversTheBlockInMemory)
{
    const std::vector<std::byte> plain = datakit::WriteControlFile({.language = LANGUAGE_en_US});
    ASSERT_EQ(plain.size(), 852u);
    EXPECT_EQ(HashIn(plain), 0x49C040E0u);

    const std::vector<std::byte> file =
        datakit::WriteControlFile({.language = LANGUAGE_en_US, .properties = kProperties});
    ASSERT_EQ(file.size(), 884u);
    EXPECT_EQ(HashIn(file), 0x18C667D3u);

    Voice loaded;
    EXPECT_EQ(loaded.Load(file), 0u);
    EXPECT_STREQ(loaded.properties.GetProperty("a"), "1");
    EXPECT_EQ(loaded.config.GetCtrlParam()->m_word5, 0.0f);
    // The properties take the 884 - 852 = 32 bytes at the end. One flipped bit in any of them must
    // be noticed.
    for (std::size_t at = 852; at < file.size(); ++at)
    {
        std::vector<std::byte> damaged = file;
        damaged[at] ^= std::byte{1};
        EXPECT_EQ(loaded.Load(damaged), config::kControlDamaged) << at;
    }
}

TEST(ControlFile, LoadsTablesAndPatchesAndClamps)
{
    // Values beyond the limits are brought back: a rate of 96000 becomes 48000, a frame period of
    // 0 becomes 1, and 100000 equaliser entries become the 513 that the array holds.
    _TypeCtrlParam p;
    p.m_sampling_rate = 96000;
    p.m_frame_period = 0;
    p.m_has_equaliser = 1;
    p.m_equaliser_count = 100000;
    p.m_has_band_offsets = 1;
    p.m_band_offsets[4] = 1.5f;
    p.m_has_patches = 1;
    p.m_patch_count = 2;
    p.m_patch_bytes = 70;
    // Two patches of 70 bytes make 140, so index 139 below is the last byte.
    const std::vector<std::byte> file =
        datakit::WriteControlFile({.parameters = p, .patches = datakit::Bytes(140, std::byte{7})});

    Voice loaded;
    ASSERT_EQ(loaded.Load(file), 0u);
    const _TypeCtrlParam& q = *loaded.config.GetCtrlParam();
    EXPECT_EQ(q.m_sampling_rate, 48000);
    EXPECT_EQ(q.m_frame_period, 1);
    EXPECT_EQ(q.m_equaliser_count, 513u);
    EXPECT_EQ(q.m_band_offsets[4], 1.5f);
    EXPECT_EQ(loaded.config.GetArbiter()->m_patches[139], std::byte{7});

    // The header is complete here but what follows is cut off, which counts as damage.
    EXPECT_EQ(loaded.Load(std::span(file).first(2000)), config::kControlDamaged);
    EXPECT_EQ(loaded.Load(std::span(file).first(800)), 0u);  // no header: nothing changes
    EXPECT_EQ(loaded.config.LoadCtrlParam_2(nullptr), config::kControlNoFile);
}

TEST(ControlFile, SurvivesDamage)
{
    std::vector<std::byte> file = datakit::WriteControlFile({.properties = kProperties});
    file[570] = std::byte{0};  // without a hash everything is believed
    datakit::AttackLoader(file, [](std::span<const std::byte> bytes) {
        // A new voice for each input, so nothing from an earlier one can affect the next. Reading
        // a property afterwards also exercises the store that was filled from damaged bytes.
        Voice loaded;
        if (loaded.Load(bytes) == 0)
            loaded.properties.GetProperty("a");
    });
}

TEST(Arbiter, StartsWithDefaults)
{
    Voice voice;
    // The former configuration is put back at the end, or the global pointer would outlive this
    // voice.
    config::CConfig* const former = config::SetArbiterConfig(&voice.config);
    EXPECT_EQ(ARBITER_IsEnabled_TTS(), 1u);
    EXPECT_EQ(ARBITER_Disable_TTS(), ARBITER_Get());
    ARBITER_Enable_TTP();
    // The mode starts as 1; speech off makes it 0, and phonetic text on makes it 2.
    EXPECT_EQ(ARBITER_Get()->m_mode, 2u);
    EXPECT_EQ(ARBITER_Get()->m_engine, ENGINE_none);
    EXPECT_EQ(ARBITER_Get()->m_spectrum, 0.42f);
    config::SetArbiterConfig(former);
}
