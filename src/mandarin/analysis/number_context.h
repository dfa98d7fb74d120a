// Writes out the numbers and signs of a sentence, as data/chinese tells for all front ends for Chinese:
//
//     ￥100        一百元
//     2个          两个
//     拨打110      拨打幺幺零
//
// What stands there for none is left to the steps behind.
#pragma once

#include "frontend/language_data.h"
#include "frontend/utterance.h"

#include <string>

namespace qlv::mandarin {

// The sentence that the utterance has, in UTF-8 and simplified characters. `data` are the voice's. It makes
// tokens of the sentence, so it can be called once.
std::string SettleNumbers(frontend::CUtterance& utterance, const frontend::CLanguageData& data);

}
