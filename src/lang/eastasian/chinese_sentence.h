// What is changed first in a sentence of any Chinese language, in simplified or traditional characters: numbers, see
// chinese_numbers.h, pauses that people write as blanks or dashes, and signs that make none:
//
//     早安 今天也要加油    早安，今天也要加油
//     《呐喊》《彷徨》      《呐喊》、《彷徨》
#pragma once

#include "frontend/data/lexicon.h"
#include "lang/eastasian/chinese_numbers.h"

#include <string>
#include <string_view>

namespace qlv::eastasian {

std::string PrepareSentence(std::string_view sentence, const frontend::CLexicon& tables, DateOrder order = DateOrder::MonthFirst);

}
