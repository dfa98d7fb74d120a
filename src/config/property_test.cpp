/*
 * Checks the property store against files built by datakit and against one written out word by
 * word. Two helpers turn bytes into a loaded store and a store back into bytes, so that most tests
 * work without files on disk. They cover the layout, lookup and change, numbers, damaged input and
 * the C functions. The last one uses the global store, which outlives a test and so has to be left
 * empty.
 */
#include "config/property.h"
#include "datakit/hostile.h"
#include "datakit/property.h"
#include "datakit/stream.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

using namespace qlv;

namespace {

// The stream is held by a temporary that lives until Load has returned.
std::uint32_t Load(config::CProperty& store, std::span<const std::byte> file)
{
    return store.Load(datakit::OpenBytes(file).get());
}

datakit::Bytes Save(const config::CProperty& store)
{
    char* text = nullptr;
    std::size_t size = 0;
    FILE* const stream = open_memstream(&text, &size);
    EXPECT_EQ(store.Save(stream), 0u);
    // open_memstream sets `text` and `size` for good only when the stream is flushed or closed, so
    // they may not be read before this.
    std::fclose(stream);
    const std::unique_ptr<char, void (*)(void*)> owner(text, std::free);
    const auto bytes = std::as_bytes(std::span(text, size));
    return {bytes.begin(), bytes.end()};
}

}

TEST(Properties, LieInTheFileAsInMemory)
{
    // 28 bytes of image, then 2 entries: "a" at 16 with "1" at 18, and "b" at 20 with 0 for no
    // value. 0x00310061 is 'a', 0, '1', 0 in little-endian order, and the last word is "b" with
    // its padding.
    const std::uint32_t words[] = {28, 2, 16, 18, 20, 0, 0x00310061, 0x00000062};
    const auto bytes = std::as_bytes(std::span(words));
    const datakit::Bytes file(bytes.begin(), bytes.end());
    EXPECT_EQ(datakit::WriteProperties({{"a", "1"}, {"b", std::nullopt}}), file);

    config::CProperty built;
    const char* const keys[] = {"a", "b"};
    const char* const values[] = {"1", nullptr};
    // An empty store leaves no trace in the file, not even a size of 0.
    EXPECT_EQ(Save(built), datakit::Bytes());
    EXPECT_EQ(built.SetProperties(2, keys, values), 0u);
    EXPECT_EQ(Save(built), file);

    config::CProperty loaded;
    EXPECT_EQ(Load(loaded, file), 0u);
    EXPECT_EQ(Save(loaded), file);
}

TEST(Properties, AreFoundAndChanged)
{
    config::CProperty store;
    ASSERT_EQ(Load(store, datakit::WriteProperties({{"a", "1"}, {"b", std::nullopt}, {"c", ""}, {"d", "4"}})), 0u);
    std::int32_t index = 0;
    EXPECT_EQ(store._GetProperty("b", &index), nullptr);
    EXPECT_EQ(index, 1);
    // "bb" would sort between "b" and "c". Both this and "b" give null, and only the index tells a
    // missing key from a missing value.
    EXPECT_EQ(store._GetProperty("bb", &index), nullptr);
    EXPECT_EQ(index, -1);
    EXPECT_STREQ(store.GetProperty("c"), "");
    EXPECT_STREQ(store.GetKey(3), "d");
    EXPECT_EQ(store.GetKey(4), nullptr);
    EXPECT_EQ(store.GetKey(-1), nullptr);

    // The new value may lie in the store itself.
    EXPECT_EQ(store.SetProperty("b", store.GetKey(3)), 0u);
    EXPECT_STREQ(store.GetProperty("b"), "d");
    EXPECT_STREQ(store.GetProperty("d"), "4");
    EXPECT_EQ(store.SetProperty("d", nullptr), 0u);
    EXPECT_EQ(store.GetProperty("d"), nullptr);
    EXPECT_EQ(store.SetProperty("e", "1"), config::kPropertyUnknownKey);
    EXPECT_EQ(store.Size(), 4u);

    const char* const keys[] = {"a", nullptr};
    // The refusal also throws away the four entries that were there, unlike the unknown key above,
    // which changed nothing.
    EXPECT_EQ(store.SetProperties(2, keys, keys), config::kPropertyNullKey);
    EXPECT_EQ(store.Size(), 0u);
}

