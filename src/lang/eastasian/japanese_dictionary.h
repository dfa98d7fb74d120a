// The words of Japanese, which no blanks part, and how they are found in a text. Each word
// has a class, and some classes like to follow others: the cheapest row of words wins.
//
// The language's data hold it as (all numbers little-endian):
//
//     u32      size of what follows
//     u32 x 6  words of one character, of two ... of six
//     u32      classes C
//     u16 x 2  the cost that 0 stands for in a word, and the one that 255 does
//     u16      cost of each class behind each: (C + 2) rows of (C + 2). C stands for the
//              sentence's beginning, C + 1 for its end
//     u16 x C  a tenth of the cost of each character of an unknown word, if it is of this class. 65535: none but
//              of the first class is
//     u8 x C   the part of speech of its words
//     words    by length and text: u8 class, u8 cost, the characters of 3 bytes
//
// Words stand here in older files only. Today none do, and groups follow: words that begin alike lie together, so that a
// text asks for few pages of the file.
//
//     u32      groups
//     u32 x 2  of each, sorted: the character that its words begin with, and where it is behind these numbers
//     groups   u32 x 6 words of one character, of two ... of six, and the words as above
#pragma once

#include "util/byte_reader.h"
#include "util/characters.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace qlv::eastasian {

class CWordDictionary
{
public:
    // Borrows the bytes. False for damaged ones; then nothing is loaded.
    bool Load(std::span<const std::byte> block);
    bool IsLoaded() const { return m_connections != nullptr; }

    struct Word
    {
        std::size_t begin = 0, size = 0;  // in characters
        std::uint8_t word_class = 0;
    };

    // Cuts a text into words. `before` is the class of the word in front of it; any number that
    // is no class stands for a sentence's beginning. What begins with a character of `figures` is a number
    // if it can be one: 100足 is no 百足.
    std::vector<Word> Cut(std::span<const util::Character> text, std::uint32_t before, const std::vector<bool>& figures = {}) const;

    std::uint8_t PartOfSpeech(std::uint8_t wordClass) const { return static_cast<std::uint8_t>(m_tags[wordClass]); }

    static constexpr std::uint32_t kSentenceBegin = ~0u;

private:
    class CLattice;

    static constexpr std::size_t kLongestWord = 6;

    std::uint32_t Connection(std::uint32_t before, std::uint32_t behind) const;
    using Words = std::array<std::span<const std::byte>, kLongestWord>;  // by length
    static bool TakeWords(util::CByteReader& in, const std::array<std::uint32_t, kLongestWord>& counts, Words& words);
    Words WordsFrom(std::uint32_t first) const;  // all that begin with the character, and perhaps others
    template<class Take>
    void FindAll(std::span<const std::byte> words, std::string_view text, Take take) const;  // calls take(class, cost)

    std::uint32_t m_classes = 0;
    const std::byte* m_connections = nullptr;
    const std::byte* m_unknown = nullptr;
    const std::byte* m_tags = nullptr;
    Words m_words;  // of an older file
    std::span<const std::byte> m_places, m_groups;
    std::array<std::uint32_t, 256> m_costs{};
};

}
