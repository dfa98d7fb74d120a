// What the Chinese languages share: how words come about, and where weak breaks become pauses.
#pragma once

#include "frontend/context.h"
#include "frontend/language_dependent.h"
#include "frontend/text/word_maker.h"
#include "frontend/words/word_lattice.h"

#include <array>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>

namespace qlv::eastasian {

constexpr std::size_t kWordTree = 0;   // the dictionary
constexpr std::size_t kBreakTree = 1;
constexpr std::size_t kReadingTree = 4;

struct ChineseWords
{
    frontend::LatticeSettings lattice;
    std::uint8_t latin_tag = 0;  // the part of speech that tells Latin words
};

// Makes words of a run of Han characters or of Latin letters, which are read as English. All get
// their pronunciation. Answers 0 or a code; other runs make no words.
std::uint32_t AddChineseWords(frontend::Context& context, const frontend::_sTypeParameterForAddNewWords& run, const ChineseWords& words);

// The phonemes of an English word. "MiamiBass" is read as its parts are, unless the dictionary has it.
std::string ReadLatinParts(const frontend::CLanguageData& data, std::string_view text, std::uint32_t language);

// The words around one, from three before it on; null beyond the sentence.
using Window = std::array<frontend::CWord*, 7>;
Window WindowOf(frontend::CWord& word);

// How a word of several readings sounds beside its neighbours, as the language's trees tell; empty if they don't.
// They may also ask for the `style` of the sentence, where the language knows several.
std::string ReadByNeighbours(const frontend::Context& context, frontend::CWord& word, const char* style = "");

// Gives the word the phonemes named in a text such as "ZH ONG1 G UO2". Vowels know their tone: the
// last sign of their name.
void SetTonedPhonemes(frontend::CUtterance& utterance, const frontend::CLanguageData& data, frontend::CWord& word, std::string_view names);

// Cuts such a word into syllables. Each ends with its vowel, which may be a whole rime.
void CutBehindVowels(frontend::CUtterance& utterance, const frontend::ILanguageDependent& language, frontend::CWord& word);

// Takes words without phonemes out of the sentence. The pause behind them stays.
void RemoveSilentWords(frontend::CUtterance& utterance);

// ---- Pauses ----

constexpr std::uint8_t kWeakBreak = 4;  // the mark where the trees would break

// How many syllables there are from `word` on, up to the first word with one of the marks.
std::uint32_t SyllablesUpTo(const frontend::CWord* word, std::initializer_list<std::uint8_t> marks);

// Lets `decide` settle the mark of each word, and perhaps the next one's, and makes the phrases.
// It is told how many syllables the phrase has up to the word.
void SettleBreaks(frontend::CUtterance& utterance, const std::function<void(frontend::CWord& word, std::uint32_t soFar)>& decide);

// ---- Texts ----

using Words = std::initializer_list<std::string_view>;

bool IsOneOf(const frontend::CWord* word, Words words);      // false for no word
bool BeginsWith(const frontend::CWord* word, Words beginnings);
bool EndsWith(const frontend::CWord* word, Words ends);

}
