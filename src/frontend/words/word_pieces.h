// Cuts words that no lexicon has, as "IBMs" or "xbox", into what can be read by its letters
// and what must be spelled.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace qlv::frontend {

class CDFA;
class CG2PCharReading;

struct WordPiece
{
    std::string_view text;
    bool is_readable;
};

// The automaton tells from both ends whether letters make a word.
std::vector<WordPiece> CutIntoPieces(const CDFA& pronounceability, std::string_view word);

// The phonemes of all characters' names, one after the other.
std::vector<std::uint16_t> SpellCharacters(const CG2PCharReading& readings, std::string_view text);

}
