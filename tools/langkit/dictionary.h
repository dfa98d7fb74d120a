// Compiles dictionary.txt, by which text without marks between its words is cut; see
// data/README.md.
#pragma once

#include "datakit/byte_writer.h"
#include "langkit/source.h"

#include <cstdint>
#include <functional>
#include <map>
#include <span>
#include <string>

namespace qlv::langkit {

// `pronounce` answers the names of the phonemes of a word, as its line tells. Of a word that is
// there several times the first line counts. Throws SourceError.
datakit::Bytes CompileDictionary(std::span<const SourceSection> sections, const std::map<std::string, std::uint8_t>& tags,
                                 const std::function<std::string(const std::string& word, const SourceLine& line)>& pronounce);

}
