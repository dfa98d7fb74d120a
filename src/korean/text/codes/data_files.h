// Where the files of the text side come from: a folder, or a test's memory.
#pragma once

#include <cstddef>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace qlv::korean {

// The bytes of the file with this name; nothing for one that is missing or can't be read to
// its end.
using DataFiles = std::function<std::optional<std::vector<std::byte>>(const std::string& name)>;

// `directory` may end in a separator or not.
DataFiles FilesIn(std::string directory);

}
