// Puts what the writers of this folder made where engines read it.
#pragma once

#include "datakit/byte_writer.h"

#include <filesystem>

namespace qlv::datakit {

// Both replace a file as a whole, since an engine may be speaking with the old one. They throw
// std::runtime_error.
void SaveFile(const std::filesystem::path& path, const Bytes& bytes);
void CopyFile(const std::filesystem::path& from, const std::filesystem::path& to);

}
