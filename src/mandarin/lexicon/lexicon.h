// The words that Mandarin text is cut into, each with its part of speech.
#pragma once

#include <string_view>

namespace qlv::mandarin {

// The letter of a word's part of speech as in the tag set of the Peking University corpus,
// '_' for particles, affixes and names that are neither of persons nor of places; 0 for a
// text that is no word. The word is in GBK.
char CHINESE_LookupLexicon(std::string_view word);

constexpr int kAllUses = 26;  // of all words together, as a power of 2

// The same for these and further words, with how often they are used as a power of 2.
struct UsedWord
{
    char tag = 0;
    int uses = 0;
};
UsedWord FindUsedWord(std::string_view word);

}
