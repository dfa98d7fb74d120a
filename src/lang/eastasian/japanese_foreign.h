// Words of other scripts in Japanese text, as names of Japanese phonemes with "/" between
// syllables.
#pragma once

#include "frontend/language_data.h"

#include <string>
#include <string_view>

namespace qlv::eastasian {

std::string PronounceHangul(std::string_view word);

// By the names of the letters; other characters are left out.
std::string SpellLatin(std::string_view word);

// As the lexicons tell; other words by their letters, as far as they can be read, and what is
// left letter by letter.
std::string PronounceLatin(std::string_view word, const frontend::CLanguageData& data);

}
