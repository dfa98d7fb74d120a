// Pronunciations of words in a third of the room: words share their beginnings, and both
// letters and phonemes have codes for what often stands together.
#pragma once

#include "frontend/data/block.h"
#include "frontend/data/pair_code.h"
#include "util/characters.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace qlv::frontend {

// What lexicons are asked for. Its hash lets most of those that lack it answer at once.
struct WantedWord
{
    WantedWord(const char* word) : text(word), hash(util::HashInAnyCase(word)) {}

    const char* text;
    std::uint32_t hash;
};

class CPackedLexicon
{
public:
    // Beside the flag for case, in the second number of a lexicon: this one is packed, and has bits.
    static constexpr std::uint32_t kFlag = 2, kHasBits = 4;

    // Each word sets two bits, of eight for each word. Where one is missing, so is the word.
    static std::array<std::size_t, 2> BitsOf(std::uint32_t hash, std::size_t bytes)
    {
        const auto place = [&](std::uint32_t number) { return static_cast<std::size_t>(std::uint64_t{number} * bytes * 8 >> 32); };
        return {place(hash), place(hash * 0x9E3779B9)};
    }

    // The number of groups of words, the flags, the number of bytes with bits and these, the codes of letters, those of
    // phonemes, the offsets of the groups. In a group each word has how many bytes it shares with the word before, the
    // rest, and its phonemes. With kHasPos a part of speech follows the first number. The first word, which the search
    // compares, has no codes but its letters.
    static constexpr std::uint8_t kHasPos = 0x80;
    static constexpr std::size_t kLongestGroup = 0x10000;

    bool Load(CBlock block);
    bool IsLoaded() const { return !m_block.empty(); }

    // False for most words that it lacks: that tells their hash.
    bool MayHave(std::uint32_t hash) const
    {
        return m_bits.empty() || std::ranges::all_of(BitsOf(hash, m_bits.size()), [&](std::size_t bit) { return (m_bits[bit / 8] >> bit % 8 & 1) != 0; });
    }

    // Where the phonemes of a word are stored, chosen as CG2PLexicon::Find says; null without any.
    const char* Find(const WantedWord& word, std::uint8_t pos) const;
    void AppendPhonemes(const char* stored, auto& ids) const { m_phonemes.Append(stored, ids); }

private:
    std::size_t BeginOfGroup(std::uint32_t group) const;

    CBlock m_block;
    CPairCode m_letters, m_phonemes;
    std::uint32_t m_groups = 0;
    std::size_t m_offsets = 0;  // where those of the groups stand
    std::span<const std::uint8_t> m_bits;
};

}
