// The names of emoji in all languages, made by emoji/generate.py. A name is a place in
// kEmojiTexts, 0 for none: then the voice is left to read the sign, or to pass over it.
#pragma once

#include <cstdint>

namespace qlv::supervisor {

constexpr std::uint32_t kEmojiColumns = 38;
constexpr std::uint32_t kFirstEmojiSequenceKey = 0x80010000;
constexpr std::uint32_t kLongestEmojiSequence = 7;

struct EmojiNames
{
    // A code point, 0x80000000 and the two letters of a flag, or the first key of the
    // sequences and the place of one among them.
    std::uint32_t m_key;
    std::uint32_t m_names[kEmojiColumns];  // English, Arabic, ...: see text_supervisor.cpp
};

extern const EmojiNames kEmojiNames[];     // by key
extern const std::uint32_t kEmojiCount;
extern const std::uint32_t kSquareRootNames[];
extern const std::uint32_t kEmojiSequences[][kLongestEmojiSequence + 1];  // sorted; 0 ends each
extern const std::uint32_t kEmojiSequenceCount;
extern const char kEmojiTexts[];

}
