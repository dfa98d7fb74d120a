// Pronunciations of words in less than half the room: words share their beginnings, and
// phonemes take a byte.
#pragma once

#include "frontend/data/block.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

namespace qlv::frontend {

class CPackedLexicon
{
public:
    // Beside the flag for case, in the second number of a lexicon: this one is packed.
    static constexpr std::uint32_t kFlag = 2;

    // The number of groups of words, the flags, the numbers of the phonemes, the offsets of the groups. In a group
    // each word has how many bytes it shares with the word before, the rest, and its phonemes by their place in the
    // table; zeros end both. With kHasPos a part of speech follows the first number.
    static constexpr std::size_t kPhonemes = 8;
    static constexpr std::size_t kMostPhonemes = 256;  // the first is none
    static constexpr std::size_t kGroups = kPhonemes + kMostPhonemes * sizeof(std::uint16_t);
    static constexpr std::uint8_t kHasPos = 0x80;
    static constexpr std::size_t kLongestGroup = 0x10000;

    bool Load(CBlock block);
    bool IsLoaded() const { return !m_block.empty(); }

    // The stored phonemes of a word, chosen as CG2PLexicon::Find says.
    std::optional<std::string_view> Find(const char* word, std::uint8_t pos) const;
    void AppendPhonemes(std::string_view stored, std::vector<std::uint16_t>& ids) const;

private:
    std::size_t BeginOfGroup(std::uint32_t group) const;

    CBlock m_block;
};

}
