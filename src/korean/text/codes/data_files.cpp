#include "korean/text/codes/data_files.h"

#include "util/region_file.h"

namespace qlv::korean {

std::string DataPath(std::string_view directory, std::string_view file)
{
    std::string path(directory);
    if (!path.empty() && std::string_view("\\ /").find(path.back()) == std::string_view::npos)
        path += '/';
    return path.append(file);
}

std::optional<std::vector<std::byte>> ReadDataFile(const std::string& path)
{
    const std::optional<util::CRegionFile> file = util::CRegionFile::Open(path.c_str());
    return file ? file->ReadAll() : std::nullopt;
}

}
