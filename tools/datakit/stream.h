// Bytes in memory as an open file, for loaders that read from a C stream.
#pragma once

#include <cstddef>
#include <cstdio>
#include <memory>
#include <span>

namespace qlv::datakit {

using Stream = std::unique_ptr<FILE, int (*)(FILE*)>;

// Borrows the bytes: they must outlive the stream.
Stream OpenBytes(std::span<const std::byte> bytes);

}