TEST(Properties, ReadAsNumbers)
{
    struct Case { const char* text; std::int32_t whole; float number; };
    constexpr Case kCases[] = {
        {"", 0, 0},
        {"-", 0, 0},
        {"-12", -12, -12},
        {"16777181", 16777181, 16777180},  // a float could hold it, but digits come by their codes
    };
    config::CProperty store;
    for (const Case& c : kCases)
    {
        ASSERT_EQ(Load(store, datakit::WriteProperties({{"a", c.text}})), 0u);
        EXPECT_EQ(store.GetProperty_int("a"), c.whole) << c.text;
        // "-" gives a negative zero, which compares equal to 0.
        EXPECT_EQ(store.GetProperty_float("a"), c.number) << c.text;
    }
    ASSERT_EQ(Load(store, datakit::WriteProperties({{"a", "0.5"}, {"b", "-2.25"}})), 0u);
    EXPECT_EQ(store.GetProperty_float("a"), 0.5f);
    EXPECT_EQ(store.GetProperty_float("b"), -2.25f);
    EXPECT_EQ(store.GetProperty_float("c"), 0.0f);
    EXPECT_EQ(store.GetProperty_int("c"), 0);
}

TEST(Properties, RefuseDamagedFiles)
{
    const datakit::Bytes file = datakit::WriteProperties({{"a", "1"}, {"b", std::nullopt}, {"c", "3"}});
    config::CProperty store;
    struct Case { const char* why; std::size_t at; std::uint32_t word; std::uint32_t result; };
    // `at` is a byte position in the file: 0 is the size, 4 the count, 8 and 12 the offsets of the
    // first key and its value.
    const Case cases[] = {
        {"no bytes", 0, 0, config::kPropertyBadSize},
        {"a negative size", 0, 0x80000000, config::kPropertyBadSize},
        {"more bytes than there are", 0, 0x7FFFFFFF, config::kPropertyShort},
        {"more entries than bytes", 4, 0x20000001, config::kPropertyShort},
        {"a key among the offsets", 8, 4, config::kPropertyShort},
        {"a value behind the end", 12, 1000, config::kPropertyShort},
    };
    for (const Case& c : cases)
    {
        // Loaded anew for each case, so that a size of 0 afterwards proves that the failed load
        // emptied a full store.
        ASSERT_EQ(Load(store, file), 0u);
        datakit::CByteWriter damaged;
        damaged.Append(file);
        damaged.PatchU32(c.at, c.word);
        EXPECT_EQ(Load(store, damaged.Get()), c.result) << c.why;
        EXPECT_EQ(store.Size(), 0u) << c.why;
    }
    EXPECT_EQ(Load(store, std::span(file).first(3)), config::kPropertyNoSize);

    datakit::AttackLoader(file, [](std::span<const std::byte> bytes) {
        config::CProperty loaded;
        if (Load(loaded, bytes) != 0)
            return;
        // Whatever Load accepts must stand a walk over every key and value. GetKey ends the loop
        // with null behind the last entry.
        for (std::int32_t i = 0; const char* const key = loaded.GetKey(i); ++i)
            loaded.GetProperty_float(key);
    });
}

TEST(Properties, HandlesAndTheGlobalStoreAreApart)
{
    const char* const key = "version";
    const char* const value = "7";
    void* const store = Property_New();
    EXPECT_EQ(Property_GetMemory(store), nullptr);
    EXPECT_EQ(Property_Set(store, 1, &key, &value), 0u);
    EXPECT_EQ(PROPERTY_GetSize(), 0u);
    // The key doubles as the value, so the two stores hold different texts under the same key.
    EXPECT_EQ(PROPERTY_Set(1, &key, &key), 0u);
    EXPECT_STREQ(Property_Get(store, key), "7");
    EXPECT_STREQ(PROPERTY_Get(key), "version");
    // Empties the global store again for tests that run later in the same process.
    EXPECT_EQ(PROPERTY_Set(0, nullptr, nullptr), 0u);
    EXPECT_EQ(PROPERTY_GetMemorySize(), 0u);
    Property_Delete(store);
    Property_Delete(nullptr);
}
