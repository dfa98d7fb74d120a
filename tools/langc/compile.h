// Makes the whole data file of a language that the engine has.
#pragma once

#include "datakit/byte_writer.h"

#include <filesystem>
#include <span>
#include <string>

namespace qlv::langc {

// Throws std::runtime_error for a mistake in the sources, see langkit/language_source.h.
datakit::Bytes CompileLocale(const std::string& locale, std::span<const std::filesystem::path> folders);

}
