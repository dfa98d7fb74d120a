// Writes the properties of a voice or an inventory: what config::CProperty loads.
#pragma once

#include "datakit/byte_writer.h"

#include <map>
#include <optional>
#include <string>

namespace qlv::datakit {

// The values by their keys; a key may do without one.
using Properties = std::map<std::string, std::optional<std::string>>;

// The image behind its size, as it lies in a file.
Bytes WriteProperties(const Properties& properties);

}
