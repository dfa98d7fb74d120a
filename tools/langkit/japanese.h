// Compiles what people write about the words of Japanese; see data/README.md.
#pragma once

#include "datakit/byte_writer.h"
#include "langkit/source.h"

#include <cstdint>
#include <map>
#include <set>
#include <span>
#include <string>
#include <vector>

namespace qlv::langkit {

struct JapaneseData
{
    datakit::Bytes readings;  // the first tree
    datakit::Bytes words;
    std::vector<SourceLine> neighbours;  // for the tree of words that sound by their neighbours
};

// From kana.txt, all sections of vocabulary.txt, the more special ones first, and
// connections.txt, which may be empty.
JapaneseData CompileJapanese(const std::vector<SourceSection>& kana, std::span<const SourceSection> dictionary,
                             const std::vector<SourceSection>& connections, const std::set<std::string>& phonemes,
                             const std::map<std::string, std::uint8_t>& tags);

}
