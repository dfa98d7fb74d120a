// Where Japanese sentences end. Many marks end none: 「すごい！」と叫んだ, モーニング娘。の歌, 『君の名は。』.
#pragma once

#include "frontend/utterance.h"

#include <cstddef>
#include <string_view>

namespace qlv::eastasian {

// How long the sentence is that a text begins with.
std::size_t FindJapaneseSentenceEnd(std::string_view text);

// By the marks at its end: 「行くの？」と聞いた is no question.
frontend::_eTypeSentence TypeOfJapaneseSentence(std::string_view sentence);

}
