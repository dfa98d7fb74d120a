// A file, or the region of a file that a host handed over as a descriptor.
// Reading never moves the host's own position, and the host may close its
// descriptor once the region is open.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace qlv::util {

// A region in memory, read-only. It needs no open file. Behind the file's last page lies one
// of zeros that can be read, too.
class CMappedRegion
{
public:
    CMappedRegion() = default;
    CMappedRegion(CMappedRegion&& other) noexcept;
    CMappedRegion& operator=(CMappedRegion&& other) noexcept;
    ~CMappedRegion();

    std::span<const std::byte> Bytes() const { return m_bytes; }

private:
    friend class CRegionFile;

    void* m_start = nullptr;  // of the page where the region begins
    std::size_t m_length = 0;
    std::span<const std::byte> m_bytes;
};

class CRegionFile
{
public:
    static std::optional<CRegionFile> Open(const char* path);

    // A length beyond the file's end counts up to that end.
    static std::optional<CRegionFile> Open(int descriptor, std::uint64_t offset, std::uint64_t length);

    CRegionFile(CRegionFile&& other) noexcept;
    CRegionFile& operator=(CRegionFile&& other) noexcept;
    ~CRegionFile();

    std::uint64_t Size() const { return m_length; }

    // False unless the whole target was read; safe from several threads.
    [[nodiscard]] bool ReadAt(std::uint64_t offset, std::span<std::byte> target) const;

    // Nothing when a read fails.
    std::optional<std::vector<std::byte>> ReadAll() const;

    // The same of a whole file, as a text.
    static std::optional<std::string> ReadText(const char* path);

    // Empty when there is nothing to map.
    CMappedRegion Map() const;

private:
    CRegionFile(int descriptor, std::uint64_t offset, std::uint64_t length)
        : m_descriptor(descriptor), m_offset(offset), m_length(length) {}

    int m_descriptor;
    std::uint64_t m_offset;
    std::uint64_t m_length;
};

// What a region holds, for readers that want a C stream.
class CRegionStream
{
public:
    explicit CRegionStream(const std::optional<CRegionFile>& file);

    // Null without a file, and for one that is empty or can't be read.
    FILE* Get() const { return m_stream.get(); }

private:
    std::vector<std::byte> m_bytes;  // what the stream reads
    std::unique_ptr<FILE, int (*)(FILE*)> m_stream;
};

}
