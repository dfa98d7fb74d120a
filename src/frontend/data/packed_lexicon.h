// Pronunciations of words in a third of the room: words share their beginnings, and both
// letters and phonemes have codes for what often stands together.
#pragma once

#include "frontend/data/block.h"
#include "frontend/data/pair_code.h"
#include "util/characters.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace qlv::frontend {

// What lexicons are asked for. Its hash lets most of those that lack it answer at once; the first one that needs it
// computes it.
class WantedWord
{
public:
    WantedWord(const char* word) : text(word) {}

    std::uint32_t Hash() const
    {
        if (!m_hash)
            m_hash = util::HashInAnyCase(text);
        return *m_hash;
    }

    const char* const text;

private:
    mutable std::optional<std::uint32_t> m_hash;
};

class CPackedLexicon
{
public:
    // Beside the flag for case, in the second number of a lexicon: this one is packed, and has bits.
    static constexpr std::uint32_t kFlag = 2, kHasBits = 8, kMostFlags = 1 | kFlag | kHasBits;

    // Each word sets six bits, of twelve for each word. Where one is missing, so is the word: that tells nearly all others.
    static constexpr std::size_t SizeOfBits(std::size_t words) { return (words * 12 + 7) / 8; }
    template<class Take>
    static bool AllBitsOf(std::uint32_t hash, std::size_t bytes, Take take)  // up to the first that it answers false for
    {
        constexpr int kBits = 6;
        const std::uint32_t step = hash * 0x9E3779B9 | 1;
        int left = kBits;
        while (left > 0 && take(static_cast<std::size_t>(std::uint64_t{hash} * bytes * 8 >> 32)))
        {
            hash += step;
            --left;
        }
        return left == 0;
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
        return m_bits.empty() || AllBitsOf(hash, m_bits.size(), [&](std::size_t bit) { return (m_bits[bit / 8] >> bit % 8 & 1) != 0; });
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
