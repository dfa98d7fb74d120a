// Makes the tables of the Korean parser out of what people write about the grammar
// (data/korean/grammar, its README explains it).
#pragma once

#include "datakit/korean/parser_tables.h"
#include "koreankit/general_dictionary.h"

#include <string>

namespace qlv::koreankit {

struct GrammarSources
{
    std::string categories, rules, meanings, frames;  // the files of data/korean/grammar
    const SinoKorean& sinoKorean;
};

// `morphology` tells the parts of speech. Throws std::runtime_error, which names file and line.
datakit::ParserTables CompileGrammar(const GrammarSources& sources, const datakit::Morphology& morphology);

}
