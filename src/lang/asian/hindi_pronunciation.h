// How Hindi words in IT3 sound, by rule: which consonants lose their "a" (समझना, "samajhanaa",
// is said "samajhnaa"), and which nasal sound a sign for one stands for.
#pragma once

#include "frontend/language_data.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::asian {

// Answers the ids of the phonemes. The second tree of the data knows the letters of IT3 and
// pieces of words that are exceptions.
std::vector<std::uint16_t> ReadHindi(const frontend::CLanguageData& data, std::string_view piece);

// The same for Hindi that people type in Latin letters, as names: "Gupta".
std::vector<std::uint16_t> ReadTypedHindi(const frontend::CLanguageData& data, std::string_view piece);

}
