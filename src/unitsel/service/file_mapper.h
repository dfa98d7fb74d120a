// A voice or language file in memory, read in place.
#pragma once

#include "util/region_file.h"

#include <cstddef>
#include <span>

namespace qlv::unitsel::utils {

// When the host handed its voice over as descriptors, every mapper maps the region of the
// units, whatever the path. What can't be opened is empty.
class FileMapper
{
public:
    explicit FileMapper(const char* path);

    std::span<const std::byte> Bytes() const { return m_region.Bytes(); }
    void close() { m_region = {}; }

private:
    util::CMappedRegion m_region;
};

}
