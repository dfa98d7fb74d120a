// What is changed first in numbers of a Korean sentence, so that the patterns of data/ko_KR see those whose meaning
// only words on both sides tell. A sign stands before each that names one of several and doesn't count:
//
//     2~3번 출구    №2~№3번 출구    but 문제를 3번 풀었다
//     $1.5조를      1.5조달러를
#pragma once

#include "frontend/data/lexicon.h"

#include <string>

namespace qlv::eastasian {

// Answers whether there was anything to do.
bool SettleNumbers(std::string& text, const frontend::CLexicon& tables);

}
