// Code words and figures that the decoder and the encoder of speech frames share.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace qlv::g7221 {

// A frame holds 20 ms as a spectrum; of it the lowest 14 regions of 500 Hz are sent.
constexpr std::size_t kFrameSamples = 320, kFrameWords = 30, kFrameBytes = 60;
constexpr std::size_t kRegions = 14, kRegionSize = 20, kSentCoefficients = kRegions * kRegionSize;
constexpr int kFrameBits = 480, kControlBits = 4, kFirstLevelBits = 5;

// How finely a region is sent: 0 takes the most bits, 7 sends nothing.
constexpr std::size_t kSentCategories = 7;
constexpr std::uint8_t kNotSent = 7;

// Coefficients are sent in vectors: each magnitude is a digit of the vector's number.
struct Category
{
    std::uint8_t magnitudes, dimension, vectors, expectedBits;
};
constexpr std::array<Category, kSentCategories + 1> kCategories = {{
    {14, 2, 10, 52}, {10, 2, 10, 47}, {7, 2, 10, 43}, {5, 4, 5, 37}, {4, 4, 5, 29}, {3, 5, 4, 22}, {2, 5, 4, 16}, {},
}};

struct CodeWord
{
    std::uint16_t code;
    int bits;  // below 0: a vector sent with the word of another
};
using CodeTree = std::vector<std::array<std::int16_t, 2>>;

constexpr int kSmallestDifference = -12;  // between the levels of two regions

struct CodeTables
{
    std::array<std::vector<CodeWord>, kRegions> envelope;  // by region; the first has none
    std::array<std::vector<CodeWord>, kSentCategories> vectors;
    std::array<CodeTree, kRegions> envelopeTrees;
    std::array<CodeTree, kSentCategories> vectorTrees;
};
const CodeTables& GetCodeTables();

// 2^(level / 2); 0 for a level that no sound frame has.
int RegionScale(int level);

}
