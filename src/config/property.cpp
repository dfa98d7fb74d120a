/*
 * Keeps sorted text properties in one block of bytes that is searched in place and written to
 * files as it stands. Loading checks the offsets and the final terminator before the block is
 * taken over, and the lookups rely on that without checking again. A change builds a new block
 * from the old texts and then replaces the old one, which ends the life of every text handed out
 * before. The C functions at the end pass their calls on to a store given by handle or to the one
 * global store.
 */
#include "config/property.h"

#include "util/bisect.h"
#include "util/byte_reader.h"
#include "util/files.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <new>
#include <utility>

namespace qlv::config {
namespace {

// Offsets in the table count from behind these four bytes. With two entries the first text has
// offset 16 and lies at byte 20 of the image.
constexpr std::uint32_t kCountBytes = 4;
constexpr std::uint32_t kEntryBytes = 8;  // the offsets of key and value

// Every key and value must be a terminated text behind the table of offsets.
bool IsSound(std::span<const std::byte> image)
{
    if (image.size() < kCountBytes)
        return false;
    const auto count = util::Load<std::uint32_t>(image.data());
    // In 32 bits a count of 0x20000001 would give 8 bytes of table and pass the test below.
    const std::uint64_t texts = std::uint64_t{count} * kEntryBytes;
    const std::span<const std::byte> body = image.subspan(kCountBytes);
    // One zero at the very end is enough: a text that starts anywhere inside then also ends
    // inside, so strcmp and strlen stay within the image.
    if (texts > body.size() || (count > 0 && image.back() != std::byte{0}))
        return false;
    for (std::uint32_t i = 0; i < count; ++i)
    {
        const auto key = util::Load<std::uint32_t>(&body[i * kEntryBytes]);
        const auto value = util::Load<std::uint32_t>(&body[i * kEntryBytes + 4]);
        // A value offset of 0 means no value. It can't be mistaken for a text, since the table
        // itself lies there.
        if (key < texts || key >= body.size() || (value != 0 && (value < texts || value >= body.size())))
            return false;
    }
    return true;
}

// The order of the roundings is fixed, so that every machine reads the same number:
// multiply and add at once, then take the code of '0' off.
float AppendDigit(float value, char digit)
{
    // With '0' as 48, value 1 and digit '2' give 10 + 50 - 48 = 12. Near 2^24 the order shows:
    // 1677718 and '1' give 16777229, rounded to 16777228, and so 16777180 in the end.
    return std::fma(value, 10.0f, static_cast<float>(digit)) - static_cast<float>('0');
}

}

std::uint32_t CProperty::Load(FILE* stream)
{
    m_image.clear();
    std::uint32_t size = 0;
    if (!FRead(&size, sizeof size, 1, stream))
        return kPropertyNoSize;
    // Refuses 0 and everything from 0x80000000 up.
    if (static_cast<std::int32_t>(size) < 1)
        return kPropertyBadSize;

    // Piece by piece: a damaged size must not ask for gigabytes.
    constexpr std::size_t kPiece = 1 << 16;
    // Filled apart from m_image, which was cleared above, so each early return leaves the store
    // empty.
    std::vector<std::byte> image;
    while (image.size() < size)
    {
        const std::size_t done = image.size(), piece = std::min(kPiece, size - done);
        image.resize(done + piece);
        if (!FRead(&image[done], 1, static_cast<std::uint32_t>(piece), stream))
            return kPropertyShort;
    }
    if (!IsSound(image))
        return kPropertyShort;
    m_image = std::move(image);
    return 0;
}

// An empty store writes nothing, not even a size, and Load would answer that with kPropertyNoSize.
// Whoever saves must record elsewhere whether a store follows, as CConfig does with
// m_has_properties.
std::uint32_t CProperty::Save(FILE* stream) const
{
    if (m_image.empty())
        return 0;
    const auto size = static_cast<std::uint32_t>(m_image.size());
    if (std::fwrite(&size, sizeof size, 1, stream) != 1)
        return kPropertySizeNotWritten;
    return std::fwrite(m_image.data(), 1, size, stream) == size ? 0 : kPropertyNotWritten;
}

std::uint32_t CProperty::Size() const
{
    return m_image.empty() ? 0 : util::Load<std::uint32_t>(m_image.data());
}

// The text behind offset `field`; an entry has two, for key and value.
const char* CProperty::TextAt(std::uint32_t field) const
{
    // Entry i has its key in field 2 * i and its value in 2 * i + 1. Field 3, the value of entry
    // 1, is read at byte 4 + 12 = 16.
    const auto offset = util::Load<std::uint32_t>(&m_image[kCountBytes + std::size_t{field} * 4]);
    return offset == 0 ? nullptr : reinterpret_cast<const char*>(&m_image[kCountBytes + offset]);
}

// Searches by halves in the byte order of strcmp, so the keys must be sorted that way. `key` must
// not be null here; GetProperty catches that.
const char* CProperty::_GetProperty(const char* key, std::int32_t* index) const
{
    const auto found = util::Bisect(Size(), [&](std::uint32_t i) { return std::strcmp(key, TextAt(2 * i)); });
    *index = found ? static_cast<std::int32_t>(*found) : -1;
    return found ? TextAt(2 * *found + 1) : nullptr;
}

const char* CProperty::GetProperty(const char* key) const
{
    std::int32_t index = 0;
    return key ? _GetProperty(key, &index) : nullptr;
}

// Expects digits only, after an optional '-'; a missing key or value reads as 0. The sum is
// unsigned, so that a long number wraps around without undefined behaviour and "-2147483648" comes
// out right.
std::int32_t CProperty::GetProperty_int(const char* key) const
{
    const char* digit = GetProperty(key);
    if (!digit)
        return 0;
    const bool negative = *digit == '-';
    std::uint32_t value = 0;
    for (digit += negative; *digit; ++digit)
        value = value * 10 + static_cast<std::uint32_t>(*digit - '0');
    return static_cast<std::int32_t>(negative ? 0 - value : value);
}

// Reads both sides of the point as whole numbers: "-2.25" gives 2, 25 and a scale of about 0.01.
// The sign is applied last, as a whole part of 0 in "-0.5" couldn't carry it.
float CProperty::GetProperty_float(const char* key) const
{
    const char* digit = GetProperty(key);
    if (!digit)
        return 0;
    const bool negative = *digit == '-';
    float whole = 0, fraction = 0, scale = 1;
    for (digit += negative; *digit && *digit != '.'; ++digit)
        whole = AppendDigit(whole, *digit);
    if (*digit == '.')
        while (*++digit)
        {
            fraction = AppendDigit(fraction, *digit);
            scale *= 0.1f;
        }
    const float value = whole + fraction * scale;
    return negative ? -value : value;
}

const char* CProperty::GetKey(std::int32_t index) const
{
    const auto entry = static_cast<std::uint32_t>(index);
    return index >= 0 && entry < Size() ? TextAt(2 * entry) : nullptr;
}

// Measures first and writes afterwards, so a null key is found before `image` is touched.
std::uint32_t CProperty::_BuildImage(std::vector<std::byte>& image, std::uint32_t count, const char* const* keys,
                                     const char* const* values)
{
    std::size_t size = kCountBytes + std::size_t{count} * kEntryBytes;
    for (std::uint32_t i = 0; i < count; ++i)
    {
        if (!keys[i])
            return kPropertyNullKey;
        size += std::strlen(keys[i]) + 1 + (values[i] ? std::strlen(values[i]) + 1 : 0);
    }
    // Rounds up to a multiple of 4, for example 26 to 28. The zeros also serve as offsets of
    // missing values.
    image.assign((size + 3) / 4 * 4, std::byte{0});
    std::memcpy(image.data(), &count, sizeof count);

    std::uint32_t offset = count * kEntryBytes;
    const auto write = [&](std::uint32_t field, const char* text) {
        if (!text)
            return;
        std::memcpy(&image[kCountBytes + std::size_t{field} * 4], &offset, sizeof offset);
        std::strcpy(reinterpret_cast<char*>(&image[kCountBytes + offset]), text);
        offset += static_cast<std::uint32_t>(std::strlen(text)) + 1;
    };
    for (std::uint32_t i = 0; i < count; ++i)
    {
        write(2 * i, keys[i]);
        write(2 * i + 1, values[i]);
    }
    return 0;
}

std::uint32_t CProperty::SetProperty(const char* key, const char* value)
{
    std::int32_t index = -1;
    if (key)
        _GetProperty(key, &index);
    if (index < 0)
        return kPropertyUnknownKey;
    // These point into m_image, which works because SetProperties copies the texts before it lets
    // go of the old image.
    std::vector<const char*> keys, values;
    for (std::uint32_t i = 0; i < Size(); ++i)
    {
        keys.push_back(TextAt(2 * i));
        values.push_back(TextAt(2 * i + 1));
    }
    values[static_cast<std::size_t>(index)] = value;
    return SetProperties(Size(), keys.data(), values.data());
}

// A count of 0 empties the store and allows null arrays. A failure empties it too.
std::uint32_t CProperty::SetProperties(std::uint32_t count, const char* const* keys, const char* const* values)
{
    std::vector<std::byte> image;
    std::uint32_t result = 0;
    if (count > 0)
        result = !keys ? kPropertyNoKeys : !values ? kPropertyNoValues : _BuildImage(image, count, keys, values);
    m_image = result == 0 ? std::move(image) : std::vector<std::byte>();
    return result;
}

}

