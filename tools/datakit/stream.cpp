#include "datakit/stream.h"

namespace qlv::datakit {

Stream OpenBytes(std::span<const std::byte> bytes)
{
    // fmemopen takes no empty block on every system.
    FILE* const stream = bytes.empty() ? std::fopen("/dev/null", "rb")
                                       : fmemopen(const_cast<std::byte*>(bytes.data()), bytes.size(), "rb");
    return {stream, [](FILE* open) { return std::fclose(open); }};
}

}
