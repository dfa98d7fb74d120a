// English words in Hangul, as Koreans write and say them: computer is 컴퓨터.
#pragma once

#include <string>
#include <string_view>

namespace qlv::koreankit {

// `phonemes` are those of the CMU dictionary, with blanks between: "k ax m p y uw t er". The
// word tells what they leave open: the end of apple and medical.
std::string EnglishInHangul(std::string_view word, std::string_view phonemes);

}
