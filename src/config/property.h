// Text properties, key and optional value, kept as the one image that also lies
// in voice files: a count, pairs of offsets sorted by key, and the texts.
#pragma once

#include <qlv/export.h>

#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <span>
#include <vector>

namespace qlv::config {

constexpr std::uint32_t kPropertyNoSize = 1001006;
constexpr std::uint32_t kPropertyBadSize = 1001007;
constexpr std::uint32_t kPropertyShort = 1001009;  // also an image whose offsets or texts are damaged
constexpr std::uint32_t kPropertySizeNotWritten = 1001016;
constexpr std::uint32_t kPropertyNotWritten = 1001017;
constexpr std::uint32_t kPropertyUnknownKey = 1001018;
constexpr std::uint32_t kPropertyNoKeys = 1001020;
constexpr std::uint32_t kPropertyNoValues = 1001021;
constexpr std::uint32_t kPropertyNullKey = 1001022;

// Texts that it hands out stay valid until the store changes.
class CProperty
{
public:
    virtual ~CProperty() = default;

    // Replaces the store; after a failure it is empty.
    std::uint32_t Load(FILE* stream);
    std::uint32_t Save(FILE* stream) const;

    // Null for a key that is missing or has no value; `index` tells them apart.
    const char* _GetProperty(const char* key, std::int32_t* index) const;
    const char* GetProperty(const char* key) const;
    std::int32_t GetProperty_int(const char* key) const;
    float GetProperty_float(const char* key) const;
    const char* GetKey(std::int32_t index) const;

    // A null value leaves the key without one. The key must exist.
    std::uint32_t SetProperty(const char* key, const char* value);

    // Replaces the store; the keys must come in ascending order. The texts may
    // lie in the store itself.
    std::uint32_t SetProperties(std::uint32_t count, const char* const* keys, const char* const* values);

    std::uint32_t Size() const;
    std::span<const std::byte> Image() const { return m_image; }

private:
    static std::uint32_t _BuildImage(std::vector<std::byte>& image, std::uint32_t count, const char* const* keys,
                                     const char* const* values);
    const char* TextAt(std::uint32_t field) const;

    std::vector<std::byte> m_image;
};

}

// The global store, which describes the inventory in use, and stores by handle.
QLV_C_BEGIN

void* PROPERTY_GetInstance(void);
std::uint32_t PROPERTY_Load(FILE* stream);
std::uint32_t PROPERTY_Save(FILE* stream);
const char* PROPERTY_Get(const char* key);
std::uint32_t PROPERTY_SetValue(const char* key, const char* value);
std::uint32_t PROPERTY_Set(std::uint32_t count, const char* const* keys, const char* const* values);
std::uint32_t PROPERTY_GetSize(void);
const char* PROPERTY_GetKey(std::int32_t index);
std::uint32_t PROPERTY_GetMemorySize(void);
const void* PROPERTY_GetMemory(void);

void* Property_New(void);
void Property_Delete(void* handle);
std::uint32_t Property_Load(void* handle, FILE* stream);
std::uint32_t Property_Save(void* handle, FILE* stream);
const char* Property_Get(void* handle, const char* key);
std::uint32_t Property_Set(void* handle, std::uint32_t count, const char* const* keys, const char* const* values);
std::uint32_t Property_GetSize(void* handle);
const char* Property_GetKey(void* handle, std::int32_t index);
std::uint32_t Property_GetMemorySize(void* handle);
const void* Property_GetMemory(void* handle);

QLV_C_END
