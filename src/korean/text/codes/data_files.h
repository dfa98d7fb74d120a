// Where the files of the text side lie, and how they are read whole.
#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::korean {

// `directory` may end in a separator or not.
std::string DataPath(std::string_view directory, std::string_view file);

// Nothing for a file that is missing or can't be read to its end.
std::optional<std::vector<std::byte>> ReadDataFile(const std::string& path);

}
