// Puts what the writers of this folder made where engines read it.
#pragma once

#include "datakit/byte_writer.h"

#include <filesystem>

namespace qlv::datakit {

// Replaces a file as a whole, since an engine may be speaking with the old one. Throws
// std::runtime_error.
void SaveFile(const std::filesystem::path& path, const Bytes& bytes);

}
