#include "util/region_file.h"

#include <algorithm>
#include <new>
#include <utility>

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

namespace qlv::util {

CMappedRegion::CMappedRegion(CMappedRegion&& other) noexcept
{
    *this = std::move(other);
}

CMappedRegion& CMappedRegion::operator=(CMappedRegion&& other) noexcept
{
    std::swap(m_start, other.m_start);
    std::swap(m_length, other.m_length);
    std::swap(m_bytes, other.m_bytes);
    return *this;
}

CMappedRegion::~CMappedRegion()
{
    if (m_start)
        munmap(m_start, m_length);
}

std::optional<CRegionFile> CRegionFile::Open(const char* path)
{
    // Opening a pipe would wait for somebody to write; it isn't a file anyway.
    const int descriptor = path ? open(path, O_RDONLY | O_CLOEXEC | O_NONBLOCK) : -1;
    struct stat status{};
    if (descriptor < 0)
        return std::nullopt;
    CRegionFile file(descriptor, 0, 0);
    if (fstat(descriptor, &status) != 0 || !S_ISREG(status.st_mode))
        return std::nullopt;
    file.m_length = static_cast<std::uint64_t>(status.st_size);
    return file;
}

std::optional<CRegionFile> CRegionFile::Open(int descriptor, std::uint64_t offset, std::uint64_t length)
{
    const int own = descriptor < 0 ? -1 : fcntl(descriptor, F_DUPFD_CLOEXEC, 0);
    if (own < 0)
        return std::nullopt;
    CRegionFile file(own, offset, 0);
    struct stat status{};
    if (fstat(own, &status) != 0 || status.st_size < 0 || offset > static_cast<std::uint64_t>(status.st_size))
        return std::nullopt;
    file.m_length = std::min(length, static_cast<std::uint64_t>(status.st_size) - offset);
    return file;
}

CRegionFile::CRegionFile(CRegionFile&& other) noexcept
    : m_descriptor(std::exchange(other.m_descriptor, -1)), m_offset(other.m_offset), m_length(other.m_length)
{
}

CRegionFile& CRegionFile::operator=(CRegionFile&& other) noexcept
{
    std::swap(m_descriptor, other.m_descriptor);
    m_offset = other.m_offset;
    m_length = other.m_length;
    return *this;
}

CRegionFile::~CRegionFile()
{
    if (m_descriptor >= 0)
        close(m_descriptor);
}

bool CRegionFile::ReadAt(std::uint64_t offset, std::span<std::byte> target) const
{
    if (offset > m_length || target.size() > m_length - offset)
        return false;
    while (!target.empty())
    {
        const ssize_t count = pread(m_descriptor, target.data(), target.size(), static_cast<off_t>(m_offset + offset));
        if (count <= 0)
            return false;
        offset += static_cast<std::uint64_t>(count);
        target = target.subspan(static_cast<std::size_t>(count));
    }
    return true;
}

std::optional<std::vector<std::byte>> CRegionFile::ReadAll() const
{
    std::vector<std::byte> bytes(m_length);
    if (!ReadAt(0, bytes))
        return std::nullopt;
    return bytes;
}

std::optional<std::string> CRegionFile::ReadText(const char* path)
{
    const auto file = Open(path);
    std::string text(file ? file->m_length : 0, '\0');
    if (!file || !file->ReadAt(0, std::as_writable_bytes(std::span(text))))
        return std::nullopt;
    return text;
}

CMappedRegion CRegionFile::Map() const
{
    CMappedRegion region;
    if (m_length == 0)
        return region;
    const auto page = static_cast<std::uint64_t>(sysconf(_SC_PAGESIZE));
    const std::uint64_t ahead = m_offset % page, length = (ahead + m_length + page - 1) / page * page + page;
    // The file lies over the first pages of an area of zeros.
    void* const start = mmap(nullptr, length, PROT_READ, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (start == MAP_FAILED)
        throw std::bad_alloc();
    region.m_start = start;
    region.m_length = length;
    if (mmap(start, ahead + m_length, PROT_READ, MAP_PRIVATE | MAP_FIXED, m_descriptor, static_cast<off_t>(m_offset - ahead)) == MAP_FAILED)
        return {};
    region.m_bytes = {static_cast<const std::byte*>(start) + ahead, m_length};
    return region;
}

CRegionStream::CRegionStream(const std::optional<CRegionFile>& file)
    : m_bytes((file ? file->ReadAll() : std::nullopt).value_or(std::vector<std::byte>())),
      m_stream(m_bytes.empty() ? nullptr : fmemopen(m_bytes.data(), m_bytes.size(), "rb"), std::fclose)
{
    if (!m_bytes.empty() && !m_stream)
        throw std::bad_alloc();
}

}
