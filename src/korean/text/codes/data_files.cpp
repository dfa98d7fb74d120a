/*
 * Turns a folder into a lookup by file name that copies small files into memory and maps larger
 * ones.
 */
#include "korean/text/codes/data_files.h"

#include <cstdint>
#include <string_view>

namespace qlv::korean {

DataFiles FilesIn(std::string directory)
{
    if (!directory.empty() && std::string_view("\\ /").find(directory.back()) == std::string_view::npos)
        directory += '/';
    return [directory = std::move(directory)](const std::string& name) -> std::optional<CFileBytes> {
        const std::optional<util::CRegionFile> file = util::CRegionFile::Open((directory + name).c_str());
        if (!file)
            return {};
        constexpr std::uint64_t kWorthMapping = 16'384;  // to read less takes a fraction of the time
        if (file->Size() < kWorthMapping)
            return file->ReadAll();
        CFileBytes bytes(file->Map());
        // A map that covers less than the file counts as unreadable, so the caller gets the whole
        // file or nothing.
        return bytes.size() == file->Size() ? std::optional(std::move(bytes)) : std::nullopt;
    };
}

}
