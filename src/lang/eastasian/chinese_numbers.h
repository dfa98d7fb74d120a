// What is changed first in a sentence of any Chinese language, in simplified or traditional characters, so
// that the patterns of data/chinese see whole numbers, and those whose meaning only words further away tell:
//
//     1,000          1000
//     50，100        50， 100
//     电话62345678   电话☎62345678
//     以21:17获胜    以21比17获胜
//     满200-30       满200−30
//     12/25举行      12月25日举行
#pragma once

#include "frontend/data/lexicon.h"

#include <string>
#include <string_view>

namespace qlv::eastasian {

enum class DateOrder { MonthFirst, DayFirst };  // what 5/1 means

// The language's tables tell dashes between clauses from others, see chinese_dashes.h.
std::string PrepareNumbers(std::string sentence, const frontend::CLexicon& tables, DateOrder order = DateOrder::MonthFirst);

// As the mainland writes: simplified characters, 着 where others write 著, 只 for 祇 and the like.
std::string MainlandText(std::string_view text, const frontend::CLexicon& tables);

}
