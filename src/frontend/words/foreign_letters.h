// Tells by its letters whether an unknown name comes from another language: "Schneider" in Spanish text.
#pragma once

#include "frontend/data/block.h"

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

namespace qlv::frontend {

class CForeignLetters
{
public:
    // Two or three letters that stand together, '_' at the edges of words, and how much they tell for a foreign
    // word: positive numbers do, negative ones against it. The one without letters counts for each word.
    struct [[gnu::packed]] Weight
    {
        std::array<std::uint16_t, 3> letters;
        std::int16_t weight;
    };

    // They must be in the order of their letters. False for anything else.
    bool Load(const CBlock& weights);

    // Only of words that begin with a capital, and have small letters behind it.
    bool IsForeignName(std::string_view word) const;

private:
    int WeightOf(const std::array<std::uint16_t, 3>& letters) const;

    CBlock m_block;
    std::span<const Weight> m_weights;
};

}