using qlv::config::CProperty;

namespace {

CProperty& Store(void* handle) { return *static_cast<CProperty*>(handle); }

}

// Made on the first call and kept until the program ends. It must not be given to Property_Delete.
void* PROPERTY_GetInstance()
{
    static CProperty store;
    return &store;
}

std::uint32_t PROPERTY_Load(FILE* stream) { return Property_Load(PROPERTY_GetInstance(), stream); }
std::uint32_t PROPERTY_Save(FILE* stream) { return Property_Save(PROPERTY_GetInstance(), stream); }
const char* PROPERTY_Get(const char* key) { return Property_Get(PROPERTY_GetInstance(), key); }
std::uint32_t PROPERTY_SetValue(const char* key, const char* value)
{
    return Store(PROPERTY_GetInstance()).SetProperty(key, value);
}
std::uint32_t PROPERTY_Set(std::uint32_t count, const char* const* keys, const char* const* values)
{
    return Property_Set(PROPERTY_GetInstance(), count, keys, values);
}
std::uint32_t PROPERTY_GetSize() { return Property_GetSize(PROPERTY_GetInstance()); }
const char* PROPERTY_GetKey(std::int32_t index) { return Property_GetKey(PROPERTY_GetInstance(), index); }
std::uint32_t PROPERTY_GetMemorySize() { return Property_GetMemorySize(PROPERTY_GetInstance()); }
const void* PROPERTY_GetMemory() { return Property_GetMemory(PROPERTY_GetInstance()); }

// Gives null if memory is short. The other functions, except Property_Delete, need a real store.
void* Property_New() { return new (std::nothrow) CProperty; }
void Property_Delete(void* handle) { delete static_cast<CProperty*>(handle); }
std::uint32_t Property_Load(void* handle, FILE* stream) { return Store(handle).Load(stream); }
std::uint32_t Property_Save(void* handle, FILE* stream) { return Store(handle).Save(stream); }
const char* Property_Get(void* handle, const char* key) { return Store(handle).GetProperty(key); }
std::uint32_t Property_Set(void* handle, std::uint32_t count, const char* const* keys, const char* const* values)
{
    return Store(handle).SetProperties(count, keys, values);
}
std::uint32_t Property_GetSize(void* handle) { return Store(handle).Size(); }
const char* Property_GetKey(void* handle, std::int32_t index) { return Store(handle).GetKey(index); }
// Bytes of the image, whereas Property_GetSize counts entries.
std::uint32_t Property_GetMemorySize(void* handle) { return static_cast<std::uint32_t>(Store(handle).Image().size()); }
const void* Property_GetMemory(void* handle)
{
    // data() of an empty vector need not be null, so null is given explicitly.
    return Store(handle).Image().empty() ? nullptr : Store(handle).Image().data();
}
