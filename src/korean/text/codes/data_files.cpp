#include "korean/text/codes/data_files.h"

#include "util/region_file.h"

#include <string_view>

namespace qlv::korean {

DataFiles FilesIn(std::string directory)
{
    if (!directory.empty() && std::string_view("\\ /").find(directory.back()) == std::string_view::npos)
        directory += '/';
    return [directory = std::move(directory)](const std::string& name) {
        const std::optional<util::CRegionFile> file = util::CRegionFile::Open((directory + name).c_str());
        return file ? file->ReadAll() : std::nullopt;
    };
}

}
