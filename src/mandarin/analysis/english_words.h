// Reads Latin words in Chinese text.
#pragma once

#include "frontend/language_data.h"
#include "mandarin/analysis/letter_tree.h"

#include <string>
#include <string_view>

namespace qlv::mandarin {

// What an English word can be read with. Both may be missing.
struct EnglishReaders
{
    frontend::CLanguageData data;   // for voices that have English sounds
    CART_Model letters;             // for the others
    bool has_english_sounds = true; // of the voice that speaks now
};

// In English phonemes if the voice can speak them, else in the sounds of Chinese
// syllables: "ee1 k s " for an X.
std::string CHINESE_ReadEnglishWord(const EnglishReaders& readers, std::string_view word);

}
