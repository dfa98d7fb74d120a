// Cuts words that no lexicon has, as "IBMs" or "xbox", into what can be read by its letters
// and what must be spelled.
#pragma once

#include <string_view>
#include <vector>

namespace qlv::frontend {

class CDFA;

struct WordPiece
{
    std::string_view text;
    bool is_readable;
};

// What is done with letters that can't be read; languages differ.
struct SpellingRules
{
    // Rejected from the beginning, after some letters: spells these, not only the first one.
    bool spells_what_was_read = false;
    // Rejected by the very last letter, from either side: spells the whole piece, not only
    // its first letter.
    bool spells_whole = true;
    // Rejected from the end, after some letters: leaves these to the next piece, not only the
    // last one.
    bool leaves_what_was_read = false;
    // Spells single letters even if they can be read.
    bool spells_single = false;
};

// The automaton tells from both ends whether letters make a word.
std::vector<WordPiece> CutIntoPieces(const CDFA& pronounceability, std::string_view word, const SpellingRules& rules = {});

// Whether the text has one of these letters, in lower case. Words without any vowel are
// spelled in many languages.
bool HasLetterOf(std::u32string_view letters, std::string_view text);

}
