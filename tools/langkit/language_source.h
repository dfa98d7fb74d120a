// Reads the sources of a language, a folder of text files (see data/README.md), and
// makes the chunks of its data file.
#pragma once

#include "datakit/language.h"

#include <cstdint>
#include <filesystem>
#include <map>
#include <span>
#include <string>

namespace qlv::langkit {

// What stands in several folders counts in the first of them, see data/README.md.
// `lexerMode` is the language's own, see
// frontend::ILanguageDependent. Throws std::runtime_error with the file and the line of
// a mistake.
datakit::Chunks CompileLanguage(std::span<const std::filesystem::path> folders, std::uint32_t lexerMode);

// What labels call the language's phonemes and pauses, by their numbers.
std::map<std::uint16_t, std::string> ReadPhonemeLabels(const std::filesystem::path& folder);

}
