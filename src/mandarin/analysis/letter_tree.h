// Reads English words by a tree for each letter: the ".cart" file of a Mandarin voice.
#pragma once

#include "frontend/data/letter_to_sound.h"

#include <cstddef>
#include <span>
#include <string>
#include <string_view>

namespace qlv::mandarin {

class CART_Model
{
public:
    // False for a damaged file; then the model stays as it was.
    bool Load(std::span<const std::byte> file);
    bool IsLoaded() const { return m_isLoaded; }

    // The names of the phonemes, with a blank between them.
    std::string Process(std::string_view word) const { return m_trees.Process(word); }

private:
    frontend::CCART_G2P m_trees;
    bool m_isLoaded = false;
};

}
