// Where the files of the text side come from: a folder, or a test's memory.
#pragma once

#include "util/region_file.h"

#include <cstddef>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

namespace qlv::korean {

// What a file holds. One of a folder is only mapped: what nobody asks for is never read.
// The bytes stay where they are when their owner moves.
class CFileBytes
{
public:
    CFileBytes() = default;
    CFileBytes(std::vector<std::byte> bytes) : m_own(std::move(bytes)), m_bytes(m_own) {}
    explicit CFileBytes(util::CMappedRegion file) : m_file(std::move(file)), m_bytes(m_file.Bytes()) {}

    operator std::span<const std::byte>() const { return m_bytes; }
    const std::byte* data() const { return m_bytes.data(); }
    std::size_t size() const { return m_bytes.size(); }
    bool empty() const { return m_bytes.empty(); }

private:
    std::vector<std::byte> m_own;
    util::CMappedRegion m_file;
    std::span<const std::byte> m_bytes;
};

// The file with this name; nothing for one that is missing or can't be read.
using DataFiles = std::function<std::optional<CFileBytes>(const std::string& name)>;

// `directory` may end in a separator or not.
DataFiles FilesIn(std::string directory);

}
