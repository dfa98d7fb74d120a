// How many there are of something, before signs and digits are read one after the other:
//
//     ￥100    100￥    said as 一百元
//     2个      两个
#pragma once

#include <string>
#include <string_view>

namespace qlv::mandarin {

// The sentence is in GBK, as is the answer.
std::string SettleAmounts(std::string_view sentence);

}
