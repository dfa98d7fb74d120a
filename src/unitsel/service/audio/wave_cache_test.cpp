/*
 * Reads small files whose headers tell the truth, too much or nothing, and checks the bytes that
 * come back.
 */
#include "unitsel/service/audio/wave_cache.h"

#include "datakit/test_folder.h"

#include <gtest/gtest.h>

#include <cstdlib>

TEST(WaveCache, ReadsWhatAFileHas)
{
    // 40 bytes and the four of the size make up the 44 of a full header. none.wav lacks the size
    // and is refused.
    const std::string header(40, 'h');
    const qlv::datakit::TestFolder folder({{"sound.wav", header + std::string("\4\0\0\0", 4) + "abcdef"},
                                      {"short.wav", header + "\xFF\xFF\xFF\xFF" "abc"},
                                      {"none.wav", header}});
    struct Case { const char* name; const char* samples; };
    for (const Case& c : {Case{"sound.wav", "abcd"}, {"short.wav", "abc"}, {"none.wav", nullptr}, {"missing.wav", nullptr}})
    {
        std::int32_t bytes = -1;
        std::int16_t* const samples = CACHE_GetWave((folder.Path() / c.name).c_str(), &bytes);
        ASSERT_EQ(samples != nullptr, c.samples != nullptr) << c.name;
        // After a failure the count must have gone from -1 to 0, which makes an empty string of
        // the null pointer.
        EXPECT_EQ(std::string(reinterpret_cast<char*>(samples), static_cast<std::size_t>(bytes)), c.samples ? c.samples : "");
        std::free(samples);
    }
    EXPECT_EQ(CACHE_Load("x"), qlv::unitsel::kCacheNotLoaded);
    EXPECT_EQ(CACHE_FindWave("Hello."), 0u);
}
