// How often letters stand beside each other in English words. From that a host can guess
// whether a word in Latin letters is a word, or letters that are said one by one.
#pragma once

#include "korean/text/codes/data_files.h"

#include <string_view>

namespace qlv::korean {

// From english.bg; a folder may do without it.
void LoadEnglishBigram(const DataFiles& files);

// Whether `word`, which sounds like `phones` by rule, is better spelled. Its letters may be
// small or capital ones.
bool IsAbbreviation(std::string_view word, std::string_view phones);

// Whether phones follow each other as in Korean words.
bool Readable(std::string_view phones);

}
