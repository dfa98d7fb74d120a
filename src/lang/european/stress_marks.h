// Russian texts mark the stress of names and rare words by an accent: "Пяти́на". Only the sentence as it came has
// them, for no pattern or lexicon knows such letters; this remembers them for its words.
#pragma once

#include "frontend/utterance.h"

#include <cstddef>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::european {

class CStressMarks
{
public:
    // Forgets the marks of the sentence before.
    void Read(std::span<const frontend::SentencePiece> sentence);

    // Where the marked vowel of a word begins. Ask for the words in their order.
    std::optional<std::size_t> Next(std::string_view word);

private:
    struct Word
    {
        std::string text;  // without its mark
        std::optional<std::size_t> vowel;
    };

    std::vector<Word> m_words;  // none if the sentence has no marks
    std::size_t m_next = 0;
};

}
