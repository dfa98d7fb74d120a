// Compares what the Korean engine reads with what an author wants to hear.
#pragma once

#include <string>

namespace qlv::koreankit {

// Phones of a text as it is spoken, in Hangul. Blanks are short pauses.
std::string PhonesOf(const std::string& spoken);

// What the engine makes of a text. Needs its dictionaries.
std::string ReadText(const std::string& text);

// Without pauses, and with one form for sounds that may be spoken either way: ㅢ like ㅣ, 예
// behind a consonant like 에, 햇빛 like 해삗 or 핻삗.
std::string Comparable(const std::string& phones);

}
