// Foreign words in Korean text, spoken with Korean sounds.
#pragma once

#include "korean/text/types/elist.h"

#include <string>
#include <string_view>

namespace qlv::korean {

// 5km, 10여km, 1/4L: a word behind the number that its eojeol begins with.
bool IsUnit(const ElistMorph& word);

// Mr., Dr.: the stop behind it belongs to it.
bool IsTitle(std::string_view word);

// A word in Latin letters: from the dictionary, by rule, or letter by letter.
std::string ReadEnglish(const ElistMorph& word, char mode);

// By the rules of english_rules.h; `word` is in capitals.
std::string TranslateEnglish(std::string_view word);

// Letter by letter.
std::string SpellEnglish(std::string_view word);

// Adds the s of a plural.
void AppendS(std::string& phones);

}
