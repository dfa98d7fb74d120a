/*
 * Saves short recordings, reads them back as bytes and compares header fields at their fixed
 * offsets, then checks that failures to open or to write are reported.
 */
#include "api/engine.h"

#include <gtest/gtest.h>

#include <cstring>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

#include <unistd.h>

using namespace qlv;

namespace {

// Copies four bytes in the machine's byte order, as the header was written; they must lie within
// the string.
std::uint32_t NumberAt(const std::string& bytes, std::size_t offset)
{
    std::uint32_t number = 0;
    std::memcpy(&number, &bytes[offset], sizeof number);
    return number;
}

}

TEST(Wave, FileHasHeaderAndWholeSamples)
{
    api::CEngine engine;
    engine.GetConfig().GetCtrlParam()->m_sampling_rate = 16000;
    const std::string path = std::filesystem::temp_directory_path() / ("qlv-wave-" + std::to_string(getpid()));
    const std::int16_t samples[] = {1, -2};
    for (const std::int32_t dataBytes : {0, 4, 5})
    {
        ASSERT_EQ(engine.SaveWave(path.c_str(), samples, dataBytes), 0u);
        std::ifstream in(path, std::ios::binary);
        const std::string file(std::istreambuf_iterator<char>(in), {});
        // For 5 bytes this is 44 + 4 = 48, as the odd byte holds no whole sample.
        ASSERT_EQ(file.size(), 44u + dataBytes / 2 * 2);
        EXPECT_EQ(file.substr(0, 4) + file.substr(8, 8) + file.substr(36, 4), "RIFFWAVEfmt data");
        EXPECT_EQ(NumberAt(file, 4), dataBytes + 36u);
        EXPECT_EQ(NumberAt(file, 24), 16000u);
        EXPECT_EQ(NumberAt(file, 28), 32000u);
        EXPECT_EQ(NumberAt(file, 40), static_cast<std::uint32_t>(dataBytes));
        EXPECT_EQ(std::memcmp(&file[44], samples, file.size() - 44), 0);
    }
    std::filesystem::remove(path);

    EXPECT_NE(engine.SaveWave("/no/such/folder/a.wav", samples, 4), 0u);
    // This Linux device can be opened, but writes to it fail for lack of space. So little data may
    // stay buffered until the file is closed.
    EXPECT_NE(engine.SaveWave("/dev/full", samples, 4), 0u) << "a full disk";
}
