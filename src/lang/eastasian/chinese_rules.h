// What is changed in a sentence of mainland Mandarin before it is cut into tokens: brackets
// become commas, and numbers are written out where only the text around tells what they are.
//
//     3.15-4.20      三月十五日至四月二十日
//     满200-30       满两百减三十
#pragma once

#include <string>

namespace qlv::eastasian {

std::string RewriteChinese(std::string sentence);

// 0 to 9999 in Chinese. Two is 两 where things are counted, not the last digit of more.
std::string ChineseNumber(int number, bool counts);

}
