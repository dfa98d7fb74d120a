// Writes tables of words with a text for each: what frontend::CLexicon loads.
#pragma once

#include "datakit/byte_writer.h"

#include <map>
#include <span>
#include <string>

namespace qlv::datakit {

struct LexiconTable
{
    std::map<std::string, std::string> words = {};
    bool case_sensitive = true;  // without, two words must differ by more than case
};

Bytes WriteLexicon(std::span<const LexiconTable> tables);

}
