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

// What a language does with such words.
struct WordParts
{
    // A last sound that is another one before an ending: "Tag", "Tage".
    struct Sound
    {
        std::string_view letters;  // how the word ends
        const char* alone;
        const char* before_vowel;
        const char* before_consonant = nullptr;  // null if it stays
    };
    std::span<const Sound> sounds;
    // How parts of a word are written by themselves: "effen" for "ëffen" in "geëffend". All as they are without it.
    std::string (*plain)(std::string word) = nullptr;
    // How the lexicons may write the letters before a vowel: "boom" for "bom" in "bomen". They stay as they are
    // without it.
    std::vector<std::string> (*spellings)(std::string_view letters) = nullptr;
    // How else a word may be written, if it is unknown as it is: "Köln" for "Koeln".
    std::string (*otherwise)(std::string word) = nullptr;
    // What stands between a stressed beginning and its verb: "ge" in "umgebaut", which isn't like "umarmt".
    std::span<const std::string_view> between = {};
};

// The language's pieces tell what else may stand in such words: "ver-" before words, "-s-" between them, "-ung"
// behind them. Words without known parts stay as they are.
void ReadUnknownWords(frontend::CUtterance& utterance, const frontend::CLanguageData& data, const WordParts& parts);

}
