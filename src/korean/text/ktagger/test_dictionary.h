// Small dictionaries for tests.
#pragma once

#include "datakit/korean/morphology.h"
#include "korean/text/codes/hangul_codes.h"
#include "korean/text/ktagger/resources.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <string>

#include <unistd.h>

namespace qlv::korean {

// A folder that holds these files as long as it lives.
class CTestFolder
{
public:
    explicit CTestFolder(const std::map<std::string, datakit::Bytes>& files)
        : m_path(std::filesystem::temp_directory_path() / ("qlv_korean_" + std::to_string(::getpid())))
    {
        std::filesystem::create_directories(m_path);
        for (const auto& [name, bytes] : files)
            Write(name, bytes);
    }
    ~CTestFolder() { std::filesystem::remove_all(m_path); }

    void Write(const std::string& name, std::span<const std::byte> bytes) const
    {
        std::ofstream file(m_path / name, std::ios::binary);
        file.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    }
    std::string Path() const { return m_path.string(); }

private:
    std::filesystem::path m_path;
};

// Everything may stand behind everything.
inline void ConnectAll(datakit::Morphology& morphology)
{
    for (int earlier = 0; earlier < tag::Count; ++earlier)
        for (int later = 0; later < tag::Count; ++later)
            morphology.connections[{earlier, later}] = datakit::Morphology::Always;
}

// The analyser's dictionaries, loaded as long as this lives.
class CLoadedMorphology
{
public:
    explicit CLoadedMorphology(const datakit::Morphology& morphology) : m_folder(datakit::WriteMorphology(morphology))
    {
        EXPECT_EQ(KomaRsc_Load(m_folder.Path()), 1);
    }
    ~CLoadedMorphology() { KomaRsc_UnLoad(); }

private:
    CTestFolder m_folder;
};

}
