// Gives Chinese words their toned syllables, and cuts syllables into phones.
#pragma once

#include "mandarin/analysis/english_words.h"
#include "mandarin/lexicon/segmenter.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace qlv::mandarin {

// The text of a syllable by its number, 1 to 1620: a letter for the initial, if there is
// one, two for the final, and the tone. Null for other numbers.
const char* CHINESE_GetPszPhoneme(std::uint16_t number);

// How a character with several readings sounds in a word of this part of speech; empty for
// one without any.
std::string_view CHINESE__Predictg2p(std::string_view character, std::string_view pos);

// Fills in the syllables and phones of all words.
void CHINESE_ConversionG2P(const EnglishReaders& english, MyVector<CHINESE_WordRecord>& words);

}
