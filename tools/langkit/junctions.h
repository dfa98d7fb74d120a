// How Korean letters sound beside others (junctions.txt, see data/README.md).
#pragma once

#include "datakit/byte_writer.h"
#include "langkit/source.h"

#include <cstdint>
#include <map>
#include <span>
#include <string>

namespace qlv::langkit {

// What eastasian::CG2PRules loads.
struct Junctions
{
    datakit::Bytes rules, words;
};

// Throws SourceError.
Junctions CompileJunctions(std::span<const SourceSection> source, const std::map<std::string, std::uint8_t>& tags);

}
