// The texts that token patterns write, and the words made of them. In such a text a
// blank ends a word; so do "_" for no pause, "," for a short and ";" for a long one.
#pragma once

#include "frontend/text/patterns.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::frontend {

// A text written by patterns that knows which tokens it comes from.
class CRunText
{
public:
    struct Piece
    {
        std::size_t begin = 0;          // up to the next piece
        const CToken* token = nullptr;  // null for the pattern's own words
    };

    void Append(std::string_view text, const CToken* token);
    void Clear();

    std::string_view Text() const { return m_text; }
    std::span<const Piece> Pieces() const { return m_pieces; }

private:
    std::string m_text;
    std::vector<Piece> m_pieces;
};

// A text for which a language makes words, with the wishes of its pattern.
struct _sTypeParameterForAddNewWords
{
    std::string_view m_run_text = {};
    std::span<const CRunText::Piece> m_run_pieces = {};
    const CToken* m_run_token = nullptr;  // the first one matched
    const CToken* m_run_last = nullptr;   // the last one
    std::uint32_t m_run_words = 0;        // how many were matched
    std::uint32_t m_run_word_type = WORD_read;
    std::uint8_t m_run_pos = 0;           // part of speech, 0 for none
    std::uint8_t m_run_break = BREAK_unset;  // after the last word
    std::uint32_t m_run_break_ms = 0;
};

// Makes a word of the text from `begin` to `end`. It has the wishes of the pattern, but for
// the mark behind it, and comes from the tokens that this part comes from.
CWord& AddNewWord(CUtterance& utterance, const _sTypeParameterForAddNewWords& parameter, std::size_t begin, std::size_t end);

}
