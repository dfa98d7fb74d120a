// What a number in a Chinese sentence is, by the words around it: so many of something, a day, a time, a range, a score
// or a name. The patterns of data/chinese read what this leaves:
//
//     1,000          1000
//     50，100        50， 100
//     10010元        ∑10010元
//     电话62345678   电话☎62345678
//     302会议室      三零二会议室
//     以21:17获胜    以21比17获胜
//     满200-30       满200−30
//     12/25举行      12月25日举行
#pragma once

#include "frontend/data/lexicon.h"

#include <string>

namespace qlv::eastasian {

enum class DateOrder { MonthFirst, DayFirst };  // what 5/1 means

std::string PrepareNumbers(std::string sentence, const frontend::CLexicon& tables, DateOrder order = DateOrder::MonthFirst);

}
