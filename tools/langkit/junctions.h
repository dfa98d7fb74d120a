// How Korean letters sound beside others (junctions.txt, see data/README.md).
#pragma once

#include "datakit/byte_writer.h"
#include "langkit/source.h"

#include <cstdint>
#include <map>
#include <span>
#include <string>

namespace qlv::langkit {

// The tables for eastasian::CG2PRules. Throws SourceError.
datakit::Bytes CompileJunctions(std::span<const SourceSection> source, const std::map<std::string, std::uint8_t>& tags);

}
