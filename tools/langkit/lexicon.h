// Writes tables of words with a text for each: what frontend::CLexicon loads.
#pragma once

#include "datakit/byte_writer.h"
#include "langkit/source.h"

#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <vector>

namespace qlv::datakit {

struct LexiconTable
{
    std::map<std::string, std::string> words = {};
    bool case_sensitive = true;  // without, two words must differ by more than case
};

Bytes WriteLexicon(std::span<const LexiconTable> tables);

// The tables of a language (tables.txt, see data/README.md).
struct Lexicon
{
    std::vector<LexiconTable> tables = {};
    std::map<std::string, std::uint32_t> names = {};  // the number of each table
};

// Throws SourceError.
Lexicon CompileLexicon(std::span<const SourceSection> source);

}
