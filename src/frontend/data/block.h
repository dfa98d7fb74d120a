// Bytes of a language's data that a table reads where they lie: in the mapped file, or in a
// copy. What begins inside ends somewhere: zeros follow, at the latest behind the file.
#pragma once

#include "util/region_file.h"

#include <cstddef>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::frontend {

class CBlock
{
public:
    CBlock() = default;

    CBlock(std::span<const std::byte> bytes) : CBlock(Copy(bytes), bytes.size()) {}
    CBlock(const std::vector<std::byte>& bytes) : CBlock(std::span(bytes)) {}

    explicit CBlock(util::CMappedRegion file)
    {
        const auto owner = std::make_shared<const util::CMappedRegion>(std::move(file));
        m_bytes = {reinterpret_cast<const char*>(owner->Bytes().data()), owner->Bytes().size()};
        m_owner = owner;
    }

    // A part that keeps the whole alive; it must lie inside.
    CBlock Part(std::size_t at, std::size_t size) const
    {
        CBlock part = *this;
        part.m_bytes = m_bytes.substr(at, size);
        return part;
    }

    bool empty() const { return m_bytes.empty(); }
    std::size_t size() const { return m_bytes.size(); }
    const char& operator[](std::size_t at) const { return m_bytes[at]; }
    std::string_view Text() const { return m_bytes; }
    std::span<const std::byte> Bytes() const { return std::as_bytes(std::span(m_bytes)); }

private:
    CBlock(std::shared_ptr<const std::string> owner, std::size_t size) : m_bytes(owner->data(), size), m_owner(std::move(owner)) {}

    static std::shared_ptr<const std::string> Copy(std::span<const std::byte> bytes)
    {
        constexpr std::size_t kEnd = 3;  // a phoneme of two bytes may begin at odd places
        auto copy = std::make_shared<std::string>(reinterpret_cast<const char*>(bytes.data()), bytes.size());
        copy->append(kEnd, '\0');
        return copy;
    }

    std::string_view m_bytes;
    std::shared_ptr<const void> m_owner;
};

}
