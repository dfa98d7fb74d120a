// Whole files: what tools read, and what the writers of this folder made for engines.
#pragma once

#include "datakit/byte_writer.h"

#include <filesystem>
#include <string>

namespace qlv::datakit {

// All three throw std::runtime_error.
std::string LoadFile(const std::filesystem::path& path);

// These replace a file as a whole, since an engine may be speaking with the old one.
void SaveFile(const std::filesystem::path& path, const Bytes& bytes);
void CopyFile(const std::filesystem::path& from, const std::filesystem::path& to);

}
