// Tells by a word's letters which of them is stressed, so that letter trees know it before they read the word.
#pragma once

#include "frontend/data/block.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::frontend {

class CWordStress
{
public:
    // Stand before the stressed letter, by its accent: Swedish and Norwegian have two.
    static constexpr std::array<std::string_view, 2> kMarks = {"\u02C8", "\u02CA"};

    using Letters = std::vector<std::uint16_t>;  // small ones

    // How much something about a letter and its place tells for its stress.
    struct [[gnu::packed]] Weight
    {
        std::uint32_t clue;
        std::int16_t weight;
    };

    // First come the letters that may be stressed, with a 0 behind them, and the number of accents, then weights in
    // the order of their clues.
    // False for anything else.
    bool Load(const CBlock& model);

    // The word with its mark. Without a model, or a letter that may be stressed, it stays.
    std::string Mark(std::string_view word) const;

    // ---- What the model learns from, too ----

    static Letters LettersOf(std::string_view word);

    // All that tells for the stress of a word's letters with one of the accents.
    class CClues
    {
    public:
        using Row = std::array<std::uint32_t, 25>;

        CClues(const Letters& letters, const Letters& vowels, std::size_t accents);
        Row Of(std::size_t letter, std::size_t accent) const;

    private:
        // How many groups of vowels stand before a letter, and behind it.
        struct Groups
        {
            std::size_t before = 0, behind = 0;
        };

        std::uint32_t HashOf(std::uint32_t kind, std::size_t begin, std::size_t end) const;

        Letters m_letters;  // with others around, so that clues may look beyond the word
        std::vector<Groups> m_groups;
        std::array<std::array<std::uint32_t, 10>, kMarks.size()> m_edges;  // by accent: hashes of the word's ends and beginnings
    };

private:
    struct Stressed
    {
        std::size_t letter = 0, accent = 0;
    };
    std::optional<Stressed> Find(const Letters& letters) const;
    int SumOf(const CClues::Row& clues) const;

    CBlock m_block;
    Letters m_vowels;  // sorted
    std::uint16_t m_accents = 0;
    std::span<const Weight> m_weights;

    // Where those begin whose clues have the same first bits: clues are hashes, so only some two to four have.
    static constexpr int kFirstBits = 16;
    std::vector<std::uint32_t> m_begins;
};

}
