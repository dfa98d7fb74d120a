// Reads the tables of a language (tables.txt, see data/README.md).
#pragma once

#include "datakit/lexicon.h"
#include "langkit/source.h"

#include <cstdint>
#include <filesystem>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::langkit {

struct Lexicon
{
    std::vector<datakit::LexiconTable> tables = {};
    std::map<std::string, std::uint32_t> names = {};  // the number of each table
};

// "*ette" stands for all words that end so, "counter*" for all that begin so.
inline bool IsEnding(std::string_view word) { return word.size() > 1 && word.starts_with('*'); }
inline bool IsBeginning(std::string_view word) { return word.size() > 1 && word.ends_with('*'); }

// Fills the tables that come from elsewhere: lists that several engines share stand in one
// place. Files are named from the folder of all data. Throws SourceError.
void FillBorrowedTables(std::vector<SourceSection>& tables, const std::filesystem::path& data);

// Throws SourceError.
Lexicon CompileLexicon(std::span<const SourceSection> source);

}
