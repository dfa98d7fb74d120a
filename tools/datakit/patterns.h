// Writes the rules by which tokens become words: what frontend::CTokenPattern loads.
#pragma once

#include "datakit/byte_writer.h"
#include "frontend/text/patterns.h"

namespace qlv::datakit {

Bytes WritePatterns(const frontend::PatternTables& tables);

}
