// Reads little-endian numbers from bytes that came from outside.
// Once a read runs past the end, every later one answers false and leaves its
// target alone. Borrows the bytes: they must outlive the reader.
#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <type_traits>
#include <vector>

namespace qlv::util {

static_assert(std::endian::native == std::endian::little, "stored numbers are read as they lie in memory");

class CByteReader
{
public:
    explicit CByteReader(std::span<const std::byte> bytes) : m_rest(bytes) {}

    template<class T>
        requires std::is_arithmetic_v<T>
    [[nodiscard]] bool Read(T& value)
    {
        std::span<const std::byte> bytes;
        if (!Take(sizeof value, bytes))
            return false;
        std::memcpy(&value, bytes.data(), sizeof value);
        return true;
    }

    // The next `size` bytes, without a copy.
    [[nodiscard]] bool Take(std::uint64_t size, std::span<const std::byte>& bytes)
    {
        if (size > m_rest.size())
        {
            m_rest = {};
            return false;
        }
        bytes = m_rest.first(size);
        m_rest = m_rest.subspan(size);
        return true;
    }

    // `count` records as they lie in memory.
    template<class T>
        requires std::is_trivially_copyable_v<T>
    [[nodiscard]] bool Read(std::uint32_t count, std::vector<T>& records)
    {
        std::span<const std::byte> bytes;
        if (!Take(std::uint64_t{count} * sizeof(T), bytes))
            return false;
        records.resize(count);
        if (count > 0)
            std::memcpy(records.data(), bytes.data(), bytes.size());
        return true;
    }

    // The same where they lie, without a copy. A file whose records may begin at any byte needs a packed `T`.
    template<class T>
        requires std::is_trivially_copyable_v<T>
    [[nodiscard]] bool Take(std::uint32_t count, std::span<const T>& records)
    {
        std::span<const std::byte> bytes;
        if (!Take(std::uint64_t{count} * sizeof(T), bytes) || reinterpret_cast<std::uintptr_t>(bytes.data()) % alignof(T) != 0)
            return false;
        records = {reinterpret_cast<const T*>(bytes.data()), count};
        return true;
    }

    std::size_t Remaining() const { return m_rest.size(); }

private:
    std::span<const std::byte> m_rest;
};

// A number at a place that has been checked before.
template<class T>
T Load(const void* bytes)
{
    T value;
    std::memcpy(&value, bytes, sizeof value);
    return value;
}

}
