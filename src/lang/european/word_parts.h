// Reads words that no lexicon has by the words in them: "Umweltstandards", "tentoonstellingsruimte".
#pragma once

#include <span>
#include <string_view>

namespace qlv::frontend {

class CLanguageData;
class CUtterance;

}

namespace qlv::european {

// A consonant that sounds otherwise before the vowel of an ending than at the end of a word: "Tag", "Tage".
struct EndConsonant
{
    std::string_view letters;  // how the word ends
    const char* at_end;
    const char* before_vowel;
};

// The language's pieces tell what else may stand in such words: "ver-" before words, "-s-" between them, "-ung"
// behind them. Words without known parts stay as they are.
void ReadUnknownWords(frontend::CUtterance& utterance, const frontend::CLanguageData& data, std::span<const EndConsonant> ends);

}
