// Turns the rules by which tokens become words (patterns.txt, see data/README.md) into
// the tables of frontend::CTokenPattern.
#pragma once

#include "frontend/text/lexer.h"
#include "frontend/text/patterns.h"
#include "langkit/lexicon.h"
#include "langkit/source.h"

#include <cstdint>
#include <map>
#include <set>
#include <span>
#include <string>

namespace qlv::langkit {

// What patterns may ask by name.
struct PatternNames
{
    std::map<std::string, std::uint16_t> number_rules = {};  // see CompileNumbers
    Lexicon lexicon = {};
    std::map<std::string, std::uint8_t> tags = {};           // parts of speech

    // Texts of patterns are cut as the language's sentences are: by its table, or else by
    // script in its mode.
    frontend::CLexer lexer = {};
    std::uint32_t lexer_mode = 1;

    // The sources (see SourceError::Source) that several languages share. Their lines may name
    // texts, tables and rules that a language lacks: it does without those lines.
    std::set<int> shared_sources = {};
    bool IsShared(int line) const { return shared_sources.contains(line / kLinesPerSource); }
};

// Throws SourceError.
frontend::PatternTables CompilePatterns(std::span<const SourceSection> source, const PatternNames& names);

}
