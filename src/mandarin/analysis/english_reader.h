// Reads Latin words with English phonemes, by the language data of the voice.
#pragma once

#include "frontend/language_data.h"

#include <string>
#include <string_view>

namespace qlv::mandarin {

// Whether the data can read words that they don't know.
bool CHIENSE_ENGLISH_G2P_IsValid(const frontend::CLanguageData& data);

// The names of the phonemes in capitals, each behind an 'E', with a blank between them.
// Whatever can't be read is left out.
std::string CHINESE_ENGLISH_G2P_Process(const frontend::CLanguageData& data, std::string_view word);

}
