// For tests: a data root with files, and an engine configuration for the length of a test.
#pragma once

#include "config/test_config.h"
#include "datakit/test_folder.h"
#include "unitsel/service/data_root.h"

#include <map>
#include <string>

namespace qlv::unitsel {

using Files = std::map<std::string, std::string>;  // texts by path

class TestRoot
{
public:
    explicit TestRoot(const Files& files = {}) : m_folder(files)
    {
        setRootPath(m_folder.Path().c_str(), false);
    }
    ~TestRoot() { setRootPath("/", false); }

    std::string Path(const std::string& name = "") const { return m_folder.Path() / name; }

    // What a host does that has no files, but regions of them.
    void GiveRegion(int descriptor, std::uint64_t offset, std::uint64_t length)
    {
        _sTypeModelFiles& files = *m_config.GetModelFiles();
        files.m_by_descriptor = 1;
        constexpr auto kType = static_cast<std::uint32_t>(config::FileType::UnitInventory);
        files.m_descriptors[kType - 1] = {nullptr, kType, descriptor, offset, length};
    }

private:
    datakit::TestFolder m_folder;
    config::TestConfig m_config;
};

}
