// Writes the tries that korean::CFst reads.
#pragma once

#include "datakit/byte_writer.h"

#include <string>
#include <vector>

namespace qlv::datakit {

// The keys must ascend byte by byte, each once and without a 0 byte: the number of a key
// is its place here. Throws std::invalid_argument otherwise.
Bytes WriteFst(const std::vector<std::string>& keys);

}
