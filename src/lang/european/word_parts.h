// Reads words that no lexicon has by the words in them: "Umweltstandards", "tentoonstellingsruimte".
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::frontend {

class CLanguageData;
class CUtterance;

}

namespace qlv::european {

// What happens to words before an ending.
struct WordEnds
{
    // A last sound that is another one there: "Tag", "Tage".
    struct Sound
    {
        std::string_view letters;  // how the word ends
        const char* alone;
        const char* before_vowel;
        const char* before_consonant = nullptr;  // null if it stays
    };
    std::span<const Sound> sounds;
    // How the lexicons may write the letters before a vowel: "boom" for "bom" in "bomen". They stay as they are
    // without it.
    std::vector<std::string> (*spellings)(std::string_view letters) = nullptr;
};

// The language's pieces tell what else may stand in such words: "ver-" before words, "-s-" between them, "-ung"
// behind them. Words without known parts stay as they are.
void ReadUnknownWords(frontend::CUtterance& utterance, const frontend::CLanguageData& data, const WordEnds& ends);

}
