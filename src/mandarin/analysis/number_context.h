// Numbers and signs that mean one thing or another by the words around them. They are written out
// before each is read by itself:
//
//     ￥100        100元
//     2个          两个
//     10-15岁      10至15岁
//     以3:2胜      以3比2胜
//     拨打110      拨打幺幺零
//
// The other front ends for Chinese have patterns for this, see data/chinese/patterns.txt.
#pragma once

#include <string>

namespace qlv::mandarin {

// The sentence is in UTF-8, as is the answer.
std::string SettleNumbers(std::string sentence);

}
