// For tests: a folder with files that lives as long as the object. Names may lead into
// folders of their own.
#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <string>

namespace qlv::datakit {

class TestFolder
{
public:
    explicit TestFolder(const std::map<std::string, std::string>& files)
    {
        std::string pattern = (std::filesystem::temp_directory_path() / "qlv-test-XXXXXX").string();
        m_path = mkdtemp(pattern.data());
        for (const auto& [name, text] : files)
        {
            std::filesystem::create_directories((m_path / name).parent_path());
            std::ofstream(m_path / name) << text;
        }
    }
    ~TestFolder() { std::filesystem::remove_all(m_path); }
    TestFolder(const TestFolder&) = delete;
    TestFolder& operator=(const TestFolder&) = delete;

    const std::filesystem::path& Path() const { return m_path; }

private:
    std::filesystem::path m_path;
};

}
