// Reads the tables of a language (tables.txt, see data/README.md).
#pragma once

#include "datakit/lexicon.h"
#include "langkit/source.h"

#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <vector>

namespace qlv::langkit {

struct Lexicon
{
    std::vector<datakit::LexiconTable> tables = {};
    std::map<std::string, std::uint32_t> names = {};  // the number of each table
};

// Throws SourceError.
Lexicon CompileLexicon(std::span<const SourceSection> source);

}
