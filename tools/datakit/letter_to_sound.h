// Writes models that pronounce words by their letters: what frontend::CCART loads.
#pragma once

#include "datakit/byte_writer.h"
#include "util/unicode.h"

#include <array>
#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <vector>

namespace qlv::datakit {

// The order of letters in their list.
struct IsBeforeInAnyCase
{
    bool operator()(const std::string& a, const std::string& b) const { return STRICMP(a.c_str(), b.c_str()) < 0; }
};

// A tree for each letter, with questions about letters and phonemes. Both are known by
// their index in their list, from 1; letters that are outside of the word by one more
// than there are letters.
struct LetterTrees
{
    struct Question
    {
        char letter = 0;  // see frontend::CCART_G2P
        std::int8_t distance = 0;
        std::array<std::uint8_t, 32> argument = {};

        void Include(std::uint8_t index) { argument[index >> 3] = static_cast<std::uint8_t>(argument[index >> 3] | 1 << (index & 7)); }
        auto operator<=>(const Question&) const = default;
    };
    struct Node
    {
        static constexpr std::uint16_t kLeaf = 0xFFFF;

        std::uint16_t question = kLeaf;
        std::uint32_t yes = 0, no = 0;
        std::uint8_t phoneme = 0;
        auto operator<=>(const Node&) const = default;
    };

    std::vector<std::string> letters = {};   // sorted without regard to case
    std::vector<std::string> phonemes = {};  // sorted; with "~" for none before the word, and "-" for silence
    std::vector<std::uint32_t> roots = {};   // by letter
    std::vector<Node> nodes = {};
    std::vector<Question> questions = {};
};

// The chunk 0xAB000401 or, for trees with more nodes than 2 bytes can count, 0xAB000405.
Bytes WriteLetterTrees(const LetterTrees& trees, bool isWide = true);

// The ".cart" file of a Mandarin voice. Letters have at most 2 bytes, phonemes 9.
Bytes WriteCart(const LetterTrees& trees);

// Trees that see `context` letters on both sides, each read as one byte in lower case:
// the chunk 0xAB000402.
struct WindowTrees
{
    struct Node
    {
        std::uint8_t position = 0;  // in the window; 255: a leaf
        char letter = 0;
        std::uint16_t yes = 0, no = 0;
        std::uint8_t sound = 0;     // of a leaf: from 1 on; 0 is silent
    };

    std::uint32_t context = 1;
    bool has_letter_itself = false;     // among those to its right
    std::string letters = {};                // each with a root; none: "a" to "z"
    std::vector<std::uint16_t> roots = {};
    std::vector<Node> nodes = {};
    std::vector<std::string> sounds = {};
};

Bytes WriteWindowTrees(const WindowTrees& trees);

}
