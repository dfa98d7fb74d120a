// The arrays of the Mandarin module, and a map from short names to numbers.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace qlv::mandarin {

template<class T>
using MyVector = std::vector<T>;

template<class T>
using MyVectorAddr = std::vector<MyVector<T>>;

// Null beyond both ends, so that rules may ask for any neighbour.
template<class T>
T* GetValueMyVector(MyVector<T>& vector, std::ptrdiff_t i)
{
    return i >= 0 && i < std::ssize(vector) ? &vector[static_cast<std::size_t>(i)] : nullptr;
}
template<class T>
const T* GetValueMyVector(const MyVector<T>& vector, std::ptrdiff_t i)
{
    return i >= 0 && i < std::ssize(vector) ? &vector[static_cast<std::size_t>(i)] : nullptr;
}

// Only the first 15 bytes of a key count. The first of equal keys stays.
class MyMap
{
public:
    static constexpr std::int32_t kMissing = -1;

    void Insert(std::string_view key, std::int32_t value) { m_values.emplace(key.substr(0, kKeyBytes), value); }
    std::int32_t Search(std::string_view key) const
    {
        const auto found = m_values.find(std::string(key.substr(0, kKeyBytes)));
        return found == m_values.end() ? kMissing : found->second;
    }

private:
    static constexpr std::size_t kKeyBytes = 15;

    std::unordered_map<std::string, std::int32_t> m_values;
};

}
