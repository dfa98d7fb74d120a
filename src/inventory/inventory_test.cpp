#include "inventory/inventory.h"

#include "analyzer/language.h"
#include "config/config.h"
#include "config/property.h"
#include "config/test_config.h"
#include "datakit/control_file.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <string>

#include <unistd.h>

using namespace qlv;

namespace {

class Inventory : public testing::Test
{
protected:
    Inventory() { std::filesystem::create_directory(m_folder); }
    ~Inventory() override
    {
        std::filesystem::remove_all(m_folder);
        PROPERTY_Set(0, nullptr, nullptr);
    }

    void Write(std::span<const std::byte> bytes)
    {
        std::ofstream out(m_folder / "cfg", std::ios::binary);
        out.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    }

    const std::filesystem::path m_folder =
        std::filesystem::temp_directory_path() / ("qlv-inventory-" + std::to_string(getpid()));
    config::CProperty m_properties;
    config::TestConfig m_config{&m_properties};
    QLVInventory m_inventory = {};
};

// Without a language the front end refuses it after all the rest is done.
datakit::ControlFile MakeFile(const char* type)
{
    datakit::ControlFile file{.properties = {{"_DB_name", "us_m2"}, {"_synthesis_type", type}, {"version", "1.2"}}};
    file.parameters.m_sampling_rate = 22050;
    file.parameters.m_frame_period = 0;
    file.parameters.m_gain = 1.5f;
    file.parameters.m_leading_silence = 12.9f;
    file.parameters.m_trailing_silence = 1e20f;
    file.parameters.m_voicing_threshold = 300.0f;
    return file;
}

}

TEST_F(Inventory, FillsRecordAndConfiguration)
{
    struct Case { const char* type; _eTypeEngine engine; const char* lastOfPath; };
    for (const Case& c : {Case{"UC_T", ENGINE_unit_selection, ""}, {"UC_WQLD", ENGINE_inventory, "/"},
                          {"uc_t", ENGINE_statistical, ""}})
    {
        Write(datakit::WriteControlFile(MakeFile(c.type)));
        EXPECT_EQ(inventory::LoadInventory(&m_inventory, (m_folder.string() + c.lastOfPath).c_str()), frontend::kLanguageUnknown);
        EXPECT_EQ(m_inventory.front_end, nullptr);
        EXPECT_EQ(m_inventory.engine, c.engine) << c.type;
        EXPECT_EQ(m_config.GetArbiter()->m_engine, c.engine) << c.type;
    }
    EXPECT_STREQ(m_inventory.voice_name, "us_m2");
    EXPECT_EQ(m_inventory.exclusions, nullptr);
    EXPECT_EQ(m_inventory.gain, 1.5f);
    EXPECT_EQ(m_inventory.lead_in, 12);
    EXPECT_EQ(m_inventory.second_lead_in, 0);
    EXPECT_EQ(m_inventory.silence_threshold, 300);
    EXPECT_EQ(m_config.GetCtrlParam()->m_sampling_rate, 22050);
    EXPECT_EQ(m_config.GetCtrlParam()->m_frame_period, 1) << "no voice can count by 0";
    EXPECT_STREQ(PROPERTY_Get("version"), "1.2");
    EXPECT_EQ(PROPERTY_Get("_language"), nullptr);
}

TEST_F(Inventory, UnreadableFileChangesNothing)
{
    EXPECT_EQ(inventory::LoadInventory(&m_inventory, m_folder.c_str()), 1001029u);
    Write(std::vector<std::byte>(800));
    EXPECT_EQ(inventory::LoadInventory(&m_inventory, m_folder.c_str()), 1001029u);
    EXPECT_EQ(m_config.GetArbiter()->m_engine, ENGINE_none);
    EXPECT_EQ(m_config.GetCtrlParam()->m_sampling_rate, 24000);
}

TEST_F(Inventory, ComesFromADescriptor)
{
    datakit::Bytes bytes = datakit::WriteControlFile(MakeFile("UC_T"));
    const std::uint64_t length = bytes.size();
    bytes.insert(bytes.begin(), 10, std::byte{9});
    Write(bytes);
    FILE* const file = std::fopen((m_folder / "cfg").c_str(), "rb");
    m_config.GetModelFiles()->m_by_descriptor = 1;
    m_config.GetModelFiles()->m_descriptors[3] = {nullptr, 4, fileno(file), 10, length};
    EXPECT_EQ(inventory::LoadInventory(&m_inventory, ""), frontend::kLanguageUnknown);
    EXPECT_STREQ(m_inventory.voice_name, "us_m2");
    std::fclose(file);
}
