// Pronunciations of words in a third of the room: words share their beginnings, and both
// letters and phonemes have codes for what often stands together.
#pragma once

#include "frontend/data/block.h"
#include "frontend/data/pair_code.h"

#include <cstddef>
#include <cstdint>
#include <vector>

namespace qlv::frontend {

class CPackedLexicon
{
public:
    // Beside the flag for case, in the second number of a lexicon: this one is packed.
    static constexpr std::uint32_t kFlag = 2;

    // The number of groups of words, the flags, the codes of letters, those of phonemes, the offsets of the groups. In
    // a group each word has how many bytes it shares with the word before, the rest, and its phonemes. With kHasPos a
    // part of speech follows the first number. The first word, which the search compares, has no codes but its letters.
    static constexpr std::uint8_t kHasPos = 0x80;
    static constexpr std::size_t kLongestGroup = 0x10000;

    bool Load(CBlock block);
    bool IsLoaded() const { return !m_block.empty(); }

    // Where the phonemes of a word are stored, chosen as CG2PLexicon::Find says; null without any.
    const char* Find(const char* word, std::uint8_t pos) const;
    void AppendPhonemes(const char* stored, auto& ids) const { m_phonemes.Append(stored, ids); }

private:
    std::size_t BeginOfGroup(std::uint32_t group) const;

    CBlock m_block;
    CPairCode m_letters, m_phonemes;
    std::uint32_t m_groups = 0;
    std::size_t m_offsets = 0;  // where those of the groups stand
};

}
